import { post, type ApiResponse, type DataResponse, type Upload } from '../endpoint.ts';
import type { EnteredMember } from '../account/memberships.ts';
import { api_base_url } from '../settings.ts';
import type { SentWing, Unit, UnitLegend } from '../units.ts';
import type { ByUnit, UnitEntry } from '../unit-status.ts';

export type Society = {
  id: number;
  name: string;
  /** What neighbours type to join. */
  code: string;
  /** 1 buildings with floors, 2 rows of houses, 3 commercial buildings. */
  type: number;
  address: string;
  state_id: number;
  city_id: number;
  total_wings: number;
  total_unit: number;
  register_no: string;
  gst_number: string;
  billing_name: string;
  billing_email: string;
  billing_mobile: string;
  billing_address: string;
  contact: string;
  email: string;
  image: string;
  /** 1 once every wing has been set up. */
  is_setup: number;
};

/** The `type` of a society. With row houses each wing is a single row; a commercial one is laid out like a building. */
export const societyType = { building: 1, rowHouses: 2, commercial: 3 } as const;

/** What the committee edits of its society. */
export const profileFields = [
  'name',
  'address',
  'billing_name',
  'billing_email',
  'billing_mobile',
  'billing_address',
  'gst_number',
  'register_no',
] as const;
export type SocietyProfile = Pick<Society, (typeof profileFields)[number]>;

/** A state or a city. */
export type Place = { id: number; name: string };
/** What is chosen in a list of places: one id, or nothing yet. */
export type ChosenPlace = number[] | '';

/** One page of an introduction, on a ground that runs from the first colour to the second. */
export type IntroSlide = { title: string; text: string; colors: [string, string] };

export type SocietyForm = {
  /** An unfinished society of the same person. */
  id?: number;
  type: number;
  app_name?: string;
  total_wings?: string;
  total_unit?: string;
  selectedState: ChosenPlace;
  selectedItems: ChosenPlace;
  address: string;
  app_token?: string;
  token?: string;
};
/** The founder's place in the committee, as the app stores it. */
type Founded = DataResponse<EnteredMember & { apartment_id: number }> & { params: IntroSlide[] };

export const GET_CITY_LISTS = post<SocietyForm, ApiResponse & { states: Place[]; cities: Place[] }>('society/cities', {
  roles: ['user'],
  by: 'person',
});
export const SOCIETY_SAVE_URL = post<SocietyForm, Founded>('society/save', { roles: ['user'], by: 'person' });
export const DEMO_DONE_URL = post<{}, ApiResponse>('user/demo/done', { roles: ['admin', 'user'], as: 'form' });
export const APARTMENT_DETAILS_URL = post<{}, DataResponse<Society>>('apartment/details', { roles: ['admin', 'user'] });
export const APARTMENT_UPDATE_URL = post<SocietyProfile & { image?: Upload }, ApiResponse & { image: string }>(
  'apartment/update',
  { as: 'multipart' },
);
export const APP_PICTURE_URL = `${api_base_url}/uploads/apartment/`;

/** What a joining code leads to: the society's homes, and who is registered on them. */
export type SocietyLookup = {
  app: Pick<Society, 'id' | 'code' | 'type'>;
  wings: SentWing[];
  legend: UnitLegend[];
  selected_unit: ByUnit<UnitEntry>;
};

export const SOCIETY_APP_CODE_SUBMIT_URL = post<{ app_code: string }, DataResponse<SocietyLookup>>(
  'society/submit/app/code',
  {
    roles: ['user'],
    by: 'person',
    as: 'form',
  },
);
/** `unit_status` 3 asks as a tenant, anything else as the owner. */
export const SOCIETY_JOIN_REQUEST_URL = post<{ id: number; app_code: string; unit_status: number }, ApiResponse>(
  'society/join/request',
  { roles: ['user'], by: 'person' },
);

/** A society that is asked for together with the login of its administrator. */
export type SocietyRequest = Pick<SocietyForm, 'app_name' | 'total_wings' | 'type' | 'address'> &
  Record<'id' | 'first_name' | 'last_name' | 'mobile' | 'email' | 'password' | 'total_unit' | 'app_token', string>;
type Granted = DataResponse<EnteredMember> & { roles: string; pwid: string };

// An older way in, from before people had a login of their own. The society server keeps it closed.
const older = { roles: ['user'], by: 'person', as: 'form' } as const;
export const APP_CODE_URL = post<{ app_code: string }, DataResponse<SocietyLookup>>('society/app/code', older);
export const SOCIETY_UNIT_SAVE_URL = post<Unit, ApiResponse>('society/unit/save', { roles: ['user'] });
export const CONTACT_US_URL = post<SocietyRequest, Granted>('contact/save', older);
