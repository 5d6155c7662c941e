import { lastDays, serverDate } from '../../protocol/dates.ts';
import {
  VISITOR_ADD_REQUIRED_INFO_URL,
  VISITOR_MEMBER_SEARCH,
  VISITOR_QUEUE_LIST_URL,
  VISITOR_SAVE_URL,
} from '../../protocol/gatekeeper/entries.ts';
import { browserToken } from '../../protocol/push.ts';
import { listMode, VISITOR_LIST_URL, VISITOR_ST_URL } from '../../protocol/security/visitors.ts';
import { Memberships } from '../../server/core/society/records.ts';
import { testServer } from '../../server/testing.ts';
import { openJourney, tap } from '../browser.ts';
import { paintedAt } from './painted.ts';
import { withServer, type Everyday } from './requests.ts';
import { median, report } from './shared.ts';
import { yearOfBills } from './year-of-bills.ts';

const today = serverDate(new Date());

const month = { ...lastDays(30, today), page_index: 0 };

const everyday: Everyday = {
  'a page of the history': turn => [VISITOR_LIST_URL, { ...month, page_index: turn }],
  "a host's visitors": () => [VISITOR_LIST_URL, month, 'user'],
  'who is inside': () => [VISITOR_LIST_URL, { ...month, current_mode: listMode.inside }, 'visitor'],
  'a visitor search': turn => [
    VISITOR_LIST_URL,
    { ...month, ...lastDays(60, today), search: `Guest ${turn}x` },
    'visitor',
  ],
  'the queue': () => [VISITOR_QUEUE_LIST_URL, {}, 'visitor'],
  "the day's counts": () => [VISITOR_ST_URL, {}],
  "the guard's unit grid": () => [VISITOR_ADD_REQUIRED_INFO_URL, { type: 'unit' }, 'visitor'],
  'a host search': turn => [VISITOR_MEMBER_SEARCH, { search: `Resident ${turn}` }, 'visitor'],
};

/** The large society with a guard, and a host whose phone is a browser. */
function withGuardAndHost(name: string) {
  const { file, home, token } = yearOfBills(name);
  const server = testServer({ file });
  const person = server.person();
  const host = { ...server.db.find(Memberships, { role: 'user' })!, person_id: person.id };
  server.db.update(Memberships, host.id, { person_id: person.id });
  const guard = server.member(home, 'visitor', { person: server.person() });
  const tokens = { admin: token, user: server.enter(host), visitor: server.enter(guard) };
  const app_token = `${browserToken}host`;
  const stored = { app_token, primary_token: server.signIn(person, app_token) };
  server.close();
  return { file, tokens, stored, unit_id: host.unit_id };
}

export async function benchVisitors() {
  await withServer(withGuardAndHost('visitors'), ({ time }) => time(everyday));
}

/** From the guard's request until the host's browser has painted the visitor's name. */
export async function benchDoorbell() {
  const { stored, unit_id, ...society } = withGuardAndHost('doorbell');
  const { phone, close } = await openJourney();
  await withServer(society, async ({ origin, send }) => {
    const host = await phone(stored, {}, origin);
    await tap(host, /^Green Meadows/);
    await paintedAt(host, 'My Bills');
    const times: number[] = [];
    for (let turn = 0; turn < 9; turn++) {
      await host.waitForTimeout(300);
      const name = `Caller ${turn}`;
      const start = Date.now();
      const [painted] = await Promise.all([
        paintedAt(host, `${name} is at the gate`),
        send(VISITOR_SAVE_URL, { page: 'new_visitor', unit_id, name }, 'visitor'),
      ]);
      times.push(painted - start);
      for (const button of ['Accept', 'YES', 'OK']) await tap(host, button);
    }
    report("A visitor's request is on the host's screen", median(times), 100);
  }).finally(close);
}
