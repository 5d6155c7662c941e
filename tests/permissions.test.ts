import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { BALANCE_SHEET_SAVE_URL } from '../protocol/accounting/books.ts';
import { ANNOUNCEMENT_SAVE_URL } from '../protocol/community/announcements.ts';
import { POLL_SAVE_URL } from '../protocol/community/polls.ts';
import { pathFor, type Download, type Endpoint } from '../protocol/endpoint.ts';
import { completeMap, permissionIds } from '../protocol/permissions.ts';
import * as access from '../protocol/society/access.ts';
import * as committee from '../protocol/society/committee.ts';
import * as members from '../protocol/society/members.ts';
import { AdminRoles, MemberPermissions, Units } from '../server/core/society/records.ts';
import { attempt } from '../server/testing.ts';
import { countOf, openJourney, sees, stored, tap, tapOn } from './browser.ts';

const { db, request, fetch, phoneOf, close, ...make } = await openJourney();
after(close);

const society = make.society({ name: 'Green Meadows' });
const [rented, free, closed] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 3 }));
db.update(Units, rented.id, { status: 3 });
db.update(Units, closed.id, { status: 4 });
const omar = make.member(society, 'user', { first_name: 'Omar', unit_id: rented.id, unit_status_id: 1 });
make.member(society, 'user', { first_name: 'Waiting', unit_id: free.id, unit_status_id: 1, status: 0 });
db.update(Units, free.id, { sq_feet: 650 });
const permission_id = db.insert(AdminRoles, { society_id: society.id, name: 'Secretary' });
const people = { admin: make.person({ first_name: 'Asha' }), user: make.person({ first_name: 'Ravi' }) };
const asha = make.admin(society, { person: people.admin, permission_id });
make.member(society, 'user', { person: people.user, unit_id: rented.id, unit_status_id: 3 });
const tenants = db.insert(MemberPermissions, { society_id: society.id, unit_status_id: 3 });

/** What the app offers for a permission, and a request of that kind which changes nothing. */
type Guard = [id: number, control: string, endpoint: Endpoint | Download, fields?: object];
/** The way to a screen, and a text that stands on it once it has loaded. */
type Screen = { role?: 'user'; way: (string | RegExp)[]; shows: string | RegExp; guards: Guard[] };

const adminTab = /^Admin$/;
const nobody = { id: 999 };
const newcomer = { unit_id: closed.id, unit_status_id: 1, first_name: 'Nisha', contact: '9811111111' };
const screens: Screen[] = [
  { way: [], shows: 'My Building', guards: [[143, 'Members', members.MEMBER_LIST_URL]] },
  {
    way: ['Members'],
    shows: 'Omar',
    guards: [
      [68, 'Add', members.MEMBER_SAVE_URL, newcomer],
      [217, 'Menu', members.DOWNLOAD_MEMBER_URL],
    ],
  },
  {
    way: ['Members', /^Waiting/],
    shows: 'Square Feet',
    guards: [[133, 'Activate', members.MEMBER_UPDATE_STATUS, { ...nobody, status: 1 }]],
  },
  {
    way: ['Members', /^Omar/, 'Menu'],
    shows: /^Bill History/,
    guards: [
      [81, 'Edit Owner', members.MEMBER_SAVE_URL, { id: omar.id }],
      [134, 'Swap - Owner/Rent', members.MEMBER_UPDATE_STATUS, { ...nobody, status: 5 }],
      [136, 'Member History', members.MEMBERHISTORY_LIST_URL],
      [73, 'Delete Owner Omar', members.MEMBER_DELETE_URL, nobody],
    ],
  },
  {
    way: ['Members', /^Omar/, 'Manage Member History'],
    shows: 'This unit has no former members.',
    guards: [[24, 'Add', members.MEMBERHISTORY_SAVE_URL]],
  },
  {
    way: ['My Building'],
    shows: 'Building Info',
    guards: [
      [165, 'Admin', committee.ADMIN_USER_LIST_URL],
      [164, 'Permission', access.PERMISSION_LIST_URL],
    ],
  },
  { way: ['My Building', 'Admin'], shows: 'Wing: All', guards: [[127, 'Add', committee.ADMIN_USER_SAVE_URL]] },
  {
    way: ['My Building', 'Admin', /^Asha/, 'Menu'],
    shows: /^(Edit|Delete)$/,
    guards: [
      [128, 'Edit', committee.ADMIN_USER_SAVE_URL, nobody],
      [129, 'Delete', committee.ADMIN_USER_DELETE_URL, { id: asha.id }],
    ],
  },
  {
    way: ['My Building', 'Permission', adminTab],
    shows: 'Secretary',
    guards: [[99, 'Add', access.PERMISSION_ROLE_SAVE_URL]],
  },
  {
    way: ['My Building', 'Permission', 'Owner'],
    shows: 'See the members',
    guards: [[100, 'Save', access.PERMISSION_SAVE_URL]],
  },
  { role: 'user', way: [], shows: /Building/, guards: [[1, 'Members', members.MEMBER_LIST_URL]] },
  {
    role: 'user',
    way: [/Building/],
    shows: 'Building Info',
    guards: [[20, 'Committee Member', committee.ADMIN_USER_LIST_URL]],
  },
];

async function isRefused(role: 'admin' | 'user', token: string, [, , endpoint, fields = {}]: Guard) {
  if (!('keys' in endpoint))
    return !!(await attempt(request(role, endpoint, fields, { token }))).message?.startsWith('You are not allowed');
  const address = `http://society.test${pathFor(endpoint, role)}?token=${token}&type=all&download=members`;
  return !(await fetch(new Request(address))).ok;
}

test('what the app hides the server refuses, and what it offers the server allows', async () => {
  const phones = {
    admin: await phoneOf(people.admin),
    user: await phoneOf(people.user),
  };
  for (const { role = 'admin' as const, way, shows, guards } of screens) {
    // Each permission is taken away once and left once.
    for (const half of [0, 1]) {
      const taken = guards.filter((_, at) => at % 2 === half).map(([id]) => id);
      const data = JSON.stringify({ ...completeMap(permissionIds[role], 1), ...completeMap(taken, 0) });
      if (role === 'admin') db.update(AdminRoles, permission_id, { data });
      else db.update(MemberPermissions, tenants, { data });

      const page = phones[role];
      await page.reload();
      for (const name of [/^Green Meadows/, ...way])
        await (name === adminTab ? tapOn(page.getByRole('tab', { name })) : tap(page, name));
      await sees(page, shows);
      const token = (await stored(page, 'token'))!;
      for (const guard of guards) {
        const [id, name] = guard;
        const control = page.getByRole('button', { name, exact: true }).or(page.getByRole('menuitem', { name }));
        const found = { id, hidden: !(await countOf(control)), refused: await isRefused(role, token, guard) };
        assert.deepEqual(found, { id, hidden: taken.includes(id), refused: taken.includes(id) });
      }
    }
  }
});

test('an admin of one wing is offered no change that concerns others too', async () => {
  const home = make.society({ name: 'Palm Court' });
  const [a, b] = ['A', 'B'].map(name => make.wing(home, { name, floors: 1, units: 1 }));
  const chair = { token: make.enter(make.admin(home)) };
  const role = db.insert(AdminRoles, {
    society_id: home.id,
    name: 'Wing admin',
    data: JSON.stringify(completeMap(permissionIds.admin, 1)),
  });
  await request('admin', BALANCE_SHEET_SAVE_URL, { name: 'Society' }, chair);
  for (const [name, wing_id] of [
    ['for A', [a.id]],
    ['for all', [a.id, b.id]],
  ] as const) {
    await request('admin', ANNOUNCEMENT_SAVE_URL, { name: `Water ${name}`, wing_id, types: [1], is_meeting: 0 }, chair);
    const poll = { transaction_date: '2099-01-01', member_type_id: 1, is_result_confidential: 1, is_multiple: 1 };
    const options = { option_1: 'Red', option_2: 'Blue' };
    await request('admin', POLL_SAVE_URL, { name: `Colour ${name}`, wing_id, ...poll, ...options }, chair);
  }

  const limited = make.admin(home, { person: make.person(), permission_id: role, permission_wing_id: a.id });
  const page = await phoneOf(limited);
  const offers = (name: string) => countOf(page.getByRole('button', { name, exact: true }));
  await tap(page, /^Palm Court/, 'Interaction', 'Announcements', /^Water for A/);
  assert.equal(await offers('Menu'), 1);
  await tap(page, 'Back', /^Water for all/);
  assert.equal(await offers('Menu'), 0);
  await tap(page, 'Back', 'Back', 'Voting', /^Colour for A/);
  assert.deepEqual([await offers('Close Voting'), await offers('Delete')], [1, 1]);
  await tap(page, 'Back', /^Colour for all/);
  assert.deepEqual([await offers('Close Voting'), await offers('Delete')], [0, 0]);
  await tap(page, 'Back', 'Back', 'Back', 'Accounting', /^Society/);
  await sees(page, 'View Financial Reports');
  assert.equal(await countOf(page.getByText('Opening Balances')), 0);
});
