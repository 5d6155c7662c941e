import { post, type ApiResponse, type DataResponse } from '../endpoint.ts';
import { session_check_path } from '../settings.ts';

/** A person's account, independent of any society. */
export type Account = {
  id: number;
  first_name: string;
  last_name: string;
  email: string;
  country_code_1: string;
  contact: string;
  image: string;
  /** 1 once the mobile number was verified with a code. Until then it may belong to somebody else. */
  is_verified: number;
};
export type SignedIn = Account & { token: string; is_otp: 0 };
/** The password was right and a code was sent. Every further request of this login carries `otp_id`. */
export type CodeSent = { is_otp: 1; otp_id: string; contact: string };

export type Login = {
  /** The email address or the mobile number. */
  email?: string;
  password?: string;
  app_token?: string;
  device_type?: string;
  otp_id?: string;
  code?: string;
  /** `otp_screen`: the request submits a code. `otp_send`: it asks for one. */
  otp_screen: boolean | 'false';
  otp_send: boolean | 'true';
};
export type PhoneNumber = { country_code_1: string; contact: string };
/** Posted with the other fields of the form that the number was entered in. */
type NumberToVerify = PhoneNumber & { code?: string; token?: string };
export type Registration = PhoneNumber & {
  first_name: string;
  last_name: string;
  email: string;
  password: string;
  app_token?: string;
  device_type: string;
};

export type NewPassword = { new_password?: string; confirm_password?: string };
/** One flag names the step: the number, the code or the password. Each step repeats the values of those before it. */
export type PasswordReset = NewPassword & {
  contact?: string;
  code?: string;
  email_screen: boolean;
  code_screen: boolean;
  password_screen: boolean;
};

/** Everybody logs in at the committee's address, whatever their role. */
export const LOGIN_URL = post<Login, DataResponse<SignedIn | CodeSent>>('user/login', {
  roles: ['admin', 'user', 'visitor'],
  by: 'person',
  alsoAs: 'form',
});
export const LOGOUT_URL = post<{ token?: string | null; app_token: string }, ApiResponse>('user/logout', {
  by: 'person',
  as: 'form',
});
export const FORGET_PASSWORD_URL = post<PasswordReset, ApiResponse>('user/forgot/password', { by: 'nobody' });
export const CHANGE_PASSWORD_URL = post<NewPassword & { old_password: string; token?: string }, ApiResponse>(
  'user/change/password',
  { roles: ['admin', 'user'], by: 'person', as: 'form' },
);
export const USER_REGISTER_URL = post<Registration, DataResponse<SignedIn>>('register/submit', {
  roles: ['user'],
  by: 'person',
});
export const REGISTER_OTP_VERIFY_URL = post<NumberToVerify, ApiResponse>('register/otp/verify', {
  roles: ['user'],
  by: 'person',
});
export const REGISTER_OTP_RESEND_URL = post<NumberToVerify, ApiResponse>('register/otp/resend', {
  roles: ['user'],
  by: 'person',
});
export const SESSION_CHECK_URL = post<
  { version: string; device: string; token?: string },
  ApiResponse & { roles: string; pwid: string }
>(session_check_path);
export const TOKEN_UPDATE_URL = post<{ app_token: string; device_type: string; token?: string }>('app/token/update', {
  by: 'person',
});
