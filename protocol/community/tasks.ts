import { download, post } from '../endpoint.ts';
import { storage_base_url } from '../settings.ts';
import { ticketQuery } from './tickets.ts';

// The tasks that the committee assigns.
export const TASK_LIST_URL = post('task/all');
export const TASK_SAVE_URL = post('task/save', { as: 'multipart' });
export const TASK_DELETE_URL = post('task/delete');
export const TASK_MESSAGE_LIST_URL = post('task/messages');
export const TASK_MESSAGE_SAVE_URL = post('task/message/save', { as: 'multipart' });
export const TASK_GET_NEW_MESSAGE_URL = post('task/message/new');
export const TASK_ASSIGN_LIST_URL = post('task/assign/list');
export const TASK_ASSIGN_SAVE_URL = post('task/assign/save');
export const TASK_DOWNLOAD_PDF_URL = download('task/download/pdf', ticketQuery);
export const TASK_DOWNLOAD_DETAILS_PDF_URL = download('task/download/details/pdf', ['token', 'id']);
export const GET_CATEGORY_LISTS = post('category/sub/lists', { roles: ['user'], by: 'person' });
export const TASK_UPLOAD_URL = `${storage_base_url}/task/`;

// The assignee's to-do list.
export const TODO_LIST_URL = post('todo/all', { roles: ['user', 'visitor', 'worker'] });
export const TODO_DELETE_URL = post('todo/delete', { roles: ['user', 'visitor', 'worker'] });
export const TODO_MESSAGE_LIST_URL = post('todo/messages', { roles: ['user', 'visitor', 'worker'] });
export const TODO_MESSAGE_SAVE_URL = post('todo/message/save', {
  roles: ['user', 'visitor', 'worker'],
  as: 'multipart',
});
export const TODO_GET_NEW_MESSAGE_URL = post('todo/message/new', { roles: ['user', 'visitor', 'worker'] });
export const TODO_DOWNLOAD_PDF_URL = download('todo/download/pdf', ticketQuery, {
  roles: ['user', 'visitor', 'worker'],
});
export const TODO_DOWNLOAD_DETAILS_PDF_URL = download('todo/download/details/pdf', ['token', 'id'], {
  roles: ['user', 'visitor', 'worker'],
});
