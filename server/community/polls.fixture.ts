import {
  POLL_CLOSE_URL,
  POLL_DELETE_URL,
  POLL_DETAILS_URL,
  POLL_LIST_URL,
  POLL_MEMBER_VOTING_RESULT,
  POLL_PARTICIPATE_STATISTICS_URL,
  POLL_REMINDER_URL,
  POLL_RESULT_PDF_DOWNLOAD_URL,
  POLL_SAVE_URL,
  POLL_VOTE_DETAILS_URL,
  POLL_VOTE_SAVE_URL,
} from '../../protocol/community/polls.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope, type WingScope } from '../scenarios/fixtures.ts';
import { PollOptions, Polls, storeVote, type StoredPoll } from './poll-records.ts';

function pollFor({ db, society, wing, tag, today }: WingScope, given: Partial<StoredPoll> = {}) {
  const shared = { society_id: society.id, wing_ids: `[${wing.id}]`, name: `${tag} poll`, closing_date: today };
  const poll = db.get(Polls, db.insert(Polls, { ...shared, ...given }));
  const options = ['yes', 'no'].map(word => db.insert(PollOptions, { poll_id: poll.id, option: `${tag} ${word}` }));
  return { ...poll, options };
}

const fresh = fixture('wing', wing => pollFor(wing));
const running = fixture('wing', wing => pollFor(wing));
const closed = fixture('wing', wing => pollFor(wing, { is_close: 1, is_result_confidential: 2 }));
const ofCommittee = fixture('society', ({ db, society, tag }) => {
  const role_ids = JSON.stringify(db.all<{ id: number }>`select id from admin_roles`.map(({ id }) => id));
  const poll_id = db.insert(Polls, { society_id: society.id, name: `${tag} poll`, member_type_id: 2, role_ids });
  return { id: poll_id, options: [db.insert(PollOptions, { poll_id, option: `${tag} yes` })] };
});

fixture('home', ({ db, get, resident, unit, tag }) => {
  for (const poll of [get(running), get(closed)])
    storeVote({ db, member: resident }, poll, [unit.id], [poll.options[0]], `${tag} remark`);
});

const idOf = (poll: typeof fresh) => (home: HomeScope) => ({ id: home.get(poll).id });
const voteIn = ({ id, options }: { id: number; options: number[] }) => ({ id, selected_options: `[${options[0]}]` });
const draft = ({ wing, today }: HomeScope) => ({
  name: 'Paint?',
  transaction_date: today,
  member_type_id: 1,
  wing_id: [wing.id],
  is_result_confidential: 1,
  is_multiple: 1,
  option_1: 'Yes',
  option_2: 'No',
});

access('admin', POLL_LIST_URL, 130);
access('user', POLL_LIST_URL, 21);
access('admin', POLL_DETAILS_URL, 130, { sample: idOf(running) });
access('user', POLL_DETAILS_URL, 21, { sample: idOf(running), neighbour: { shows: ['voting_count', 'vote_result'] } });
access('admin', POLL_SAVE_URL, 82, { sample: draft });
access('admin', POLL_SAVE_URL, 82, { sample: home => ({ ...draft(home), id: home.get(fresh).id }) });
access('admin', POLL_CLOSE_URL, 85, { sample: idOf(running) });
access('admin', POLL_DELETE_URL, 84, { sample: idOf(running) });
access('admin', POLL_REMINDER_URL, 130, { sample: idOf(running) });
access('admin', POLL_PARTICIPATE_STATISTICS_URL, 130, { sample: idOf(running) });
access('user', POLL_SAVE_URL, 21, { sample: ({ get }) => voteIn(get(fresh)) });
access('admin', POLL_VOTE_DETAILS_URL, 130, { sample: ({ get }) => ({ id: get(ofCommittee).id }) });
access('admin', POLL_VOTE_SAVE_URL, 130, { sample: ({ get }) => voteIn(get(ofCommittee)) });
access('admin', POLL_MEMBER_VOTING_RESULT, 130, { sample: idOf(closed) });
access('user', POLL_MEMBER_VOTING_RESULT, 21, { sample: idOf(closed), neighbour: { shows: ['poll_users', 'total'] } });
access('admin', POLL_RESULT_PDF_DOWNLOAD_URL, 130, { sample: ({ get }) => ({ poll_id: get(closed).id }) });
