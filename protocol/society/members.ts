import { download, post, type ApiResponse, type DataResponse, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { ByUnit, UnitEntry } from '../unit-status.ts';
import type { SentWing, UnitLegend } from '../units.ts';
import { same } from '../values.ts';

/** The values of `unit_status_id`. */
export const memberType = { owner: 1, tenant: 3 } as const;
/** The `status` of a membership. `waiting` is a join request that the committee has not decided yet. */
export const memberStatus = { waiting: 0, active: 1, declined: 3 } as const;

/** The words for a membership that is not active. */
export function inactiveText(status: number | string | undefined) {
  if (same(status, memberStatus.active)) return undefined;
  if (same(status, memberStatus.waiting)) return 'Waiting for approval';
  return same(status, memberStatus.declined) ? 'Request declined' : 'Not active';
}

/** An owner or a tenant as lists show them. */
export type MemberRow = {
  id: number;
  unit_id: number;
  /** The unit's name: "A 101". */
  flat_number: string;
  /** One of `memberType`. */
  unit_status_id: number;
  /** One of `memberStatus`. */
  status: number;
  first_name: string;
  last_name: string;
  image: string;
  /** Empty for residents where the society hides numbers from them. */
  country_code_1?: string;
  contact: string;
  /** The name of the member's type, and its colour. */
  house_type: string;
  box_bg_color: string;
  /** Sent to the committee only. */
  last_login?: string;
};

/** The fields of the committee's member form. */
export type MemberForm = {
  first_name: string;
  last_name: string;
  country_code_1: string;
  contact: string;
  email: string;
  member_count: number | string;
  child_member_count: number | string;
  address: string;
  billing_name: string;
  billing_email: string;
  country_code_billing: string;
  billing_mobile: string;
  billing_address: string;
  sq_feet: number | string;
  gst_number: string;
  country_code_2: string;
  contact2: string;
  business_type: string;
  work: string;
};

/** The other person of a rented unit. Without an `id` there is none yet. */
export type OtherPerson = Pick<MemberRow, 'unit_status_id' | 'house_type'> &
  Partial<Pick<MemberRow, 'id' | 'unit_id' | 'first_name' | 'last_name' | 'country_code_1' | 'contact'>>;

/** The member details that residents may see too. Here `house_type` and its colour describe the unit's status. */
export type MemberCard = MemberRow &
  Pick<MemberForm, 'country_code_2' | 'contact2' | 'email' | 'business_type' | 'work'> & {
    /** One of `unitStatus`. */
    house_type_id: number;
    vehicle: { icon: string; number: string }[];
    extra_details?: OtherPerson;
  };

/** The member details that the committee sees. */
export type Member = MemberCard &
  MemberForm &
  Versioned & {
    wing_id: number;
    /** 1: on the committee too, with this role and limited to this wing. */
    is_admin: number;
    permission_id: number;
    permission_wing_id: number;
    personal_house_type: string;
    personal_box_bg_color: string;
    invoice_prefix: string;
    consumer_id: string;
  };

/** The committee gets the whole record, residents only the card. */
export type ShownMember = MemberCard & Partial<Member>;

type HeadCount = { total_member: number; total_family: number };

/** The result of the committee's search. */
type FoundMembers = DataResponse<{ total: number; users: MemberRow[]; message: string }>;

/** The committee's member list of a wing, with the data that the form for a new member needs. */
export type MemberRegister = ApiResponse &
  HeadCount & {
    data: FoundMembers['data'] & {
      wings: Named[];
      wings_data: SentWing[];
      legend: UnitLegend[];
      /** Who has which unit. */
      selected_unit: ByUnit<UnitEntry>;
    };
    inactive_users: MemberRow[];
  };
/** The residents' member list of a wing. `contact_hide` 0 hides the phone numbers. */
export type MemberDirectory = DataResponse<MemberRow[]> &
  HeadCount & { total: number; wings: Named[]; contact_hide: number };

/** Selects a member by id, or a unit's owner or tenant. `data` is 404 when there is none. */
type Which = { id?: number; unit_id?: number; unit_status_id?: number; rent_unit?: 1 };
type Details = DataResponse<ShownMember | 404> & { contact_hide?: number };

type Saved = Partial<MemberForm> & Versioned & { id?: number | ''; unit_id?: number; unit_status_id?: number };

type Members = MemberRegister | FoundMembers | MemberDirectory;

/** A search covers all wings. */
export const MEMBER_LIST_URL = post<{ wing_id?: number | string; search?: string }, Members>('user/lists', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const ALL_MEMBERS_URL = post('user/apartments', { roles: ['admin', 'user'] });
export const MEMBER_DETAILES_URL = post<Which, Details>('user/details', { roles: ['admin', 'user'], as: 'form' });
export const MEMBER_SAVE_URL = post<Saved>('user/save', { roles: ['admin', 'user'] });
/** `unit` holds the units of all members, by unit; only this owner's are changed. */
export const MEMBER_MULTIPLE_OWNER_SAVE = post<
  Versioned & { id: number; unit: ByUnit<UnitEntry & { unit_id?: number }> }
>('user/multiple/owner/save', { large: true });
export const RENT_OWNER_SAVE_URL = post<Saved>('user/rent/owner/save');
/** Accepts or declines a join request, or swaps a unit's owner and tenant. */
export const memberAction = { accept: 1, decline: 3, swap: 5 } as const;
export type MemberAction = (typeof memberAction)[keyof typeof memberAction];
export const MEMBER_UPDATE_STATUS = post<{ id: number; status: MemberAction; is_admin?: number }>(
  'user/status/update',
  { as: 'form' },
);
export const MEMBER_UPDATE_ACTIVE_UNIT_URL = post('user/update/active_unit', { roles: ['user'] });
export const MEMBER_CHANGE_URL = post('user/change');
export const MEMBER_DELETE_URL = post<{ id: number }>('user/delete', { as: 'form' });
export const DOWNLOAD_MEMBER_URL = download('download/members', ['token', 'type', 'download']);

/** Somebody who lived in a unit before. */
export type PastMember = Versioned & {
  id: number;
  unit_id: number;
  flat_number: string;
  unit_status_id: number;
  first_name: string;
  last_name: string;
  country_code_1?: string;
  contact: string;
  email: string;
  /** "YYYY-MM-DD", or the empty text. */
  start_date: string;
  end_date: string;
  member_count: number | string;
  work: string;
  house_type: string;
  box_bg_color: string;
  image?: string;
  /** 0 is drawn grey. */
  status?: number;
  vehicle?: Member['vehicle'];
};
type PastMembers = DataResponse<{ total: number; users: PastMember[]; unit_status: Named[]; message: string }>;
/** A save posts the member type as a list of one id. */
type SavedPastMember = Partial<Omit<PastMember, 'unit_status_id'>> & { unit_status_id?: number[] };

export const MEMBERHISTORY_LIST_URL = post<{ unit_id: number }, PastMembers>('memberhistory/all');
export const MEMBERHISTORY_SAVE_URL = post<SavedPastMember>('memberhistory/save');
export const MEMBERHISTORY_DELETE_URL = post<{ id: number }>('memberhistory/delete', { as: 'form' });
