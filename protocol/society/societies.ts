import type { EnteredMember } from '../account/memberships.ts';
import { post, type ApiResponse, type DataResponse, type Upload, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import { api_base_url } from '../settings.ts';
import type { ByUnit, UnitEntry } from '../unit-status.ts';
import type { SentWing, Unit, UnitLegend } from '../units.ts';

export type Society = Versioned & {
  id: number;
  name: string;
  /** The joining code. */
  code: string;
  /** One of `societyType`. */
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

/** The fields that the society's profile form edits. */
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
export type SocietyProfile = Versioned & Pick<Society, (typeof profileFields)[number]>;

/** A state or a city. */
export type Place = Named;
/** The value of a state or city picker: a list of the one chosen id, or empty. */
export type ChosenPlace = number[] | '';

/** One slide of an introduction. `colors` are the two ends of its background gradient. */
export type IntroSlide = { title: string; text: string; icon?: string; colors: [string, string] };

export type SocietyForm = Versioned & {
  /** Set when the form updates an unfinished society. */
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
/** The founder's committee membership, with the slides of the introduction. */
type Founded = DataResponse<EnteredMember & { apartment_id: number }> & { params: IntroSlide[] };

type Places = ApiResponse & { states: Place[]; cities: Place[] };

const byPerson = { roles: ['user'], by: 'person' } as const;

export const GET_CITY_LISTS = post<{ selectedState?: ChosenPlace }, Places>('society/cities', byPerson);
export const SOCIETY_SAVE_URL = post<SocietyForm, Founded>('society/save', byPerson);
export const DEMO_DONE_URL = post<{}>('user/demo/done', { roles: ['admin', 'user'], as: 'form' });
export const APARTMENT_DETAILS_URL = post<{}, DataResponse<Society>>('apartment/details', { roles: ['admin', 'user'] });
export const APARTMENT_UPDATE_URL = post<SocietyProfile & { image?: Upload }, ApiResponse & { image: string }>(
  'apartment/update',
  { as: 'multipart' },
);
export const APP_PICTURE_URL = `${api_base_url}/uploads/apartment/`;

/** The response to a joining code: the society's units and who is registered on them. */
export type SocietyLookup = {
  app: Pick<Society, 'id' | 'code' | 'type'>;
  wings: SentWing[];
  legend: UnitLegend[];
  selected_unit: ByUnit<UnitEntry>;
};

export const SOCIETY_APP_CODE_SUBMIT_URL = post<{ app_code: string }, DataResponse<SocietyLookup>>(
  'society/submit/app/code',
  { ...byPerson, as: 'form' },
);
/** `unit_status` is `memberType.tenant` to join as a tenant; any other value joins as the owner. */
export const SOCIETY_JOIN_REQUEST_URL = post<{ id: number; app_code: string; unit_status: number }>(
  'society/join/request',
  byPerson,
);

/** The form that creates a society together with its administrator's login. */
type SocietyRequest = Pick<SocietyForm, 'app_name' | 'total_wings' | 'type' | 'address'> &
  Record<'id' | 'first_name' | 'last_name' | 'mobile' | 'email' | 'password' | 'total_unit' | 'app_token', string>;
type Granted = DataResponse<EnteredMember> & { roles: string; pwid: string };

// The older joining flow, from before people had their own accounts. Our society server refuses it.
const older = { roles: ['user'], by: 'nobody', as: 'form' } as const;
export const APP_CODE_URL = post<{ app_code: string }, DataResponse<SocietyLookup>>('society/app/code', older);
export const SOCIETY_UNIT_SAVE_URL = post<Unit>('society/unit/save', { roles: ['user'] });
export const CONTACT_US_URL = post<SocietyRequest, Granted>('contact/save', older);
