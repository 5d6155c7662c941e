import { format_date } from '../../protocol/dates.ts';
import { fullName } from '../../protocol/values.ts';
import type { MemberCall } from '../core/requests/answer.ts';

const changedBy = ', changed by ';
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
  return `${before.created_by}${isChanged ? `${changedBy}${fullName(member)} on ${format_date(today)}` : ''}`;
}

/** The `created_by` of a payment that a member accepts or rejects: whoever has changed it while it waited stays named. */
export const decidedBy = ({ member }: Pick<MemberCall, 'member'>, { created_by }: { created_by: string }) =>
  [fullName(member), ...created_by.split(changedBy).slice(1)].join(changedBy);
