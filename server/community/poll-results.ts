import { noticeKinds } from '../../protocol/community/notifications.ts';
import {
  POLL_MEMBER_VOTING_RESULT,
  POLL_PARTICIPATE_STATISTICS_URL,
  POLL_REMINDER_URL,
  POLL_RESULT_PDF_DOWNLOAD_URL,
  shareOf,
  type Voter,
} from '../../protocol/community/polls.ts';
import { committeeTab } from '../../protocol/community/unit-status.ts';
import { palette } from '../../protocol/palette.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { fullName } from '../../protocol/values.ts';
import { anyOf } from '../core/database/sql.ts';
import { pdf, tableOf, type Page } from '../core/documents/documents.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { notAllowed } from '../core/requests/rights.ts';
import { byUnit } from '../core/society/layout.ts';
import { Wings } from '../core/society/records.ts';
import { idsOf } from './audience.ts';
import {
  checkOpen,
  committeeVotersOf,
  invitationTo,
  isOfCommittee,
  isSecret,
  notifyVoters,
  pendingVotersOf,
  pollOf,
  PollOptions,
  resultOf,
  turnoutOf,
  voteOf,
  type StoredPoll,
} from './poll-records.ts';
import { legends, participant, reminded, statusGridOf, withinReach } from './unit-status.ts';

/** Who has voted, reminders to the others, and the results of a closed poll. */

const asAdmin = { permission: adminMay.seePolls };

const wingsInReach = ({ member }: MemberCall, poll: StoredPoll) => idsOf(withinReach(member, poll).wing_ids);

function committeeGrid({ db }: MemberCall, poll: StoredPoll) {
  const admin_lists = committeeVotersOf(db, poll).map(admin => ({
    id: admin.id,
    ...participant(admin),
    show_number: '',
    box_bg_color: palette.indigo,
    voter_id: voteOf(db, poll, admin) && admin.id,
  }));
  return { wings: [committeeTab], wing_id: committeeTab.id, notifications: {}, poll_users: {}, admin_lists };
}

function unitGrid(call: MemberCall, poll: StoredPoll) {
  const voted = call.db.all<{ unit_id: number }>`
    select unit_id from poll_votes join units on units.id = unit_id
    where poll_id = ${poll.id} and wing_id in ${anyOf(wingsInReach(call, poll))}`;
  return { ...statusGridOf(call, poll, noticeKinds.poll), poll_users: byUnit(voted), admin_lists: [] };
}

answer('admin', POLL_PARTICIPATE_STATISTICS_URL, asAdmin, call => {
  const poll = pollOf(call, call.body.id);
  return { data: { ...(isOfCommittee(poll) ? committeeGrid : unitGrid)(call, poll), legend: legends.poll } };
});

answer('admin', POLL_REMINDER_URL, asAdmin, call => {
  const poll = pollOf(call, call.body.id);
  checkOpen(poll);
  const pending = pendingVotersOf(call.db, withinReach(call.member, poll));
  return reminded(call, notifyVoters(call, poll, pending, 'Reminder', invitationTo(call, poll)));
});

function closedPollOf(call: MemberCall, posted: unknown) {
  const poll = pollOf(call, posted);
  if (!poll.is_close) throw new Refusal('The result is shown once voting is closed.');
  return poll;
}

/** Who chose what in these wings, or in the committee. Never for a secret poll. */
function votersIn({ db }: MemberCall, poll: StoredPoll, wing_ids: number[]): Voter[] {
  if (isSecret(poll)) throw new Refusal("This is secret voting. Members' votes are not shown.");
  const options = db.findAll(PollOptions, { poll_id: poll.id }).map(({ id, option }) => ({ id, option }));
  return db.all<Omit<Voter, 'options'> & { option_ids: string }>`
    select poll_votes.id, coalesce(wings.name || ' ' || number, '') as show_number, first_name, last_name, remark,
      option_ids
    from poll_votes left join units on units.id = unit_id left join wings on wings.id = wing_id
    where poll_id = ${poll.id} and (unit_id is null or wing_id in ${anyOf(wing_ids)})
    order by wing_id, floor, position, first_name, last_name`.map(({ option_ids, ...voter }) => ({
    ...voter,
    options: options.filter(option => idsOf(option_ids).includes(option.id)),
  }));
}

function memberResult(call: MemberCall<{ id: number; wing_id: number | string }>) {
  const { db, society, body } = call;
  const poll = closedPollOf(call, body.id);
  const respond = (wings: { id: number | string; name: string }[], poll_users: Voter[], message: string) => ({
    total: poll_users.length,
    data: { wings: wings.map(({ id, name }) => ({ id, name })), poll_users },
    message,
  });
  if (isOfCommittee(poll)) return respond([committeeTab], votersIn(call, poll, []), 'Nobody has voted.');
  const reached = wingsInReach(call, poll);
  // An addressed wing may have been deleted since.
  const wings = db.findAll(Wings, { society_id: society.id }).filter(wing => reached.includes(wing.id));
  const wing_id = id(body.wing_id) || (wings.at(0)?.id ?? reached[0]);
  if (!reached.includes(wing_id)) throw new Refusal(notAllowed);
  return respond(wings, votersIn(call, poll, [wing_id]), 'Nobody in this wing has voted.');
}
answer('admin', POLL_MEMBER_VOTING_RESULT, asAdmin, memberResult);
answer('user', POLL_MEMBER_VOTING_RESULT, { permission: residentMay.seePolls }, memberResult);

answerDownload('admin', POLL_RESULT_PDF_DOWNLOAD_URL, asAdmin, call => {
  const { db, society, body } = call;
  const poll = closedPollOf(call, body.poll_id);
  const { total_unit, voting_count, remaing_count } = turnoutOf(db, poll);
  const results = tableOf(resultOf(db, poll), {
    Option: ({ option }) => option,
    Votes: ({ count }) => count,
    Share: ({ count }) => shareOf(count, voting_count).percent,
  });
  const voters = isSecret(poll) ? [] : votersIn(call, poll, wingsInReach(call, poll));
  const votes = tableOf(voters, {
    Unit: ({ show_number }) => show_number || committeeTab.name,
    Member: fullName,
    Vote: ({ options }) => options.map(({ option }) => option).join('; '),
    Remark: ({ remark }) => remark,
  });
  const page: Page = {
    society,
    title: 'Voting Result',
    facts: {
      Question: poll.name,
      Voting: isSecret(poll) ? 'Secret' : 'Open',
      'Created By': poll.created_name,
      'Created On': { date: poll.created_at },
      [isOfCommittee(poll) ? 'Committee Members' : 'Total Units']: total_unit,
      'Total Participated': voting_count,
      'Total Remaining': remaing_count,
    },
    body: [
      ...(poll.notes ? [{ title: 'Description', text: poll.notes }] : []),
      { ...results, title: 'Results' },
      ...(voters.length ? [{ ...votes, title: 'Votes' }] : []),
    ],
  };
  return { name: 'Voting Result.pdf', bytes: pdf(page) };
});
