import { post, type DataResponse } from '../endpoint.ts';
import type { VehicleChip } from '../security/vehicles.ts';

export const visitorKind = { other: 1, guest: 2 } as const;

export type GlobalSearchResult = {
  id: number | string;
  first_name: string;
  last_name: string;
  show_number: string;
  image: string;
  /** A `visitorKind`; absent for a member. */
  is_visitor?: number;
  visitor_color?: string;
  country_code_1?: string;
  contact: string;
  /** Called in place of `contact`. */
  vehicle_contact?: string;
  vehicle: VehicleChip[];
};

export const GLOBAL_SEARCH_URL = post<
  { search: string },
  DataResponse<GlobalSearchResult[]> & { total_result: number }
>('society/global/search', { roles: ['user'], by: 'person', as: 'form' });
