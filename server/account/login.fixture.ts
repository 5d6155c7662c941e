import { LOGIN_URL, LOGOUT_URL } from '../../protocol/account/login.ts';
import { access } from '../scenarios/access.ts';

access('anyone', LOGIN_URL, 'none');
access('anyone', LOGOUT_URL, 'none');
