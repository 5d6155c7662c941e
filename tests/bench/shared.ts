import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { memberType } from '../../protocol/society/members.ts';
import { Memberships, type Society } from '../../server/core/society/records.ts';
import type { testServer } from '../../server/testing.ts';

export type TestServer = ReturnType<typeof testServer>;

export const missed: string[] = [];

export function report(what: string, measured: number, budget: number, unit = 'ms') {
  const isMet = measured <= budget;
  if (!isMet) missed.push(what);
  const figure = `${+measured.toFixed(unit === 'ms' ? 1 : 2)} ${unit}`;
  console.log(`${isMet ? '  ok  ' : 'MISSED'}${figure.padStart(12)}${`(${budget})`.padStart(8)}  ${what}`);
}

export const sorted = (times: number[]) => times.toSorted((a, b) => a - b);
export const median = (times: number[]) => sorted(times)[times.length >> 1];
export const folder = mkdtempSync(join(tmpdir(), 'orvella-bench-'));
process.on('exit', () => rmSync(folder, { recursive: true }));

/** A society with somebody in each home: 5,000 homes, unless the towers have another shape. `token` is the secretary's. */
export function fill(
  { society, wing, unitsOf, admin, member, enter, db }: TestServer,
  towers: number,
  shape = { floors: 250 / towers, units: 20 },
) {
  const home = society();
  const secretary = db.transaction(() => {
    for (let tower = 0; tower < towers; tower++) {
      for (const { id: unit_id } of unitsOf(wing(home, { name: `T${tower}`, ...shape }))) {
        member(home, 'user', {
          unit_id,
          unit_status_id: memberType.owner,
          first_name: `Resident ${unit_id}`,
          contact: `98${unit_id}`,
        });
      }
    }
    return admin(home);
  });
  return { home, secretary, token: enter(secretary) };
}

/** Gives every resident a login and a phone that takes pushes. Returns their memberships. */
export const givePhones = ({ db, person, signIn }: TestServer, home: Society) =>
  db.transaction(() =>
    db.findAll(Memberships, { society_id: home.id, role: 'user' }).map(resident => {
      const { id: person_id } = person();
      db.update(Memberships, resident.id, { person_id });
      signIn({ id: person_id }, `phone-${person_id}`);
      return { ...resident, person_id };
    }),
  );
