import { download, post, type DataResponse } from '../endpoint.ts';

/** The card that a person shows at any gate. */
type IdentityCard = {
  code: string;
  first_name: string;
  last_name: string;
  country_code_1?: string;
  contact: string;
};
/** What a guard learns from a card. `id` is the person's. */
export type CardHolder = IdentityCard & { id: number; name: string; image: string };

export const VISITOR_IDENTITY_USER_URL = post<{}, DataResponse<IdentityCard>>('visitor/identity/profile', {
  roles: ['user'],
  by: 'person',
});
export const VISITOR_IDENTITY_QR_CODE_URL = download('qrcode/generate', ['token'], { roles: ['user'], by: 'person' });
