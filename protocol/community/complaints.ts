import { download, post } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';
import type * as Tickets from './tickets.ts';
import { ticketQuery } from './tickets.ts';

export const COMPLAIN_LIST_URL: Tickets.ListEndpoint = post('complain/all', { roles: ['admin', 'user', 'vendor'] });
export const COMPLAIN_SAVE_URL: Tickets.SaveEndpoint = post('complain/save', {
  roles: ['admin', 'user', 'vendor'],
  as: 'multipart',
});
export const COMPLAIN_DELETE_URL: Tickets.RecordEndpoint = post('complain/delete', { roles: ['admin', 'vendor'] });
export const COMPLAIN_MESSAGE_LIST_URL: Tickets.ThreadEndpoint = post('complain/messages', {
  roles: ['admin', 'user', 'vendor'],
});
export const COMPLAIN_MESSAGE_SAVE_URL: Tickets.ReplyEndpoint = post('complain/message/save', {
  roles: ['admin', 'user', 'vendor'],
});
export const COMPLAIN_GET_NEW_MESSAGE_URL: Tickets.PollEndpoint = post('complain/message/new', {
  roles: ['admin', 'user', 'vendor'],
});
export const COMPLAIN_ASSIGN_LIST_URL: Tickets.AssigneesEndpoint = post({
  admin: 'complain/assign/list',
  user: 'complain/assign/lists',
});
export const COMPLAIN_ASSIGN_SAVE_URL: Tickets.RecordEndpoint = post('complain/assign/save');
export const COMPLAIN_DOWNLOAD_PDF_URL = download('complain/download/pdf', ticketQuery, { roles: ['admin', 'vendor'] });
export const COMPLAIN_DOWNLOAD_DETAILS_PDF_URL = download('complain/download/details/pdf', ['token', 'id'], {
  roles: ['admin', 'vendor'],
});
export const COMPLAINTS_UPLOAD_URL = `${api_base_url}/uploads/complaints/`;
