import { post, type ApiResponse, type ListResponse, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import { api_base_url, storage_base_url } from '../settings.ts';
import type { UnitLegend, Wing } from '../units.ts';

/** A vehicle as lists show it. `icon` is "rickshaw", "scooter" or a Font Awesome name. */
export type VehicleChip = { number: string; icon: string; vcolor: string };

export type Vehicle = Versioned & {
  id: number;
  unit_id: number;
  show_number: string;
  number: string;
  /** The type's id, which a save sends as `vehicle_type`. */
  vt_id: number;
  icon: string;
  sticker_number: string;
  parking_allotment: string;
  note: string;
};

/** A unit's resident with the unit's vehicles, or in a search also a visitor with theirs. */
export type VehicleOwner = {
  id: number;
  first_name: string;
  last_name: string;
  image: string;
  box_bg_color?: string;
  show_number: string;
  country_code_1?: string;
  contact: string;
  /** The committee calls this number rather than `contact`. */
  vehicle_contact?: string;
  wing_id?: number;
  unit_id?: number;
  vehicle: VehicleChip[];
  /** Missing for a member, 1 for a visitor recorded at the gate, anything else for a guest. */
  is_visitor?: number;
  visitor_color?: string;
};

export type VehicleTotal = { icon: string; total: number; name?: string };

export type VehicleOwners = ApiResponse & {
  data: VehicleOwner[];
  total_result: number;
  /** A wing's list has these two, a search does not. */
  wings?: Named[];
  total?: VehicleTotal[];
  /** For residents. At 0 they hide the way to one's own vehicles, and the phone buttons. */
  my_vehicle?: number;
  contact_hide?: number;
};

/** Residents send only the first four. */
export type VehicleFields = Versioned & {
  id: number | '';
  number: string;
  vehicle_type: number | '';
  sticker_number: string;
  unit_id?: number;
  parking_allotment?: string;
  note?: string;
  name?: '';
  mobile?: '';
  address?: '';
};

const members = { roles: ['admin', 'user'], as: 'form' } as const;

/** One wing, the first for 0, or a search in all. */
export const VEHICLE_LIST_URL = post<{ wing_id?: number; search?: string }, VehicleOwners>('vehicle/lists', members);
export const VEHICLE_UNIT_LIST_URL = post<{ unit_id?: number }, ListResponse<Vehicle>>('vehicle/unit/lists', {
  as: 'form',
});
export const MY_VEHICLE_LIST_URL = post<{}, ListResponse<Vehicle>>('vehicle/my_lists', { roles: ['user'], as: 'form' });
export const VEHICLE_SEARCH_URL = post<{ search?: string }, VehicleOwners>('vehicle/search', {
  roles: ['visitor'],
  as: 'form',
});
export const VEHICLE_REQUIRED_DROPDOWN_URL = post<
  {},
  ApiResponse & { data: { vehicle_type: Named[]; wings?: Wing[]; legend?: UnitLegend[] } }
>('vehicle/required/dd', members);
export const VEHICLE_SAVE_URL = post<VehicleFields, ApiResponse>('vehicle/save', members);
export const VEHICLE_DELETE_URL = post<{ id: number }, ApiResponse>('vehicle/delete', members);
export const VEHICLE_IMAGE_URL = { admin: `${api_base_url}/uploads/visitor/vehicle/`, visitor: storage_base_url };
