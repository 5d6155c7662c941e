import { LOGIN_URL, LOGOUT_URL, TOKEN_UPDATE_URL } from '../../protocol/account/login.ts';
import { access } from '../scenarios/access.ts';

access('anyone', LOGIN_URL, 'none');
access('anyone', LOGOUT_URL, 'none');
access('person', TOKEN_UPDATE_URL, 'none', { sample: () => ({ app_token: 'new' }) });
