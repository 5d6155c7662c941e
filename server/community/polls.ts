import { noticeKinds } from '../../protocol/community/notifications.ts';
import {
  optionKeys,
  POLL_CLOSE_URL,
  POLL_DELETE_URL,
  POLL_DETAILS_URL,
  POLL_LIST_URL,
  POLL_SAVE_URL,
  POLL_VOTE_DETAILS_URL,
  POLL_VOTE_SAVE_URL,
  PollAudience,
  PollChoiceMode,
  pollChoiceModes,
  PollSecrecy,
  type PollDraft,
  type PollRow,
  type PollVote,
} from '../../protocol/community/polls.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { deleteNotifications, markRead, silently } from '../core/messages/notify.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, date, id, list, required, text } from '../core/requests/read.ts';
import { rolesOf } from '../society/admin-roles.ts';
import { audienceChoices, checkManages, markManaged, readChoices } from './audience.ts';
import {
  checkOpen,
  closePoll,
  invitationTo,
  inviteVoters,
  isOfCommittee,
  isSecret,
  maySee,
  notifyVoters,
  openPoll,
  ownVoteOf,
  pendingVotersOf,
  pollOf,
  PollOptions,
  pollRecord,
  Polls,
  PollVotes,
  resultOf,
  storeOptions,
  storeVote,
  turnoutOf,
  unitsToVoteFor,
  type StoredPoll,
} from './poll-records.ts';

/** The lists, the editor, the ballot and closing. */

const asAdmin = { permission: adminMay.seePolls };
const asResident = { permission: residentMay.seePolls };

function listFor(call: MemberCall) {
  const polls = call.db.all<StoredPoll>`
    select * from polls where society_id = ${call.society.id} order by is_close, id desc`;
  const rowOf = (poll: StoredPoll): PollRow => {
    const { id, name, notes: desc, created_name, created_at, is_close, member_type_id } = poll;
    return {
      id,
      name,
      desc,
      created_name,
      created_at,
      is_close,
      member_type_id,
      choice_name: pollChoiceModes.find(mode => mode.id === poll.is_multiple)!.name,
      type_name: isOfCommittee(poll) ? 'Committee' : 'Society Members',
      ...ownVoteOf(call, poll),
    };
  };
  const data = polls.filter(poll => maySee(call, poll)).map(rowOf);
  return { total: data.length, data };
}

answer('admin', POLL_LIST_URL, asAdmin, call => ({
  ...listFor(call),
  wings: audienceChoices(call).wings,
  types: rolesOf(call),
  message: 'No polls yet. Put the first question to a vote.',
}));
answer('user', POLL_LIST_URL, asResident, call => ({ ...listFor(call), message: 'There is nothing to vote on yet.' }));

/** The poll with a posted id, for changing it. */
function managedPoll(call: MemberCall, posted: unknown) {
  const poll = pollOf(call, posted);
  checkManages(call.member, poll);
  return poll;
}

function readDraft(call: MemberCall<PollDraft>, before?: StoredPoll) {
  const { body, today } = call;
  const name = required(body.name, 'Name');
  const closing_date = date(required(body.transaction_date, 'Closing Date'), 'Closing Date');
  if (closing_date < today && closing_date !== before?.closing_date)
    throw new Refusal('Closing Date must not be in the past.');
  const member_type_id = choice(body.member_type_id, Object.values(PollAudience), 'Participate Type');
  return {
    name,
    notes: text(body.notes, 'Description'),
    closing_date,
    member_type_id,
    wing_ids: readChoices(body.wing_id, audienceChoices(call).wings, 'Wing'),
    role_ids: member_type_id === PollAudience.committee ? readChoices(body.types, rolesOf(call), 'Type') : '[]',
    is_result_confidential: choice(body.is_result_confidential, Object.values(PollSecrecy), 'Secret or Open'),
    is_multiple: choice(body.is_multiple, Object.values(PollChoiceMode), 'Single or Multiple Choice'),
  };
}

function readOptions({ body }: MemberCall<PollDraft>) {
  const options = optionKeys.map((key, index) => text(body[key], `Option ${index + 1}`, 200)).filter(Boolean);
  if (options.length < 2) throw new Refusal('Please enter at least two options.');
  if (new Set(options.map(option => option.toLowerCase())).size < options.length)
    throw new Refusal('Two options are the same.');
  return options;
}

answer('admin', POLL_SAVE_URL, { permission: adminMay.addPoll }, call => {
  const { db, body } = call;
  if (!id(body.id)) {
    openPoll(call, readDraft(call), readOptions(call));
    return { message: 'Poll added. Voting is open.' };
  }
  const poll = managedPoll(call, body.id);
  checkOpen(poll);
  if (db.find(PollVotes, { poll_id: poll.id })) throw new Refusal("This poll has votes, so it can't be changed.");
  const invited = new Set(pendingVotersOf(db, poll));
  db.update(Polls, poll.id, readDraft(call, poll));
  storeOptions(call, poll.id, readOptions(call));
  const edited = db.get(Polls, poll.id);
  const voters = pendingVotersOf(db, edited);
  const isChanged = edited.name !== poll.name || edited.closing_date !== poll.closing_date;
  // Those who no longer vote could not open their notification.
  deleteNotifications(db, noticeKinds.poll, poll.id, isChanged ? [] : voters);
  const again = voters.filter(voter => invited.has(voter));
  const added = voters.filter(voter => !invited.has(voter));
  if (isChanged) notifyVoters(silently(call), edited, again, 'Voting', invitationTo(call, edited));
  inviteVoters(call, edited, added);
  return { message: 'Poll saved.' };
});

answer('admin', POLL_CLOSE_URL, { permission: adminMay.closePoll }, call => {
  const poll = managedPoll(call, call.body.id);
  checkOpen(poll);
  closePoll(call, poll);
  return { message: 'Voting is closed.', results: JSON.stringify(resultOf(call.db, poll)) };
});

answer('admin', POLL_DELETE_URL, { permission: adminMay.deletePoll }, call => {
  const poll = managedPoll(call, call.body.id);
  deleteNotifications(call.db, noticeKinds.poll, poll.id);
  call.db.delete(Polls, poll.id);
  return { message: 'Poll deleted.' };
});

function read(call: MemberCall, poll: StoredPoll) {
  markRead(call, noticeKinds.poll, poll.id);
  return pollRecord(call, poll);
}

answer('admin', POLL_DETAILS_URL, asAdmin, call => {
  const poll = pollOf(call, call.body.id);
  return { data: { ...read(call, poll), ...turnoutOf(call.db, poll), ...markManaged(call.member, poll) } };
});

/** The poll of a ballot. In a poll of the members, a committee member votes as the resident that they also are. */
function ballotPollOf(call: MemberCall<{ id?: number }>) {
  const poll = pollOf(call, call.body.id);
  if (call.member.role === 'admin' && !isOfCommittee(poll))
    throw new Refusal('This poll is for the members. Please vote from your own property.');
  return poll;
}

const ballot = (call: MemberCall<{ id: number }>) => ({ data: read(call, ballotPollOf(call)) });
answer('admin', POLL_VOTE_DETAILS_URL, asAdmin, ballot);
answer('user', POLL_DETAILS_URL, asResident, ballot);

function vote(call: MemberCall<Partial<PollVote>>) {
  const { db, body } = call;
  const poll = ballotPollOf(call);
  checkOpen(poll);
  const { option_id, unit_voted, may_vote } = ownVoteOf(call, poll);
  if (!may_vote) throw new Refusal('Your role does not take part in this poll.');
  if (option_id) throw outdated('You have voted already.');
  if (unit_voted) throw outdated('Your unit has voted already. Each unit has one vote.');
  const offered = db.findAll(PollOptions, { poll_id: poll.id });
  const chosen = [...new Set(list(body.selected_options, value => choice(value, offered, 'Option'), 'Option'))];
  if (!chosen.length) throw new Refusal('Please choose an option.');
  if (chosen.length > 1 && poll.is_multiple === PollChoiceMode.single)
    throw new Refusal('Please choose only one option.');
  const units = isOfCommittee(poll) ? [null] : unitsToVoteFor(call, poll);
  storeVote(call, poll, units, chosen, isSecret(poll) ? '' : text(body.remarks, 'Remarks', 500));
  return { message: units.length > 1 ? `Your vote is saved for your ${units.length} units.` : 'Your vote is saved.' };
}
answer('admin', POLL_VOTE_SAVE_URL, asAdmin, vote);
answer('user', POLL_SAVE_URL, asResident, vote);
