import type { Participant } from '../../protocol/community/unit-status.ts';
import { palette } from '../../protocol/palette.ts';
import { gridStatus } from '../../protocol/unit-status.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { legendEntry, wingTextsOf } from '../core/society/layout.ts';
import type { Membership } from '../core/society/records.ts';
import { idsOf, readByUnit, type Audience } from './audience.ts';
import { reachOfMembers, sentTo } from './reach.ts';

/** What the grids of announcements, meetings, polls and events have in common. */

const { green: yes, red: no, grey: pending } = palette;

export const legends = {
  announcement: [legendEntry(gridStatus.read, 'Seen', yes), legendEntry(gridStatus.unread, 'Not seen', pending)],
  meeting: [
    legendEntry(gridStatus.meetingAttending, 'Going', yes),
    legendEntry(gridStatus.meetingNotAttending, 'Not going', no),
    legendEntry(gridStatus.meetingUnanswered, 'No reply', pending),
  ],
  event: [
    legendEntry(gridStatus.eventAttending, 'Going', yes),
    legendEntry(gridStatus.eventNotAttending, 'Not going', no),
    legendEntry(gridStatus.eventUnanswered, 'No reply', pending),
  ],
  poll: [legendEntry(gridStatus.voted, 'Voted', yes), legendEntry(gridStatus.notVoted, 'Not voted', pending)],
};

/** The part of an audience that a committee member reaches: with a wing limit, only that wing. */
export function withinReach<Item extends Audience>({ permission_wing_id }: Membership, item: Item): Item {
  if (!permission_wing_id) return item;
  const isAddressed = !item.wing_ids || idsOf(item.wing_ids).includes(permission_wing_id);
  return { ...item, wing_ids: JSON.stringify(isAddressed ? [permission_wing_id] : []) };
}

/** The addressed wings within the caller's reach, and which units have read their notification of the kind `notice`. */
export function statusGridOf(call: MemberCall, item: Audience & { id: number }, notice: number) {
  const { db, society, member } = call;
  const wings = wingTextsOf(db, society.id, member.permission_wing_id);
  const addressed = item.wing_ids && idsOf(item.wing_ids);
  return {
    wings: addressed ? wings.filter(({ id }) => addressed.includes(id)) : wings,
    notifications: readByUnit(call, notice, item.id),
  };
}

/** Empty texts where a unit has nobody. */
export function participant(member: Partial<Membership> = {}): Participant {
  const { first_name = '', last_name = '', country_code_1 = '', contact = '', image = '' } = member;
  return { first_name, last_name, country_code_1, contact, image };
}

/** The response to a reminder that went to these members. */
export const reminded = ({ db }: Pick<MemberCall, 'db'>, members: readonly number[]) => ({
  message: sentTo('Reminder', 'member', reachOfMembers(db, members)),
});
