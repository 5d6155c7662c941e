import { download, post } from '../endpoint.ts';

export const POLL_LIST_URL = post('poll/all', { roles: ['admin', 'user'] });
export const POLL_DETAILS_URL = post('poll/details', { roles: ['admin', 'user'] });
/** Saves a poll for the committee, and a vote for a resident. */
export const POLL_SAVE_URL = post('poll/save', { roles: ['admin', 'user'] });
export const POLL_CLOSE_URL = post('poll/close', { as: 'form' });
export const POLL_DELETE_URL = post('poll/delete');
export const POLL_REMINDER_URL = post('poll/reminder', { as: 'form' });

// The committee member's own vote.
export const POLL_VOTE_DETAILS_URL = post('poll/vote/details');
export const POLL_VOTE_SAVE_URL = post('poll/vote/save');

export const POLL_PARTICIPATE_STATISTICS_URL = post('poll/participate/statistics', { as: 'form' });
export const POLL_MEMBER_VOTING_RESULT = post('poll/member/result', { roles: ['admin', 'user'] });
export const POLL_RESULT_PDF_DOWNLOAD_URL = download('poll/result/download/pdf', ['token', 'poll_id']);
