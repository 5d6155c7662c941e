import { post } from '../endpoint.ts';

export const EVENT_LIST_URL = post('event/all', { roles: ['admin', 'user'] });
export const EVENT_DETAILS_URL = post('event/details', { as: 'form' });
/** Saves an event for the committee, and the number of attendees for a resident. */
export const EVENT_SAVE_URL = post('event/save', { roles: ['admin', 'user'] });
export const EVENT_DELETE_URL = post('event/delete');
export const EVENT_ATTEND_SAVE_URL = post('event/attend/save');
export const EVENT_REMINDER_URL = post('event/reminder/attend', { as: 'form' });
