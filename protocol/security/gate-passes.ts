import { download, post } from '../endpoint.ts';
import { storage_base_url } from '../settings.ts';

export const GATEPASS_LIST_URL = post('gate-pass/lists', { roles: ['admin', 'user', 'visitor'] });
export const GATEPASS_DETAILS_URL = post('gate-pass/details', { roles: ['admin', 'user'] });
export const GATEPASS_SAVE_URL = post('gate-pass/save', { roles: ['admin', 'user'], as: 'multipart' });
export const GATEPASS_STAFF_SAVE_URL = post('gate-pass/staff/save', { roles: ['user'], as: 'multipart' });
export const GATEPASS_CANCEL_URL = post('gate-pass/cancel/save', { roles: ['admin', 'user'] });
export const GATE_PASS_VALIDATE_URL = post('gate-pass/validate', { roles: ['visitor'] });
export const GATEPASS_DOWNLOAD_URL = download('gate-pass/download', ['token', 'id'], { roles: ['admin', 'user'] });
export const GATEPASS_QR_CODE_URL = download('gate-pass/qrcode/generate', ['token', 'type', 'gid'], {
  roles: ['admin', 'user'],
});
export const GATEPASS_IMAGE_URL = `${storage_base_url}/user/`;
