import { download, post, type ApiResponse, type DataResponse, type ListResponse } from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { ByUnit } from '../unit-status.ts';
import { toNumber } from '../values.ts';
import type { Participant, StatusGrid } from './unit-status.ts';

/** Who votes: the values of `member_type_id`. */
export const PollAudience = { members: 1, committee: 2 } as const;
/** The values of `is_result_confidential`. */
export const PollSecrecy = { secret: 1, open: 2 } as const;
/** The values of `is_multiple`. Despite that name, 1 is a single choice. */
export const PollChoiceMode = { single: 1, multiple: 2 } as const;

export const pollSecrecies = [
  { id: PollSecrecy.secret, name: 'Secret' },
  { id: PollSecrecy.open, name: 'Open' },
];
export const pollChoiceModes = [
  { id: PollChoiceMode.single, name: 'Single Choice' },
  { id: PollChoiceMode.multiple, name: 'Multiple Choice' },
];

export const optionKeys = ['option_1', 'option_2', 'option_3', 'option_4', 'option_5', 'option_6'] as const;

/** What the editor posts. `transaction_date` is the closing date, and `types` are committee roles. */
export type PollDraft = Partial<Record<(typeof optionKeys)[number], string>> & {
  id?: number;
  name?: string;
  notes?: string;
  transaction_date?: string;
  member_type_id?: number | string;
  types?: number[];
  wing_id?: number[];
  is_result_confidential?: number;
  is_multiple?: number;
};

/**
 * `option_id` is the reader's own vote, or 0. `unit_voted` is 1 where somebody else has cast the vote of the reader's
 * unit, and `may_vote` 0 where the poll is for other roles of the committee.
 */
type OwnVote = { option_id?: number; unit_voted?: number; may_vote?: number };

export type PollRow = OwnVote & {
  id: number;
  name: string;
  desc: string;
  choice_name: string;
  type_name: string;
  created_name: string;
  created_at: string;
  is_close: number;
  member_type_id: number;
};

export type Poll = OwnVote & {
  id: number;
  name: string;
  notes: string;
  member_type_id?: number;
  is_close: number;
  is_multiple: number;
  is_result_confidential: number;
  /** The committee's page reads `option`, the ballot `value` and `label`. */
  options: { option: string; value: number; label: string }[];
  remarks?: string;
  /** The JSON text of a list of `OptionCount`, empty until the poll is closed. */
  vote_result: string;
  voting_count: number;
  may_change?: number;
  total_unit?: number;
  remaing_count?: number;
};

export type OptionCount = { option: string; count: number };

/** `selected_options` is the JSON text of a list of the options' `value`s. */
export type PollVote = { id: number; selected_options: string; remarks?: string };

export type Voter = {
  id: number;
  show_number: string;
  first_name: string;
  last_name: string;
  options: { id: number; option: string }[];
  remark: string;
};

type Participation = StatusGrid & {
  /** Empty entries: they tell that a unit has voted, never how. */
  poll_users: ByUnit<{}>;
  admin_lists: (Participant & { id: number; show_number: string; box_bg_color: string; voter_id?: number })[];
};

/** An option's share of the voters: a fraction for its bar, and a percentage rounded half up. */
export function shareOf(count: unknown, voting_count: unknown) {
  const chosen = toNumber(count);
  const voters = toNumber(voting_count);
  if (!voters) return { fraction: 0, percent: '0.00%' };
  return { fraction: chosen / voters, percent: `${(Math.round((chosen * 10_000) / voters) / 100).toFixed(2)}%` };
}

const forBoth = { roles: ['admin', 'user'] } as const;
const asForm = { as: 'form' } as const;
type ById = { id: number };

/** The committee's response also has what its editor offers. */
export const POLL_LIST_URL = post<{ type?: 'ios' }, ListResponse<PollRow> & { wings?: Named[]; types?: Named[] }>(
  'poll/all',
  forBoth,
);
export const POLL_DETAILS_URL = post<ById, DataResponse<Poll>>('poll/details', forBoth);
/** Saves a poll for the committee, and a vote for a resident. */
export const POLL_SAVE_URL = post<PollDraft & Partial<PollVote>, ApiResponse>('poll/save', forBoth);
export const POLL_CLOSE_URL = post<ById, ApiResponse & { results: string }>('poll/close', asForm);
export const POLL_DELETE_URL = post<ById, ApiResponse>('poll/delete');
export const POLL_REMINDER_URL = post<ById, ApiResponse>('poll/reminder', asForm);

// The committee member's own vote.
export const POLL_VOTE_DETAILS_URL = post<ById, DataResponse<Poll>>('poll/vote/details');
export const POLL_VOTE_SAVE_URL = post<PollVote, ApiResponse>('poll/vote/save');

export const POLL_PARTICIPATE_STATISTICS_URL = post<ById, DataResponse<Participation>>(
  'poll/participate/statistics',
  asForm,
);
/** `wing_id` 0 asks for the first of the `wings`. */
export const POLL_MEMBER_VOTING_RESULT = post<
  ById & { wing_id: number | string },
  DataResponse<{ wings: { id: number | string; name: string }[]; poll_users: Voter[] }> & { total: number }
>('poll/member/result', forBoth);
export const POLL_RESULT_PDF_DOWNLOAD_URL = download('poll/result/download/pdf', ['token', 'poll_id']);
