import type { Work } from '../core/requests/answer.ts';
import type { Server } from '../core/requests/server.ts';
import type { Membership, Society, UnitRow, WingRow } from '../core/society/records.ts';
import type { Builder } from './build.ts';

/** The test records that a feature declares in its `x.fixture.ts`. The sweeps in `server/sweeps/` run on them. */

type Tools = Work &
  Pick<Server, 'transaction'> & {
    make: Builder;
    /** A word that tells the caller's records from the other party's. Put it into names and titles. */
    tag: string;
    /** What another fixture has made for this society, wing or home. It is run first if need be. */
    get: <Made>(fixture: Fixture<Made>) => Made;
  };

export type SocietyScope = Tools & { society: Society; admin: Membership; guard: Membership };
export type WingScope = SocietyScope & { wing: WingRow; /** Limited to this wing. */ wingAdmin: Membership };
export type HomeScope = WingScope & {
  /** `resident` owns it and lives there. */
  unit: UnitRow;
  resident: Membership;
  rentedUnit: UnitRow;
  landlord: Membership;
  tenant: Membership;
  /** A second unit of `resident`. */
  extraUnit: UnitRow;
  /** Has no member; `applicant` has asked for it. */
  emptyUnit: UnitRow;
  applicant: Membership;
  worker: Membership;
  vendor: Membership;
};
export type Scopes = { society: SocietyScope; wing: WingScope; home: HomeScope };

export type Fixture<Made = unknown> = { scope: keyof Scopes; make: (scope: never) => Made };
export const fixtures: Fixture[] = [];

/**
 * Declares records that are made once for each society, wing or home of a sweep. The scope says whom they belong to:
 * a gate to the society, a visitor to a home. Others get the returned value with `get`.
 */
export function fixture<Scope extends keyof Scopes, Made>(
  scope: Scope,
  make: (scope: Scopes[Scope]) => Made,
): Fixture<Made> {
  const declared = { scope, make };
  fixtures.push(declared);
  return declared;
}
