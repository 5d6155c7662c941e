import { post, type Answer, type List, type Told } from './endpoint.ts';
import type { RouteName } from './routes.ts';
import type { Society } from './societies.ts';
import type { Unit, UnitLegend, Wing } from './units.ts';

/** What the set-up of a wing posts: the wing, its units as far as they are known, and which step it saves. */
export type WingSetUp = Omit<Partial<Wing>, 'floor_info'> & {
  /** A unit without a status stays as the server has it. */
  floor_info?: Partial<Unit>[][];
  /** The name, the format and the dimensions alone. */
  step1?: boolean;
  /** 1: the units alone. With neither step everything is saved at once. */
  step2?: 0 | 1;
};

type Wings = Told<{ wings: Wing[]; legend: UnitLegend[] }> & { apartment: Society };

export const WINGS_LISTS_URL = post<{}, Wings>('wings/list');
export const WINGS_DD_URL = post<{}, List<Pick<Wing, 'id' | 'name'>>>('wings/dd');
export const WINGS_SAVE_URL = post<WingSetUp, Answer & { wing: { id: number } }>('wings/save');
export const WING_SETUP_AGAIN = post<{ id: number; password: string }, Answer & { redirect_to?: RouteName }>(
  'wings/setup/again',
);
