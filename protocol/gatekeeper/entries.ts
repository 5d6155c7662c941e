import { post, type ApiResponse, type DataResponse, type ListResponse, type Upload } from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { Visitor } from '../security/visitors.ts';
import type { ByUnit } from '../unit-status.ts';
import type { SentWing, UnitLegend } from '../units.ts';

// The gatekeeper's work: recording visitors, asking the host, and marking entries and exits.

export const entryModes = [
  'new_visitor',
  'search_member',
  'staff',
  'unit_gate_pass_validate',
  'society_gate_pass_validate',
  'ID_card_validate',
  'society_visitor',
] as const;
/** How the guard came to the entry form. */
export type VisitorEntryMode = (typeof entryModes)[number];

/** The types and purposes that forms fill in by themselves. The server lists the others. */
export const visitorType = { staff: 137, dailyHelper: 156 } as const;
export const visitPurpose = { householdWork: 155, societyWork: 159 } as const;

/** What a guard can give as the reason for a decision of their own. */
export type VisitorReason = Named;

/** Who lives in a unit. The names are empty for a unit without a member. */
export type VisitorHost = {
  unit_id: number;
  flat_number: string;
  first_name: string;
  last_name: string;
  country_code_1?: string;
  contact: string;
  image: string;
};

/** A cell of the unit grid, with the unit's name. */
export type EntryUnit = { id?: number; status?: number; show_number: string };

/** The body of a save. The keys of the staff member, pass or card that the form began with travel along. */
export type VisitorEntry = {
  /** Of the record that the form began with, never of an entry. */
  id?: number;
  page?: VisitorEntryMode;
  /** A new photo, or the name of a stored picture. */
  image?: Upload | string;
  name?: string;
  contact?: string;
  type_id?: number;
  purpose_id?: number;
  total_person?: string;
  address?: string;
  unit_id?: number;
  flat_number?: string;
  gate_number?: number | string;
  staff_id?: number;
  gate_pass_id?: number;
  /** The holder of an identity card, and the card's number. */
  user_id?: number;
  code?: string;
  /** "already_visited" with the `visited_id` of the earlier entry that the form was filled from. */
  type?: string;
  visited_id?: number;
  /** Sent as "vehicle_numbers[]" and "vehicle_type_id[]": two lists of the same length. */
  vehicle_numbers?: string[];
  vehicle_type_id?: number[];
};

export type QueuedVisitor = Visitor & {
  first_name: string;
  last_name: string;
  user_country_code?: string;
  user_contact: string;
  user_image: string;
};

/** The unit grid for the `type` "unit", the entry form's lists for "add_visitor". */
type RequiredInfo = ApiResponse & {
  data?: { wings: SentWing[]; legend: UnitLegend[] };
  closed_unit?: ByUnit<object>;
  type?: Named[];
  purpose?: Named[];
  vehicle_type?: Named[];
  gate_number?: number | string;
};

const roles = ['visitor'] as const;

export const VISITOR_ADD_REQUIRED_INFO_URL = post<{ type: 'unit' | 'add_visitor'; page?: string }, RequiredInfo>(
  'visitor/add/required/info',
  { roles },
);
export const VISITOR_MEMBER_SEARCH = post<{ search: string }, ListResponse<VisitorHost>>('member/search', { roles });
export const MEMEBER_DETAILS_URL = post<EntryUnit & { type: 'unit' }, DataResponse<VisitorHost>>('member/details', {
  roles,
});
export const VISITOR_SAVE_URL = post<
  VisitorEntry,
  ApiResponse & {
    verify_unit: number;
    visitor_id: number;
    reasons?: VisitorReason[];
    /** For how many seconds the host may be waited for: 0 where nobody could be asked, as the `message` says. */
    wait?: number;
  }
>('visitor/save', { roles, as: 'multipart' });
export const VISITOR_QUEUE_LIST_URL = post<
  { current_mode: number; status: number; search?: string },
  ListResponse<QueuedVisitor> & { reasons?: VisitorReason[] }
>('visitor/queue/lists', { roles });
export const VISITOR_OUT_SAVE_URL = post<{ id: number }>('visitor/out/save', { roles });

// No screen posts to these.
export const VISITOR_IN_SAVE_URL = post('visitor/in/save', { roles });
export const VISITOR_IMAGE_DELETE_URL = post('visitor/media/delete', { roles });
export const VISITOR_VEHICLE_DELETE_URL = post('visitor/vehicle/delete', { roles });
