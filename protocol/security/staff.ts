import { download, post, type ApiResponse, type DataResponse, type Upload, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';

/** A service that somebody offers: cook, plumber … */
export type Service = Named;

/** A member of the society's staff, or a unit's daily helper. Lists give the link's `id`, a search the person's. */
export type StaffMember = Versioned & {
  id: number;
  first_name: string;
  last_name: string;
  country_code_1?: string;
  contact: string;
  image: string;
  /** The ids and the names of the person's services, each joined by commas. */
  designation_id: string;
  designation_name: string;
  email?: string;
  id_image?: string;
  address?: string;
  notes?: string;
};

/** `flat_number` holds the units for which the helper works, joined by commas. */
export type DailyHelper = StaffMember & { flat_number: string };

export type Register<Row> = DataResponse<{ total: number; users: Row[]; message?: string }>;
export type WithServices = { designation?: Service[] };

/** The `status` with which the forms for staff and guards are posted. */
export const formStatus = { add: 0, update: 2 } as const;

export type StaffForm = Partial<Omit<StaffMember, 'image' | 'id_image' | 'designation_id'>> & {
  image?: Upload;
  id_image?: Upload;
  status: number;
  action: string;
  designation_id?: number[];
};

export const STAFF_USER_LIST_URL = post<{}, Register<StaffMember> & WithServices>('staff/all', {
  roles: ['admin', 'user', 'visitor'],
  as: 'form',
});
export const STAFF_SEARCH_USER_URL = post<{ contact?: string }, ApiResponse & { total: number; data?: StaffMember }>(
  'staff/search',
  { roles: ['admin', 'user'] },
);
/** Despite its name it links the person at once, without a code. */
export const STAFF_OTP_SENT_URL = post<{ id: number; contact: string; otp_code: ''; type: 'send_otp' }, ApiResponse>(
  'staff/otp/send',
  { roles: ['admin', 'user'] },
);
export const STAFF_USER_SAVE_URL = post<StaffForm, ApiResponse>('staff/save', {
  roles: ['admin', 'user', 'visitor'],
  as: 'multipart',
});
export const STAFF_USER_DELETE_URL = post<{ id: number }, ApiResponse>('staff/delete', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const DAILY_HELPER_USER_LIST_URL = post<{}, Register<DailyHelper>>('dailyhelper/all', { as: 'form' });
export const DAILY_HELPER_DOWNLOAD_PDF_URL = download('dailyhelper/download/pdf', ['token']);
