import { post, type ApiResponse, type DataResponse, type ListResponse } from '../endpoint.ts';
import type { Guarded } from '../permissions.ts';
import type { SentWing, UnitLegend, Wing } from '../units.ts';
import type { Society } from './societies.ts';

/** The body of a wing's save: the wing with its unit grid, and which step is saved. */
export type WingSetUp = Partial<Wing> & {
  /** Saves only the name, the number format and the dimensions. */
  step1?: boolean;
  /** 1 saves only the units. Without either step everything is saved at once. */
  step2?: 0 | 1;
  /** The id and earlier status of each confirmed unit. Only these are saved, so a colleague's changes are kept. */
  changed?: [id: number, before: number][];
};

type Wings = DataResponse<{ wings: SentWing[]; legend: UnitLegend[] }> & { apartment: Society & Guarded };

export const WINGS_LISTS_URL = post<{}, Wings>('wings/list');
export const WINGS_DD_URL = post<{}, ListResponse<Pick<Wing, 'id' | 'name'>>>('wings/dd');
export const WINGS_SAVE_URL = post<WingSetUp, ApiResponse & { wing: { id: number } }>('wings/save', { large: true });
export const WING_SETUP_AGAIN = post<{ id: number; password?: string }, ApiResponse & { redirect_to?: string }>(
  'wings/setup/again',
);
