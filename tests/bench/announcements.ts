import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { ANNOUNCEMENT_SAVE_URL } from '../../protocol/community/announcements.ts';
import { DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { Wings } from '../../server/core/society/records.ts';
import { testServer } from '../../server/testing.ts';
import { fill, folder, givePhones, report } from './shared.ts';

/** An announcement to 5,000 members, each with a phone. The push service takes 20 ms for a message. */
export async function benchAnnouncements() {
  let pushed = 0;
  const sendPush = () => wait(20).then(() => ++pushed > 0);
  const server = testServer({ file: join(folder, 'announcements.db'), sendPush });
  const { db, request } = server;
  const { home, token } = fill(server, 5);
  const residents = givePhones(server, home);

  const wing_id = db.findAll(Wings, { society_id: home.id }).map(({ id }) => id);
  const fields = { name: 'Water', desc: 'No supply today. '.repeat(20), wing_id, types: [1, 3] };
  let start = performance.now();
  await request('admin', ANNOUNCEMENT_SAVE_URL, fields, { token });
  report('An announcement to 5,000 members is saved', performance.now() - start, 1000);

  let slowest = 0;
  for (const until = performance.now() + 30_000; pushed < residents.length;) {
    start = performance.now();
    if (start > until) throw new Error(`Only ${pushed} pushes have left.`);
    await wait(0);
    await request('admin', DASHBOARD_URL, {}, { token });
    slowest = Math.max(slowest, performance.now() - start);
  }
  report('The slowest request while its pushes leave', slowest, 100);
  server.close();
}
