import { join } from 'node:path';
import { VEHICLE_LIST_URL } from '../../protocol/security/vehicles.ts';
import { testServer } from '../../server/testing.ts';
import { timeEveryday } from './requests.ts';
import { fill, folder } from './shared.ts';

/** Two vehicles for each of 5,000 units, and a year of 100,000 visits with one each. */
export async function benchVehicles() {
  const file = join(folder, 'vehicles.db');
  const server = testServer({ file });
  const { db } = server;
  const { home, token } = fill(server, 5);
  db.transaction(() => {
    for (const vt_id of [1, 3])
      db.run`
        insert into vehicles (society_id, unit_id, vt_id, number, plate)
        select society_id, id, ${vt_id}, format('MH%dAB%04d', ${vt_id}, id), format('MH%dAB%04d', ${vt_id}, id) from units`;
    db.run`
      with recursive counted(n) as (select 1 union all select n + 1 from counted where n < 100000)
      insert into visitors (society_id, unit_id, name, created_at)
      select ${home.id}, 1 + n % 5000, 'Visitor ' || n, datetime(${server.now()}, ((n - 100000) * 5) || ' minutes') from counted`;
    db.run`insert into visitor_vehicles (visitor_id, vt_id, number, plate) select id, 1, 'KA1C' || id, 'KA1C' || id from visitors`;
  });
  server.close();
  await timeEveryday(file, token, {
    "a wing's vehicles": turn => [VEHICLE_LIST_URL, { wing_id: 1 + (turn % 5) }],
    'a vehicle search': turn => [VEHICLE_LIST_URL, { search: `${1000 + turn * 37}` }],
  });
}
