import { post, type ApiResponse, type ListResponse, type DataResponse } from '../endpoint.ts';
import type { RouteName } from '../routes.ts';
import type { Society } from './societies.ts';
import type { SentWing, UnitLegend, Wing } from '../units.ts';

/** What the set-up of a wing posts: the wing, its units as far as they are known, and which step it saves. */
export type WingSetUp = Partial<Wing> & {
  /** The name, the format and the dimensions alone. */
  step1?: boolean;
  /** 1: the units alone. With neither step everything is saved at once. */
  step2?: 0 | 1;
  /** The ids of the units that were confirmed. The others stay as they are, whoever changed them in the meantime. */
  changed?: number[];
};

type Wings = DataResponse<{ wings: SentWing[]; legend: UnitLegend[] }> & { apartment: Society };

export const WINGS_LISTS_URL = post<{}, Wings>('wings/list');
export const WINGS_DD_URL = post<{}, ListResponse<Pick<Wing, 'id' | 'name'>>>('wings/dd');
export const WINGS_SAVE_URL = post<WingSetUp, ApiResponse & { wing: { id: number } }>('wings/save');
export const WING_SETUP_AGAIN = post<{ id: number; password?: string }, ApiResponse & { redirect_to?: RouteName }>(
  'wings/setup/again',
);
