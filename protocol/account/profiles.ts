import { post, type ApiResponse, type DataResponse, type Upload, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { MemberForm } from '../society/members.ts';
import type { Account } from './login.ts';
import type { EnteredMember } from './memberships.ts';

/** The person's own profile, independent of any society. */
export type PersonProfile = Account & Versioned & { contact2?: string };
type PersonForm = Omit<Account, 'image' | 'is_verified'> & Versioned & { image?: Upload; token?: string };
/** `otp_verify` 1: the number is a new one, and counts only once its code has been entered. */
type PersonSaved = ApiResponse & { data?: { image?: string }; otp_verify?: number };

/** The profile that a person has in a society. It has every key of the stored membership record, which it updates. */
export type MemberProfile = Omit<EnteredMember, 'token'> &
  MemberForm &
  Versioned & {
    flat_number: string;
    /** The ids of the family's blood groups. */
    blood_group: (number | string)[];
  };
type MemberProfileResponse = DataResponse<MemberProfile> & {
  /** The options. */
  blood_group?: Named[];
  /** 0 hides the billing details. */
  billing_update?: number | string;
};
type MemberProfileForm = Partial<Omit<MemberProfile, 'image'>> & { image?: Upload };
/** The resident app reads the picture's name from `data`, the committee's from the top level. */
type MemberSaved = ApiResponse & { data?: { image?: string }; image?: string };

export const PERSONAL_PROFILE_URL = post<{}, DataResponse<PersonProfile>>('user/personal/profile', {
  roles: ['user'],
  by: 'person',
});
export const PERSONAL_PROFILE_SAVE_URL = post<PersonForm, PersonSaved>('user/personal/update', {
  roles: ['user'],
  by: 'person',
  as: 'multipart',
});
export const PROFILE_URL = post<{}, MemberProfileResponse>('user/profile', { roles: ['admin', 'user'] });
export const PROFILE_SAVE_URL = post<MemberProfileForm, MemberSaved>('user/update', {
  roles: ['admin', 'user'],
  as: 'multipart',
});
