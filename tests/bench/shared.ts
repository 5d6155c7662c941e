import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { memberType } from '../../protocol/society/members.ts';
import type { testServer } from '../../server/testing.ts';

export const results: { what: string; measured: string; budget: string; ok: boolean }[] = [];
export const report = (what: string, measured: number, budget: number, unit = 'ms') =>
  results.push({
    what,
    measured: `${+measured.toFixed(2)} ${unit}`,
    budget: `${budget} ${unit}`,
    ok: measured <= budget,
  });

export const sorted = (times: number[]) => times.toSorted((a, b) => a - b);
export const median = (times: number[]) => sorted(times)[times.length >> 1];
export const folder = mkdtempSync(join(tmpdir(), 'orvella-bench-'));
process.on('exit', () => rmSync(folder, { recursive: true }));

/** A society of 5,000 homes with somebody in each. */
export function fill(
  { society, wing, unitsOf, admin, member, enter, db }: ReturnType<typeof testServer>,
  towers: number,
) {
  const home = society();
  const token = db.transaction(() => {
    for (let tower = 0; tower < towers; tower++) {
      const units = unitsOf(wing(home, { name: `T${tower}`, floors: 250 / towers, units: 20 }));
      for (const { id: unit_id } of units) {
        member(home, 'user', {
          unit_id,
          unit_status_id: memberType.owner,
          first_name: `Resident ${unit_id}`,
          contact: `98${unit_id}`,
        });
      }
    }
    return enter(admin(home));
  });
  return { home, token };
}
