import { noticeKinds } from '../../protocol/community/notifications.ts';
import { PollAudience, PollChoiceMode, PollSecrecy } from '../../protocol/community/polls.ts';
import { unlimitedRole } from '../../protocol/society/access.ts';
import { memberStatus, memberType } from '../../protocol/society/members.ts';
import { Memberships, Wings } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { closePoll, openPoll, PollOptions, storeVote, type StoredPoll } from './poll-records.ts';

export default function polls({ db, meadows: society, members, daysAgo }: Demo) {
  const society_id = society.id;
  const wing_ids = JSON.stringify(db.findAll(Wings, { society_id }).map(({ id }) => id));
  const owners = db.findAll(Memberships, { society_id, unit_status_id: memberType.owner, status: memberStatus.active });
  const asAdmin = (days: number) => ({ ...daysAgo(days), society, member: members.admin });
  const open = (days: number, draft: Partial<StoredPoll>, options: string[]) =>
    openPoll(asAdmin(days), { wing_ids, closing_date: daysAgo(days - 10).today, ...draft }, options);

  /** `picks` gives the positions of the options that a voter chooses, or none for somebody who has not voted. */
  function vote(poll: StoredPoll, voters: typeof owners, picks: (index: number) => number[], remarks: string[] = []) {
    const options = db.findAll(PollOptions, { poll_id: poll.id });
    voters.forEach((member, index) => {
      const chosen = picks(index).map(position => options[position].id);
      if (chosen.length) storeVote({ db, member }, poll, [member.unit_id], chosen, remarks[index]);
    });
  }

  const amenities = open(
    40,
    {
      name: 'What should we add to the garden?',
      notes: 'The budget has room for two of these this year.',
      is_result_confidential: PollSecrecy.open,
      is_multiple: PollChoiceMode.multiple,
    },
    ['Open-air gym', 'Benches for seniors', 'Badminton court', 'Compost pit'],
  );
  const wishes = [[0, 1], [1], [1, 3], [], [0, 2], [0]];
  vote(amenities, owners, index => wishes[index % wishes.length], ['Some shade for the benches, please.']);
  closePoll(asAdmin(30), amenities);

  const solar = open(
    3,
    {
      name: 'Solar panels on the terraces',
      notes: 'Rs 18 lakh from the sinking fund. They would run the lifts and pumps, and pay back in about five years.',
    },
    ['Yes, this year', 'Yes, but get more quotations first', 'No'],
  );
  const opinions = [[0], [], [1], [0], [], [], [2]];
  const others = owners.filter(({ person_id }) => !person_id);
  vote(solar, others, index => opinions[index % opinions.length]);

  const ofCommittee = { member_type_id: PollAudience.committee, role_ids: `[${unlimitedRole}]` };
  open(1, { name: 'Renew the lift maintenance contract', ...ofCommittee }, ['Renew for a year', 'Invite new tenders']);

  db.run`
    update notifications set is_read = 1, read_at = created_at
    where kind = ${noticeKinds.poll} and (record_id = ${amenities.id}
      or membership_id in (select membership_id from poll_votes where poll_id = record_id))`;
}
