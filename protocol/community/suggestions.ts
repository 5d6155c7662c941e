import { download, post } from '../endpoint.ts';
import { storage_base_url } from '../settings.ts';
import type * as Tickets from './tickets.ts';
import { ticketQuery } from './tickets.ts';

export const SUGGESTION_LIST_URL: Tickets.ListEndpoint = post('suggestion/all', { roles: ['admin', 'user'] });
export const SUGGESTION_SAVE_URL: Tickets.SaveEndpoint = post('suggestion/save', {
  roles: ['admin', 'user'],
  as: 'multipart',
});
export const SUGGESTION_DELETE_URL: Tickets.RecordEndpoint = post('suggestion/delete', { roles: ['admin', 'user'] });
export const SUGGESTION_MESSAGE_LIST_URL: Tickets.ThreadEndpoint = post('suggestion/messages', {
  roles: ['admin', 'user'],
});
export const SUGGESTION_MESSAGE_SAVE_URL: Tickets.ReplyEndpoint = post('suggestion/message/save', {
  roles: ['admin', 'user'],
});
export const SUGGESTION_GET_NEW_MESSAGE_URL: Tickets.PollEndpoint = post('suggestion/message/new', {
  roles: ['admin', 'user'],
});
export const SUGGESTION_DOWNLOAD_PDF_URL = download('suggestion/download/pdf', ticketQuery, {
  roles: ['admin', 'user'],
});
export const SUGGESTION_DOWNLOAD_DETAILS_PDF_URL = download('suggestion/download/details/pdf', ['token', 'id'], {
  roles: ['admin', 'user'],
});
export const SUGGESTION_UPLOAD_URL = `${storage_base_url}/suggestion/`;
