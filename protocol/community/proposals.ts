import { download, post } from '../endpoint.ts';
import { storage_base_url } from '../settings.ts';
import type * as Tickets from './tickets.ts';
import { ticketQuery } from './tickets.ts';

export const PROPOSAL_LIST_URL: Tickets.ListEndpoint = post('proposal/all', { roles: ['admin', 'user'] });
export const PROPOSAL_SAVE_URL: Tickets.SaveEndpoint = post('proposal/save', {
  roles: ['admin', 'user'],
  as: 'multipart',
});
export const PROPOSAL_DELETE_URL: Tickets.RecordEndpoint = post('proposal/delete', { roles: ['admin', 'user'] });
export const PROPOSAL_MESSAGE_LIST_URL: Tickets.ThreadEndpoint = post('proposal/messages', {
  roles: ['admin', 'user'],
});
export const PROPOSAL_MESSAGE_SAVE_URL: Tickets.ReplyEndpoint = post('proposal/message/save', {
  roles: ['admin', 'user'],
});
export const PROPOSAL_GET_NEW_MESSAGE_URL: Tickets.PollEndpoint = post('proposal/message/new', {
  roles: ['admin', 'user'],
});
export const PROPOSAL_DOWNLOAD_PDF_URL = download('proposal/download/pdf', ticketQuery, { roles: ['admin', 'user'] });
export const PROPOSAL_DOWNLOAD_DETAILS_PDF_URL = download('proposal/download/details/pdf', ['token', 'id'], {
  roles: ['admin', 'user'],
});
export const PROPOSAL_UPLOAD_URL = `${storage_base_url}/proposal/`;
