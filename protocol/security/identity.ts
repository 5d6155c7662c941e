import { download, post } from '../endpoint.ts';

// The card that a person shows at any gate.
export const VISITOR_IDENTITY_USER_URL = post('visitor/identity/profile', { roles: ['user'], by: 'person' });
export const VISITOR_IDENTITY_QR_CODE_URL = download('qrcode/generate', ['token'], { roles: ['user'], by: 'person' });
