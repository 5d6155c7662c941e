import { format_date } from '../../protocol/dates.ts';
import { fullName } from '../../protocol/values.ts';
import type { MemberCall } from '../core/requests/answer.ts';

const counting = ['amount', 'type', 'date', 'from_id', 'to_id', 'unit_id'];

/**
 * The `created_by` of money that a member edits. If the edit changes how much there is, when or where, their name goes
 * behind the others, so that nobody can lower unseen what somebody else has received.
 */
export function authorsOf<Entry extends { created_by: string }>(
  { member, today }: Pick<MemberCall, 'member' | 'today'>,
  before: Entry,
  after: Partial<Entry>,
) {
  const isChanged = Object.entries(after).some(
    ([column, value]) => counting.includes(column) && value !== before[column as keyof Entry],
  );
  return `${before.created_by}${isChanged ? `, changed by ${fullName(member)} on ${format_date(today)}` : ''}`;
}
