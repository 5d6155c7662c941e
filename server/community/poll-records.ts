import { noticeKinds } from '../../protocol/community/notifications.ts';
import {
  PollAudience,
  PollChoiceMode,
  PollSecrecy,
  type OptionCount,
  type Poll,
} from '../../protocol/community/polls.ts';
import { format_date } from '../../protocol/dates.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { fullName } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { anyOf } from '../core/database/sql.ts';
import { notify } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall, Work } from '../core/requests/answer.ts';
import { committeeOf, notAllowed, own } from '../core/requests/rights.ts';
import { Memberships, People, Societies, Units, type Membership } from '../core/society/records.ts';
import { addressed, addressedUnitsOf, idsOf, residentsOf } from './audience.ts';
import { sendAutomaticSms } from './sms-records.ts';

export const Polls = table(
  'polls',
  {
    id: types.id,
    society_id: types.of(Societies),
    name: types.text,
    notes: types.text,
    /** Voters are told it, but only the committee closes a poll. */
    closing_date: types.text,
    member_type_id: types.oneOf<number>(Object.values(PollAudience), PollAudience.members),
    /** JSON lists of ids: the wings whose members vote, and the roles that vote in a poll of the committee. */
    wing_ids: types.textOr('[]'),
    role_ids: types.textOr('[]'),
    is_result_confidential: types.oneOf<number>(Object.values(PollSecrecy), PollSecrecy.secret),
    is_multiple: types.oneOf<number>(Object.values(PollChoiceMode), PollChoiceMode.single),
    is_close: types.flag,
    /** How many had not voted when it was closed. Members who join later don't change the turnout. */
    missed_count: types.integer,
    created_name: types.text,
    created_at: types.text,
  },
  { indexes: ['society_id'] },
);
export type StoredPoll = Row<typeof Polls>;

export const PollOptions = table(
  'poll_options',
  { id: types.id, poll_id: types.of(Polls, 'cascade'), option: types.text },
  { indexes: ['poll_id'] },
);

/** The one vote of a unit, or without a unit of a committee member. `option_ids` is a JSON list. */
export const PollVotes = table(
  'poll_votes',
  {
    id: types.id,
    poll_id: types.of(Polls, 'cascade'),
    unit_id: types.maybe(Units),
    membership_id: types.maybe(Memberships, 'set null'),
    /** A committee member's login, so that a new place on the committee gives no second vote. */
    person_id: types.maybe(People, 'set null'),
    first_name: types.text,
    last_name: types.text,
    option_ids: types.textOr('[]'),
    remark: types.text,
  },
  { unique: ['poll_id, unit_id'], indexes: ['membership_id, poll_id', 'person_id', 'unit_id'] },
);

type Reader = { db: ReadOnlyDatabase; member: Membership };
type Actor = Work & Pick<MemberCall, 'society' | 'member'>;

export const isOfCommittee = (poll: StoredPoll) => poll.member_type_id === PollAudience.committee;
export const isSecret = (poll: StoredPoll) => poll.is_result_confidential === PollSecrecy.secret;

/** A resident sees the members' polls of their wings; a committee member those of their wing, and the committee's. */
export function maySee({ db, member }: Reader, poll: StoredPoll) {
  if (member.role !== 'admin') return !isOfCommittee(poll) && addressedUnitsOf(db, poll, member).length > 0;
  return isOfCommittee(poll) || !member.permission_wing_id || idsOf(poll.wing_ids).includes(member.permission_wing_id);
}

/** The poll with a posted id. Refuses one that is not for the caller. */
export function pollOf(call: MemberCall, posted: unknown): StoredPoll {
  const poll = own(call, Polls, posted);
  if (!maySee(call, poll)) throw new Refusal(notAllowed);
  return poll;
}

export function checkOpen(poll: StoredPoll) {
  if (poll.is_close) throw new Refusal('Voting is closed.');
}

/** The committee members who vote in a poll of the committee. */
export const committeeVotersOf = (db: ReadOnlyDatabase, { society_id, role_ids }: StoredPoll) =>
  committeeOf(db, society_id, adminMay.seePolls).filter(admin => idsOf(role_ids).includes(admin.permission_id));

/** The membership ids of a poll's voters. */
const votersOf = (db: ReadOnlyDatabase, poll: StoredPoll) =>
  isOfCommittee(poll) ? committeeVotersOf(db, poll).map(({ id }) => id) : residentsOf(db, poll, residentMay.seePolls);

export const voteOf = (db: ReadOnlyDatabase, { id: poll_id }: StoredPoll, { id, role, person_id }: Membership) =>
  db.find(PollVotes, { membership_id: id, poll_id }) ??
  (role === 'admin' && person_id ? db.find(PollVotes, { person_id, poll_id }) : undefined);

/** The membership ids of those who can still vote. */
export function pendingVotersOf(db: ReadOnlyDatabase, poll: StoredPoll) {
  if (isOfCommittee(poll))
    return committeeVotersOf(db, poll).flatMap(admin => (voteOf(db, poll, admin) ? [] : admin.id));
  const votes = db.all<{ unit_id: number; membership_id: number | null }>`
    select unit_id, membership_id from poll_votes where poll_id = ${poll.id}`;
  const voted = new Set(votes.map(({ membership_id }) => membership_id));
  const votedUnits = votes.map(({ unit_id }) => unit_id);
  return residentsOf(db, poll, residentMay.seePolls, votedUnits).filter(id => !voted.has(id));
}

/** How many units with a member, or how many committee members, have not voted. */
function remainingOf(db: ReadOnlyDatabase, poll: StoredPoll) {
  if (poll.is_close) return poll.missed_count;
  if (isOfCommittee(poll)) return pendingVotersOf(db, poll).length;
  return db.value<number>`
    select count(distinct unit_id) from ${addressed(poll)}
    where unit_id not in (select unit_id from poll_votes where poll_id = ${poll.id})`!;
}

const voteCountOf = (db: ReadOnlyDatabase, poll: StoredPoll) =>
  db.value<number>`select count(*) from poll_votes where poll_id = ${poll.id}`!;

export function turnoutOf(db: ReadOnlyDatabase, poll: StoredPoll) {
  const voting_count = voteCountOf(db, poll);
  const remaing_count = remainingOf(db, poll);
  return { total_unit: voting_count + remaing_count, voting_count, remaing_count };
}

/** Only for a closed poll: counts that change with each vote would tell how it was cast. */
export const resultOf = (db: ReadOnlyDatabase, poll: StoredPoll) =>
  db.all<OptionCount>`
    select option, coalesce(count, 0) as count from poll_options left join (
      select value, count(*) as count from poll_votes, json_each(option_ids) where poll_id = ${poll.id} group by value
    ) on value = id
    where poll_id = ${poll.id} order by id`;

/** The units whose vote a resident can still cast. An owner has one for each of their units. */
export const unitsToVoteFor = ({ db, member }: Reader, poll: StoredPoll) =>
  db.all<{ value: number }>`
    select value from ${anyOf(addressedUnitsOf(db, poll, member))}
    where not exists (select 1 from poll_votes where poll_id = ${poll.id} and unit_id = value)`.map(
    ({ value }) => value,
  );

export function ownVoteOf(reader: Reader, poll: StoredPoll) {
  const { db, member } = reader;
  const vote = voteOf(db, poll, member);
  const unit_voted = !vote && member.role === 'user' && !unitsToVoteFor(reader, poll).length;
  const may_vote = !isOfCommittee(poll) || idsOf(poll.role_ids).includes(member.permission_id);
  return {
    option_id: vote ? idsOf(vote.option_ids)[0] : 0,
    unit_voted: Number(unit_voted),
    may_vote: Number(may_vote),
  };
}

/** A poll as its pages show it to this member. */
export function pollRecord(reader: Reader, poll: StoredPoll): Poll {
  const { db } = reader;
  const { id, name, notes, member_type_id, is_close, is_multiple, is_result_confidential } = poll;
  const options = db.findAll(PollOptions, { poll_id: id });
  return {
    id,
    name,
    notes,
    member_type_id,
    is_close,
    is_multiple,
    is_result_confidential,
    options: options.map(({ id: value, option }) => ({ option, value, label: option })),
    vote_result: is_close ? JSON.stringify(resultOf(db, poll)) : '',
    voting_count: voteCountOf(db, poll),
    ...ownVoteOf(reader, poll),
  };
}

/** Stores a member's vote for each of these units; a committee member's has none. */
export function storeVote(
  { db, member }: Pick<Actor, 'db' | 'member'>,
  poll: StoredPoll,
  units: (number | null)[],
  chosen: number[],
  remark = '',
) {
  const { id: membership_id, person_id, first_name, last_name } = member;
  const vote = { poll_id: poll.id, membership_id, first_name, last_name, option_ids: JSON.stringify(chosen), remark };
  for (const unit_id of units) db.insert(PollVotes, { ...vote, unit_id, person_id: unit_id ? null : person_id });
}

export const invitationTo = ({ today }: Actor, { closing_date }: StoredPoll) =>
  closing_date < today ? 'You can still vote.' : `Please vote by ${format_date(closing_date)}.`;

/** Notifies these voters, except the caller, under the poll's name with a prefix. Returns who was notified. */
export function notifyVoters(call: Actor, poll: StoredPoll, voters: number[], prefix: string, message: string) {
  const others = voters.filter(id => id !== call.member.id);
  notify(call, others, {
    kind: noticeKinds.poll,
    record_id: poll.id,
    subject: `${prefix}: ${poll.name}`,
    message,
    route: isOfCommittee(poll) ? 'PollVote' : 'PollView',
    params: { data: { id: poll.id } },
  });
  return others;
}

export function storeOptions({ db }: Pick<Work, 'db'>, poll_id: number, options: string[]) {
  db.run`delete from poll_options where poll_id = ${poll_id}`;
  for (const option of options) db.insert(PollOptions, { poll_id, option });
}

export function inviteVoters(call: Actor, poll: StoredPoll, voters: number[]) {
  const message = invitationTo(call, poll);
  const invited = notifyVoters(call, poll, voters, 'Voting', message);
  sendAutomaticSms(call, 'poll', invited, `${message} ${poll.name}`);
}

/** Stores a new poll and invites its voters. */
export function openPoll(call: Actor, draft: Partial<StoredPoll>, options: string[]) {
  const { db, now, society, member } = call;
  const created_name = fullName(member);
  const poll = db.get(Polls, db.insert(Polls, { ...draft, society_id: society.id, created_name, created_at: now }));
  storeOptions(call, poll.id, options);
  inviteVoters(call, poll, votersOf(db, poll));
  return poll;
}

export function closePoll(call: Actor, poll: StoredPoll) {
  const { db } = call;
  db.update(Polls, poll.id, { is_close: 1, missed_count: remainingOf(db, poll) });
  notifyVoters(call, poll, votersOf(db, poll), 'Result', 'Voting is closed. See the result.');
}
