import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SESSION_CHECK_URL } from '../../protocol/account/login.ts';
import { SOCIETY_LISTS_URL, SOCIETY_MAKE_ACTIVE_URL, type Membership } from '../../protocol/account/memberships.ts';
import { appVersion } from '../../protocol/app-version.ts';
import { noticeKinds, SOCIETY_NOTIFICATION_LIST_URL } from '../../protocol/community/notifications.ts';
import { permissionIds, residentMay } from '../../protocol/permissions.ts';
import { DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { notify, unreadCount } from '../core/messages/notify.ts';
import { MemberPermissions, Memberships, Societies } from '../core/society/records.ts';
import { testZone } from '../testing-zone.ts';
import { attempt, testServer } from '../testing.ts';
import { SponsorPictures } from './memberships.ts';

/** Somebody on the committee of one society and with a home in another, signed in. */
function setUp() {
  const server = testServer();
  const meadows = server.society({ name: 'Green Meadows', image: 'gate.jpg' });
  const palms = server.society({ name: 'Palm Row Houses', type: 2 });
  server.wing(meadows, { name: 'A', floors: 1, units: 1 });
  const [unit] = server.unitsOf(server.wing(palms, { name: 'Rose Lane', floors: 1, units: 2 }));
  const asha = server.person();
  const committee = server.admin(meadows, { person: asha });
  const tenant = server.member(palms, 'user', { person: asha, unit_id: unit.id, unit_status_id: 3 });
  const token = server.signIn(asha);
  const list = () => server.request('user', SOCIETY_LISTS_URL, { version: '4.7' }, { token });
  const enter = (fields: object) => server.request('user', SOCIETY_MAKE_ACTIVE_URL, fields, { token });
  const tell = (members: number[], subject: string) =>
    notify({ ...server, now: server.now(), push: () => {} }, members, {
      kind: 4,
      subject,
      message: '',
      route: 'RuleList',
    });
  return { ...server, meadows, palms, asha, committee, tenant, token, list, enter, tell };
}

test('the home shows each membership with its role, its unit and what is unread', async () => {
  const { db, list, tell, tenant, committee, member, palms, society, asha } = setUp();
  // One of its wings is being set up again.
  db.update(Societies, palms.id, { was_set_up: 1 });
  db.run`update wings set is_setup = 0 where society_id = ${palms.id}`;
  tell([tenant.id, tenant.id, committee.id], 'Water is back');
  member(society({ name: 'Acacia' }), 'user', { person: asha, status: 0 });
  member(palms, 'user', {});

  const { data, unread_count } = await list();
  const shown = (data as Membership[]).map(one => [
    one.name,
    one.role_id,
    `${one.show_number} ${one.unit_status_name}`,
    one.notification_count,
    one.is_setup,
    one.status,
  ]);
  assert.deepEqual(shown, [
    ['Green Meadows', 1, ' ', 1, 1, 1],
    ['Palm Row Houses', 4, 'Rose Lane 101 Tenant', 2, 1, 1],
    ['Acacia', 4, ' ', 0, 0, 0],
  ]);
  assert.equal(unread_count, 3);
});

test('who is entered on many units sees them all, behind those that they have opened and before a stranger’s', async () => {
  const { list, member, society, wing, unitsOf, asha } = setUp();
  for (const [name, floors] of [
    ['AAA', 50],
    ['Mango Heights', 4],
  ] as const) {
    const place = society({ name });
    for (const { id: unit_id } of unitsOf(wing(place, { name: 'A', floors, units: 10 })))
      member(place, 'user', { person: asha, unit_id, unit_status_id: 1, last_login: '' });
  }
  const names = ((await list()).data as Membership[]).map(({ name }) => name);
  assert.deepEqual(names.map((name, at) => name !== names[at - 1] && `${name} from ${at}`).filter(Boolean), [
    'Green Meadows from 0',
    'Palm Row Houses from 1',
    'Mango Heights from 2',
    'AAA from 42',
  ]);
  assert.equal(names.length, 302);
});

test('a home that was never opened stays before those that strangers enter later, whatever they are called', async () => {
  const { list, member, society, asha } = setUp();
  const unopened = { person: asha, last_login: '' };
  const own = member(society({ name: 'Zinnia' }), 'user', unopened);
  for (let count = 0; count < 300; count++) member(society({ name: 'AAA' }), 'user', unopened);
  assert.equal(((await list()).data as Membership[])[2].id, own.id);
});

test('a stranger’s rings silence no home in a society that its owner has opened', async () => {
  const { db, now, enter, member, society, palms, asha, tenant } = setUp();
  const [other, falseHome] = [palms, society()].map(place => member(place, 'user', { person: asha, last_login: '' }));
  db.update(Memberships, tenant.id, { last_login: '' });
  await enter({ id: tenant.id });
  let rings = 0;
  const ring = ({ id }: { id: number }) =>
    notify({ db, now: now(), push: () => void rings++ }, [id], {
      kind: noticeKinds.visitorRequest,
      subject: 'Visitor',
      message: '',
      route: 'Bills',
    });
  for (let at = 0; at < 70; at++) ring(falseHome);
  ring(other);
  assert.equal(rings, 61);
});

test('where two societies look the same, each card names who leads it, with no more of the number than the member may see', async () => {
  const { db, list, member, admin, person, society, palms, asha, tenant } = setUp();
  const chair = person({ first_name: 'Dev', contact: '9800001111' });
  admin(palms, { person: chair });
  const twin = society({ name: 'Palm row\u200b houses\ufe0f.' });
  const stranger = person({ first_name: 'Dev 9800001111', contact: '9800002222' });
  // The chair has never opened this seat, which the stranger had before.
  db.update(Memberships, admin(twin, { person: stranger }).id, { person_id: chair.id });
  admin(twin, { person: stranger });
  const shown = async () => ((await list()).data as Membership[]).map(({ led_by }) => led_by);
  assert.deepEqual(await shown(), [undefined, undefined]);

  member(twin, 'user', { person: asha });
  assert.deepEqual(await shown(), [undefined, 'Dev Rao, 9800001111', 'Dev Rao, 9800002222']);
  const data = JSON.stringify({ [`md${residentMay.seeCommittee}`]: 0 });
  db.insert(MemberPermissions, { society_id: palms.id, unit_status_id: 3, data });
  assert.equal((await shown())[1], 'Dev Rao, number ending in 1111');
  db.update(Memberships, tenant.id, { status: 0 });
  assert.deepEqual(await shown(), [undefined, 'Dev Rao, 9800002222', undefined]);
});

test('in place of the list the server sends whoever has to see something else first', async () => {
  const cases = [
    [{}, 0, 'RegisterOTP', { country_code_1: '91', contact: '9812345678' }],
    [{ minVersion: '4.6' }, 1, 'DownloadNewVersion', {}],
    [{ maintenance: 'Back at 6' }, 1, 'Migration', { text: 'Back at 6' }],
  ] as const;
  for (const [settings, is_verified, route, data] of cases) {
    const { request, person, signIn } = testServer(settings);
    const token = signIn(person({ contact: '9812345678', is_verified }));
    const response = await request('user', SOCIETY_LISTS_URL, { version: '4.5' }, { token });
    assert.deepEqual([response.route, response.data], [route, data]);
  }
});

test('only an app that is older than the operator’s minimum is asked to update, and never this server’s own', async () => {
  const cases = [
    ['3.7', '3.7.0', undefined],
    ['3.7.0', '3.7', undefined],
    ['3.10', '3.9', undefined],
    ['3.9', '3.10', 'DownloadNewVersion'],
    ['3.9.9', '4', 'DownloadNewVersion'],
    [appVersion, `${appVersion}.0`, undefined],
    [appVersion, '99', undefined],
    ['3.9', '99', 'DownloadNewVersion'],
  ] as const;
  for (const [version, minVersion, route] of cases) {
    const { request, person, signIn } = testServer({ minVersion });
    const response = await request('user', SOCIETY_LISTS_URL, { version }, { token: signIn(person()) });
    assert.equal(response.route, route, `${version} where ${minVersion} is asked for`);
  }
});

test('a session that the server does not know is disowned on the home', async () => {
  const { error, found, token_not_found } = await attempt(
    testServer().request('user', SOCIETY_LISTS_URL, {}, { token: 'unknown' }),
  );
  assert.deepEqual([error, found, token_not_found], [true, 'no', undefined]);
});

test('entering a membership opens a session of its own, with all that the role app needs', async () => {
  const { request, db, meadows, committee, tenant, list, enter } = setUp();
  const [box] = (await list()).data as Membership[];
  const office = await enter(box);
  assert.deepEqual(
    [office.route, office.data.role_id, office.data.name, office.data.type, office.pwid, office.apartment.is_setup],
    ['AdminDashboard', 1, 'Green Meadows', 1, '0', 1],
  );
  assert.equal(office.data.time_zone, testZone);
  assert.equal(Object.keys(JSON.parse(office.roles)).length, new Set(permissionIds.admin).size);

  db.update(Societies, meadows.id, { is_sponser: 1 });
  assert.deepEqual([office.ads, (await enter(box)).apartment.is_sponser], [undefined, 0]);
  db.insert(SponsorPictures, { society_id: meadows.id, image: 'corner.jpg', timer: 2000 });
  const sponsored = await enter(box);
  assert.deepEqual([sponsored.apartment.is_sponser, sponsored.ads], [1, { image: 'corner.jpg', timer: 2000 }]);

  // A push message and a notification name their membership beside an id of their own.
  const home = await enter({ type: 'notification', id: String(committee.id), user_id: String(tenant.id) });
  assert.equal(home.route, 'UserDashboard');
  for (const [role, { data }] of [
    ['admin', office],
    ['user', home],
  ] as const)
    await request(role, DASHBOARD_URL, {}, { token: data.token });
});

test('only an active membership of one’s own can be entered', async () => {
  const { enter, admin, member, meadows, asha, request, db } = setUp();
  const cases = [
    [admin(meadows).id, /no longer a member/],
    [undefined, /no longer a member/],
    [member(meadows, 'user', { person: asha, status: 0 }).id, /Green Meadows has to activate/],
    [member(meadows, 'user', { person: asha, status: 3 }).id, /Green Meadows has declined/],
  ] as const;
  const before = db.one`select count(*) as count from sessions`;
  for (const [id, message] of cases) await assert.rejects(enter({ id }), message);
  assert.deepEqual(db.one`select count(*) as count from sessions`, before);
  assert.equal(
    (await attempt(request('user', SOCIETY_MAKE_ACTIVE_URL, { id: 1 }, { token: 'unknown' }))).token_not_found,
    1,
  );
});

test('the session check tells a member’s rights of today, until the membership ends', async () => {
  const { request, db, tenant, enter } = setUp();
  const { token } = (await enter({ id: tenant.id })).data;
  const check = () => request('admin', SESSION_CHECK_URL, { version: '2.3', device: 'android' }, { token });
  db.insert(MemberPermissions, { society_id: tenant.society_id, unit_status_id: 3, data: '{"md1":1}' });
  const { roles, route } = await check();
  assert.deepEqual([JSON.parse(roles).md1, JSON.parse(roles).md10, route], [1, 0, 'UserDashboard']);
  db.update(Memberships, tenant.id, { status: 0 });
  assert.equal((await attempt(check())).token_not_found, 1);
});

test('the notifications of all societies come newest first, page by page, and stay unread', async () => {
  const { request, token, tell, list, enter, committee, tenant, admin, meadows } = setUp();
  for (let count = 1; count <= 24; count++) tell([count % 2 ? committee.id : tenant.id], `News ${count}`);
  tell([admin(meadows).id], 'For somebody else');
  const page = (number: number) => request('user', SOCIETY_NOTIFICATION_LIST_URL, { page: number }, { token });
  const [first, second, third] = [await page(0), await page(1), await page(2)];
  assert.deepEqual([first.total, first.data.length, second.data.length, third.data.length], [24, 20, 4, 0]);
  const { subject, user_id, apartment_name, is_read, navigate } = first.data[0];
  assert.deepEqual(
    [subject, user_id, apartment_name, is_read, navigate],
    ['News 24', tenant.id, 'Palm Row Houses', 0, 'RuleList'],
  );
  assert.equal(second.data.at(-1)!.subject, 'News 1');
  assert.equal((await list()).unread_count, 24);
  const resident = { token: (await enter({ id: tenant.id })).data.token };
  const badges = (await request('user', DASHBOARD_URL, {}, resident)).data.notification;
  assert.deepEqual(badges, [{ id: 4, count: 12 }]);
});

test('a tapped notification or push is read, and leads past the introduction into its own role app', async () => {
  const { request, token, list, enter, tenant, palms, member, person, db, now } = setUp();
  db.update(Memberships, tenant.id, { has_seen_intro: 0 });
  const neighbour = member(palms, 'user', { person: person() });
  const pushed: object[] = [];
  for (const message of ['Received.', 'Refunded.', 'Rejected.'])
    notify({ db, now: now(), push: (_, data) => pushed.push(data) }, [tenant.id, neighbour.id], {
      kind: 3,
      subject: 'Payment',
      message,
      route: 'Bills',
    });
  const [row] = (await request('user', SOCIETY_NOTIFICATION_LIST_URL, { page: 0 }, { token })).data;
  for (const [tapped, unread] of [
    [{ ...row, id: row.user_id }, 2],
    [pushed[0], 1],
  ] as const)
    assert.deepEqual([(await enter(tapped)).route, (await list()).unread_count], ['UserDashboard', unread]);
  assert.equal(unreadCount(db, neighbour.id), 3);
  assert.equal((await enter({ id: tenant.id })).route, 'IntroUser');
});
