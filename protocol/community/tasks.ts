import { download, post, type ApiResponse } from '../endpoint.ts';
import { storage_base_url } from '../settings.ts';
import type * as Tickets from './tickets.ts';
import { ticketQuery } from './tickets.ts';

// The tasks that the committee assigns.
export const TASK_LIST_URL: Tickets.ListEndpoint = post('task/all');
export const TASK_SAVE_URL: Tickets.SaveEndpoint = post('task/save', { as: 'multipart' });
export const TASK_DELETE_URL: Tickets.RecordEndpoint = post('task/delete');
export const TASK_MESSAGE_LIST_URL: Tickets.ThreadEndpoint = post('task/messages');
export const TASK_MESSAGE_SAVE_URL: Tickets.ReplyEndpoint = post('task/message/save', { as: 'multipart' });
export const TASK_GET_NEW_MESSAGE_URL: Tickets.PollEndpoint = post('task/message/new');
export const TASK_ASSIGN_LIST_URL: Tickets.AssigneesEndpoint = post('task/assign/list');
export const TASK_ASSIGN_SAVE_URL: Tickets.RecordEndpoint = post('task/assign/save');
export const TASK_DOWNLOAD_PDF_URL = download('task/download/pdf', ticketQuery);
export const TASK_DOWNLOAD_DETAILS_PDF_URL = download('task/download/details/pdf', ['token', 'id']);
export const GET_CATEGORY_LISTS = post<
  Omit<Tickets.TicketDraft, 'image'>,
  ApiResponse & { sub_category: Tickets.TicketOption[] }
>('category/sub/lists', { roles: ['user'], by: 'person' });
export const TASK_UPLOAD_URL = `${storage_base_url}/task/`;

// The assignee's to-do list.
export const TODO_LIST_URL: Tickets.ListEndpoint = post('todo/all', { roles: ['user', 'visitor', 'worker'] });
export const TODO_MESSAGE_LIST_URL: Tickets.ThreadEndpoint = post('todo/messages', {
  roles: ['user', 'visitor', 'worker'],
});
export const TODO_MESSAGE_SAVE_URL: Tickets.ReplyEndpoint = post('todo/message/save', {
  roles: ['user', 'visitor', 'worker'],
  as: 'multipart',
});
export const TODO_GET_NEW_MESSAGE_URL: Tickets.PollEndpoint = post('todo/message/new', {
  roles: ['user', 'visitor', 'worker'],
});
