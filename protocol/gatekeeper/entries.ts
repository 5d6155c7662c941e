import { post } from '../endpoint.ts';

// The gatekeeper's work: recording visitors, asking the host, and marking entries and exits.
export const VISITOR_ADD_REQUIRED_INFO_URL = post('visitor/add/required/info', { roles: ['visitor'] });
export const VISITOR_MEMBER_SEARCH = post('member/search', { roles: ['visitor'] });
export const MEMEBER_DETAILS_URL = post('member/details', { roles: ['visitor'] });
export const VISITOR_SAVE_URL = post('visitor/save', { roles: ['visitor'], as: 'multipart' });
export const VISITOR_QUEUE_LIST_URL = post('visitor/queue/lists', { roles: ['visitor'] });
export const VISITOR_IN_SAVE_URL = post('visitor/in/save', { roles: ['visitor'] });
export const VISITOR_OUT_SAVE_URL = post('visitor/out/save', { roles: ['visitor'] });
export const VISITOR_IMAGE_DELETE_URL = post('visitor/media/delete', { roles: ['visitor'] });
export const VISITOR_VEHICLE_DELETE_URL = post('visitor/vehicle/delete', { roles: ['visitor'] });
