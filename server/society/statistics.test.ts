import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ADMIN_OVERVIEW_URL } from '../../protocol/shell/dashboards.ts';
import { testServer } from '../testing.ts';

test("the population is the tenant's household where there is one, else the owner's", async () => {
  const { society, wing, unitsOf, member, admin, enter, request } = testServer();
  const home = society();
  const [owned, rented, asked] = unitsOf(wing(home, { name: 'A', floors: 1, units: 3 }));
  const households = [
    [owned, 1, 1, 2, 1],
    [rented, 3, 1, 3, 2],
    [rented, 1, 1, 5, 4],
    [asked, 1, 0, 7, 7],
  ] as const;
  for (const [{ id: unit_id }, unit_status_id, status, member_count, child_member_count] of households)
    member(home, 'user', { unit_id, unit_status_id, status, member_count, child_member_count });
  const { data } = await request('admin', ADMIN_OVERVIEW_URL, {}, { token: enter(admin(home)) });
  assert.deepEqual(data, { registered_count: 3, total_population: 8, adult_total: 5, child_total: 3, vehicle: [] });
});
