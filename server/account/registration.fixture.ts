import { REGISTER_OTP_RESEND_URL, REGISTER_OTP_VERIFY_URL, USER_REGISTER_URL } from '../../protocol/account/login.ts';
import { access } from '../scenarios/access.ts';

access('anyone', USER_REGISTER_URL, 'none');
access('person', REGISTER_OTP_RESEND_URL, 'none');
access('person', REGISTER_OTP_VERIFY_URL, 'none');
