import { join } from 'node:path';
import { lastDays } from '../../protocol/dates.ts';
import { pathFor, type Endpoint, type Role } from '../../protocol/endpoint.ts';
import {
  VISITOR_ADD_REQUIRED_INFO_URL,
  VISITOR_MEMBER_SEARCH,
  VISITOR_QUEUE_LIST_URL,
  VISITOR_SAVE_URL,
} from '../../protocol/gatekeeper/entries.ts';
import { browserToken, PUSH_STREAM } from '../../protocol/push.ts';
import { listMode, VISITOR_LIST_URL, VISITOR_ST_URL, visitorStatus } from '../../protocol/security/visitors.ts';
import { Memberships } from '../../server/core/records.ts';
import { startServer, testServer } from '../../server/testing.ts';
import { fill, folder, report, sorted } from './shared.ts';

const month = { ...lastDays(30), page_index: 0 };

const everyday: Record<string, (turn: number) => [Role, Endpoint, object]> = {
  'a page of the history': turn => ['admin', VISITOR_LIST_URL, { ...month, page_index: turn }],
  "a host's visitors": () => ['user', VISITOR_LIST_URL, month],
  'who is inside': () => ['visitor', VISITOR_LIST_URL, { ...month, current_mode: listMode.inside }],
  'a visitor search': turn => ['visitor', VISITOR_LIST_URL, { ...month, ...lastDays(60), search: `Guest ${turn}x` }],
  'the queue': () => ['visitor', VISITOR_QUEUE_LIST_URL, {}],
  "the day's counts": () => ['admin', VISITOR_ST_URL, {}],
  "the guard's unit grid": () => ['visitor', VISITOR_ADD_REQUIRED_INFO_URL, { type: 'unit' }],
  'a host search': turn => ['visitor', VISITOR_MEMBER_SEARCH, { search: `Resident ${turn}` }],
};

/** A society of 5,000 homes with 100,000 visits over the last year. */
function seed(file: string) {
  const server = testServer({ file });
  const { db } = server;
  const { home, token } = fill(server, 5);
  const person = server.person();
  const host = { ...db.find(Memberships, { role: 'user' })!, person_id: person.id };
  db.update(Memberships, host.id, { person_id: person.id });
  db.run`
    with recursive visits(n) as (select 100000 union all select n - 1 from visits where n > 1)
    insert into visitors (society_id, unit_id, host_id, name, contact, status, created_at, out_time)
    select ${home.id}, unit_id, id, 'Guest ' || n, 9300000000 + n, ${visitorStatus.approved},
      datetime(${server.now()}, (-n * 315) || ' seconds'), iif(n < 10, '', ${server.now()})
    from visits cross join memberships on id = ${host.id} + n % 5000`;
  const guard = server.enter(server.member(home, 'visitor', { person: server.person() }));
  const tokens: Partial<Record<Role, string>> = { admin: token, user: server.enter(host), visitor: guard };
  const phone = server.signIn(person, `${browserToken}host`);
  server.close();
  return { tokens, phone, unit_id: host.unit_id };
}

export async function benchVisitors() {
  const file = join(folder, 'visitors.db');
  const { tokens, phone, unit_id } = seed(file);
  const { origin, kill } = await startServer(file);
  async function send(role: Role, endpoint: Endpoint, fields: object) {
    const body = JSON.stringify({ ...fields, token: tokens[role] });
    const response = await (await fetch(origin + pathFor(endpoint, role), { method: 'POST', body })).text();
    if (response.includes('"error":true')) throw new Error(response);
  }
  async function time(what: string, budget: number, work: (turn: number) => Promise<unknown>) {
    const times: number[] = [];
    for (let turn = 0; turn < 100; turn++) {
      const start = performance.now();
      await work(turn);
      times.push(performance.now() - start);
    }
    report(`95 of 100 ${what}, with 100,000 visits`, sorted(times)[94], budget);
  }

  try {
    for (const [what, requestFor] of Object.entries(everyday))
      await time(`requests for ${what}`, 20, turn => send(...requestFor(turn)));

    const stream = await fetch(origin + PUSH_STREAM, { method: 'POST', body: JSON.stringify({ token: phone }) });
    const pushes = stream.body!.pipeThrough(new TextDecoderStream()).getReader();
    await time("entries from the guard's save to the host's push", 100, async turn => {
      const name = `Caller ${turn}`;
      await send('visitor', VISITOR_SAVE_URL, { page: 'new_visitor', unit_id, name });
      for (let heard = ''; !heard.includes(name);) {
        const { done, value } = await pushes.read();
        if (done) throw new Error(`The host has not heard of ${name}.`);
        heard += value;
      }
    });
    await pushes.cancel();
  } finally {
    await kill();
  }
}
