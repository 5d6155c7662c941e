import { post } from './endpoint.ts';
import { session_check_path } from './settings.ts';

/** Everybody logs in at the committee's address, whatever their role. */
export const LOGIN_URL = post('user/login', { roles: ['admin', 'user', 'visitor'], by: 'person' });
export const LOGOUT_URL = post('user/logout', { by: 'person', as: 'form' });
export const FORGET_PASSWORD_URL = post('user/forgot/password', { by: 'person' });
export const CHANGE_PASSWORD_URL = post('user/change/password', { roles: ['admin', 'user'], by: 'person', as: 'form' });
export const USER_REGISTER_URL = post('register/submit', { roles: ['user'], by: 'person' });
export const REGISTER_OTP_VERIFY_URL = post('register/otp/verify', { roles: ['user'], by: 'person' });
export const REGISTER_OTP_RESEND_URL = post('register/otp/resend', { roles: ['user'], by: 'person' });
export const SESSION_CHECK_URL = post(session_check_path);
export const TOKEN_UPDATE_URL = post('app/token/update');
