import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { navigate as open, reset, start } from '../app/common/navigation/routing.ts';
import { permissionIds } from '../protocol/permissions.ts';
import { addMessage, Tickets } from '../server/community/ticket-records.ts';
import { handlers, type Handler } from '../server/core/requests/answer.ts';
import { unitLabel } from '../server/core/society/layout.ts';
import { Memberships, type Membership } from '../server/core/society/records.ts';
import { roleOf } from '../server/core/society/roles.ts';
import { linesOf, probe, tokensOf, type Body } from '../server/sweeps/probe.ts';
import { openWorld, type World } from '../server/sweeps/world.ts';
import { openJourney, settle } from './browser.ts';
import { navigate, sessionOf, untilStarted } from './open-screen.ts';

/** Whoever is told something must be able to open it, and find there what the message speaks of. */

let world!: World;
const { db, phone, close, ...server } = await openJourney(undefined, [], setup => (world = openWorld(setup)).server);
after(close);
const { own, grant, temporarily } = world;

// The resident lives abroad.
db.update(Memberships, own.resident.id, { country_code_1: '971' });

// A neighbour has written in the resident's threads.
for (const ticket of db.findAll(Tickets, { creator_id: own.resident.id })) {
  db.update(Tickets, ticket.id, { is_public: 1 });
  addMessage({ db, now: server.now(), member: own.landlord }, ticket, 'Here too');
}

const tokens = tokensOf(world);
const samples = handlers.flatMap(handler =>
  linesOf(handler).flatMap(({ sample }) => (sample && handler.method !== 'GET' ? { handler, body: sample(own) } : [])),
);

type Notice = { id: number; membership_id: number; subject: string; message: string; navigate: string; data: string };

/** Sends a request, and returns the notifications that it has led to. */
async function noticesAfter(handler: Handler, body: Body) {
  const last = db.value<number>`select max(id) from notifications`!;
  await probe(world, handler, body, handler.session === 'member' ? tokens[handler.role].member : tokens.admin.person);
  return db.all<Notice>`select * from notifications where id > ${last}`;
}

const isSame =
  ({ membership_id, subject }: Notice) =>
  (other: Notice) =>
    other.membership_id === membership_id && other.subject === subject;

/** Takes the wing's admin each permission that this notification doesn't need. */
async function limitTo(notice: Notice, handler: Handler, body: Body) {
  let granted = permissionIds.admin;
  const isToldWith = (ids: number[]) =>
    temporarily(async () => {
      grant('admin', ids);
      return (await noticesAfter(handler, body)).some(isSame(notice));
    });
  for (let size = 64; size >= 1; size /= 4)
    for (let at = 0; at < granted.length;) {
      const fewer = granted.toSpliced(at, size);
      if (await isToldWith(fewer)) granted = fewer;
      else at += size;
    }
  grant('admin', granted);
}

type Page = Awaited<ReturnType<typeof phone>>;

async function phoneOf(member: Membership): Promise<Page> {
  const page = await phone(await sessionOf({ db, ...server }, member));
  await untilStarted(page);
  return page;
}

/** They enter the society now, since what is stored later is taken back. */
const phones = new Map<number, Page>();
for (const member of db.findAll(Memberships, { status: 1 }))
  if (member.person_id) phones.set(member.id, await phoneOf(member));

/** Opens a notification as its receiver does, and returns all that the screen says. */
async function read({ navigate: route, data }: Notice, { role }: Membership, page: Page) {
  const dashboard = reset(start(), roleOf[role].route);
  await page.evaluate(navigate, open(dashboard, route, data ? JSON.parse(data) : undefined));
  await settle(page);
  await page.getByText('Loading...').last().waitFor({ state: 'hidden' });
  return page.evaluate(() => {
    const fields = [...document.querySelectorAll<HTMLInputElement>('input, textarea')].map(({ value }) => value);
    return [document.body.innerText, ...fields].join(' ').replace(/[,₹\s]+/g, ' ');
  });
}

/** The amounts, dates and names in a text, and what its sender has typed. */
const factsIn = (text: string, body: Body) => [
  ...text.matchAll(/\d+\.\d\d|\d\d [A-Z][a-z]{2} \d{4}|Own \w+/g).map(([fact]) => fact),
  ...Object.values(body).filter(value => typeof value === 'string' && value.length > 2 && text.includes(value)),
];

test('every notification opens a screen that shows what it speaks of', async () => {
  const tried = new Set<string>();
  const faults: string[] = [];
  for (const { handler, body } of samples)
    for (const notice of await temporarily(() => noticesAfter(handler, body))) {
      const member = db.get(Memberships, notice.membership_id);
      const key = [member.id, notice.navigate, notice.subject.replace(/\d/g, '')].join();
      if (tried.has(key) || !phones.has(member.id)) continue;
      tried.add(key);
      const isLimited = member.id === own.wingAdmin.id;
      const shown = await temporarily(async () => {
        if (isLimited) await limitTo(notice, handler, body);
        const made = await noticesAfter(handler, body);
        return read(made.find(isSame(notice))!, member, isLimited ? await phoneOf(member) : phones.get(member.id)!);
      });
      // These say that there is nothing more to see.
      if (/^(Cancelled|No longer for you): /.test(notice.subject)) continue;
      // One's own home need not be named on the screens that are about nothing else, nor a receipt as it was. Only the
      // invitation says until when to vote.
      const text = `${notice.subject}: ${notice.message}`
        .replaceAll(unitLabel(db, member.unit_id), '')
        .replace(/Please vote by .*?\./, '')
        .replace(/Receipt RC.* (?=: )/, '');
      const missing = factsIn(text, body).filter(fact => !shown.includes(String(fact)));
      const { contact } = own.resident;
      if (shown.replaceAll(`+971 ${contact}`, '').includes(contact)) missing.push('+971');
      if (missing.length)
        faults.push(`${member.role} reads "${text}", and ${notice.navigate} lacks ${missing}: ${shown.slice(0, 300)}`);
    }
  assert.deepEqual(faults, []);
});
