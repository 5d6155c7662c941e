import assert from 'node:assert/strict';
import { test } from 'node:test';
import { VISITOR_SAVE_URL } from '../../protocol/gatekeeper/entries.ts';
import {
  GATE_PASS_VALIDATE_URL,
  GATEPASS_CANCEL_URL,
  GATEPASS_DETAILS_URL,
  GATEPASS_LIST_URL,
  GATEPASS_SAVE_URL,
  GATEPASS_STAFF_SAVE_URL,
} from '../../protocol/security/gate-passes.ts';
import { VISITOR_IDENTITY_USER_URL } from '../../protocol/security/identity.ts';
import { VISITOR_STATUS_UPDATE_URL, visitorStatus } from '../../protocol/security/visitors.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { AdminRoles, Memberships, People, Units } from '../core/society/records.ts';
import { Visitors } from '../gatekeeper/visitor-records.ts';
import { attempt, testServer } from '../testing.ts';
import { GatePasses } from './pass-records.ts';
import { Attendance, StaffLinks } from './staff-records.ts';

type Caller = { role: 'admin' | 'user' | 'visitor'; token: string };

/** It is 10 March. A 101 is rented, and A 102 is empty. */
function setUp() {
  const time = { now: '2027-03-10T12:00' };
  const server = testServer({ clock: () => new Date(`${time.now}+05:30`) });
  const { db, request } = server;
  const society = server.society();
  const [unit, otherUnit] = server.unitsOf(server.wing(society, { name: 'A', floors: 1, units: 2 }));
  db.update(Units, unit.id, { status: 3 });
  const join = (role: Caller['role'], given = {}, into = society) => {
    const member =
      role === 'admin' ? server.admin(into, given) : server.member(into, role, { person: server.person(), ...given });
    return { ...member, role, token: server.enter(member) };
  };
  const landlord = join('user', { unit_id: unit.id, unit_status_id: 1 });
  const tenant = join('user', { unit_id: unit.id, unit_status_id: 3 });
  const [guard, admin] = [join('visitor'), join('admin')];

  const guest = { name: 'Ravi', contact: '9700000002', type_id: 131, start_date: '2027-03-10', end_date: '2027-03-12' };
  const save = (who: Caller, given = {}) => request(who.role, GATEPASS_SAVE_URL, { ...guest, ...given }, who);
  const list = async (who: Caller, filter = {}) => (await request(who.role, GATEPASS_LIST_URL, filter, who)).data;
  const issue = async (who: Caller, given = {}) => {
    await save(who, given);
    return (await list(who))[0];
  };
  const cancel = (who: Caller, id: number) => request(who.role, GATEPASS_CANCEL_URL, { id }, who);
  const validate = (code: string, by = guard) => request('visitor', GATE_PASS_VALIDATE_URL, { code }, by);
  const admit = (gate_pass_id: number, given = {}) =>
    request(
      'visitor',
      VISITOR_SAVE_URL,
      { page: 'unit_gate_pass_validate', gate_pass_id, name: 'Ravi', ...given },
      guard,
    );
  const people = { landlord, tenant, guard, admin };
  return {
    ...server,
    ...people,
    home: society,
    time,
    unit,
    otherUnit,
    join,
    save,
    list,
    issue,
    cancel,
    validate,
    admit,
  };
}

test('a pass admits from its first to its last day, unless it was ended', async () => {
  const { time, tenant, guard, issue, list, cancel, validate, admit } = setUp();
  const days = { start_date: '2027-03-11', end_date: '2027-03-12' };
  const [kept, ended] = [await issue(tenant, days), await issue(tenant, days)];
  await cancel(tenant, ended.id);

  for (const [now, pass, status, refusal] of [
    ['2027-03-10T23:59', kept, 1, 'The gate pass of Ravi is valid only from 11 Mar 2027.'],
    ['2027-03-11T00:00', kept, 1, undefined],
    ['2027-03-11T00:00', ended, 2, 'The gate pass of Ravi has expired.'],
    ['2027-03-12T23:59', kept, 1, undefined],
    ['2027-03-13T00:00', kept, 2, 'The gate pass of Ravi has expired.'],
  ] as const) {
    time.now = now;
    const shown = async (who: Caller) => (await list(who)).find(({ id }) => id === pass.id)?.status;
    assert.deepEqual([await shown(tenant), await shown(guard)], [status, refusal ? undefined : 1], now);
    for (const { error, message } of [await attempt(validate(pass.code)), await attempt(admit(pass.id))])
      assert.equal(error ? message : undefined, refusal, now);
  }
});

test('the form is validated, and a reissue is a new pass that keeps only its own picture', async () => {
  const { db, tenant, landlord, save, issue, cancel } = setUp();
  for (const given of [
    { name: '' },
    { contact: '97000' },
    { type_id: '' },
    { start_date: '' },
    { start_date: '2027-03-13' },
    { start_date: '2027-03-01', end_date: '2027-03-09' },
  ])
    assert.equal((await attempt(save(tenant, given))).error, true, JSON.stringify(given));
  assert.deepEqual(db.findAll(GatePasses, {}), []);

  const old = await issue(tenant, { image: new File([Uint8Array.of(0xff, 0xd8, 0xff)], 'ravi.jpg') });
  assert.match(`${old.code} ${old.image}`, /^\d{10} \w+\.jpg$/);
  await cancel(tenant, old.id);
  const again = await issue(tenant, { ...old, status: 2, reissue_image: old.image });
  assert.notEqual(again.code, old.code);
  assert.deepEqual([again.status, again.image], [1, old.image]);
  assert.equal((await issue(landlord, { reissue_image: old.image })).image, '');
});

test("a landlord has only their own passes, the tenant all of the unit's, and they end with the issuer's stay", async () => {
  const { db, tenant, landlord, guard, admin, issue, list, cancel, validate } = setUp();
  const guest = await issue(tenant, { name: 'Guest' });
  await issue(landlord, { name: 'Broker' });
  await issue(admin, { name: 'Painter' });
  const names = async (who: Caller) => (await list(who)).map(({ name }) => name).join();
  assert.deepEqual(await Promise.all([landlord, tenant, admin].map(names)), [
    'Broker',
    'Broker,Guest',
    'Painter,Broker,Guest',
  ]);
  for (const [search, found] of [
    ['guest', 1],
    ['+91 97000 00002', 3],
    ['97000-00003', 0],
  ] as const)
    assert.equal((await list(guard, { search })).length, found, search);
  assert.equal((await attempt(cancel(landlord, guest.id))).error, true);
  db.delete(Memberships, tenant.id);
  assert.equal((await attempt(validate(guest.code))).error, true);
});

test("the committee's reissue stays the household's, and a tenant's reissue of the landlord's pass is their own", async () => {
  const { db, member, home, unit, landlord, tenant, admin, issue, save } = setUp();
  const { id: membership_id } = member(home, 'worker', { contact: '9300000003' });
  const link = { society_id: home.id, membership_id, unit_id: unit.id, resident_id: landlord.id, first_name: 'Lata' };
  const link_id = db.insert(StaffLinks, { ...link, kind: 'helper' });
  const pass = await issue(landlord, { name: 'Lata' });
  db.update(GatePasses, pass.id, { link_id });
  for (const who of [admin, tenant]) await save(who, pass);
  assert.deepEqual(
    db.findAll(GatePasses, {}).map(one => [one.unit_id, one.resident_id, one.link_id]),
    [
      [unit.id, landlord.id, link_id],
      [unit.id, landlord.id, link_id],
      [unit.id, tenant.id, null],
    ],
  );
});

test("an entry takes its unit from the pass, asks only a landlord's tenant, and shows in the pass's history", async () => {
  const { db, request, home, join, tenant, landlord, admin, otherUnit, issue, validate, admit } = setUp();
  const [ofUnit, ofLandlord, ofSociety] = [await issue(tenant), await issue(landlord), await issue(admin)];
  for (const [pass, page, unit_id, isAsked] of [
    [ofUnit, 'unit_gate_pass_validate', tenant.unit_id, 0],
    [ofLandlord, 'unit_gate_pass_validate', tenant.unit_id, 1],
    [ofSociety, 'society_gate_pass_validate', null, 0],
  ] as const) {
    assert.equal((await validate(pass.code)).gate_type, page);
    const visit = db.get(Visitors, (await admit(pass.id, { page, unit_id: otherUnit.id })).visitor_id);
    assert.deepEqual([visit.unit_id, visit.status, visit.is_verify_unit], [unit_id, isAsked ? 1 : 2, isAsked]);
  }
  const permission_id = db.insert(AdminRoles, { society_id: home.id, data: JSON.stringify({ md175: 1, md174: 0 }) });
  const visits = async (who: Caller) => (await request(who.role, GATEPASS_DETAILS_URL, ofUnit, who)).visitors!.length;
  assert.deepEqual(await Promise.all([tenant, admin, join('admin', { permission_id })].map(visits)), [1, 1, 0]);
  assert.deepEqual((await request('admin', GATEPASS_DETAILS_URL, ofLandlord, admin)).visitors, []);

  db.insert(ExtraUnits, { unit_id: otherUnit.id, membership_id: landlord.id });
  assert.equal((await admit(ofLandlord.id)).verify_unit, 0, 'the landlord lives next door');
  db.update(Units, otherUnit.id, { status: 3 });
  assert.equal((await admit(ofLandlord.id)).verify_unit, 1, 'that home is let, too');
});

test('whom a home has turned away it is asked about again, also if they have an older pass', async () => {
  const { db, request, time, tenant, unit, guard, issue, admit } = setUp();
  const { id: pass } = await issue(tenant, { contact: '0000000000' });
  const comes = async (...entry: Parameters<typeof admit>) => db.get(Visitors, (await admit(...entry)).visitor_id);
  const decide = ({ id }: { id: number }, status: number, by: Caller = tenant) =>
    request(by.role as 'user', VISITOR_STATUS_UPDATE_URL, { id, status }, by);
  const { waiting, approved, rejected } = visitorStatus;
  const isRefused = async (given = {}) =>
    decide(await comes(0, { page: 'new_visitor', unit_id: unit.id, ...given }), rejected);

  await isRefused();
  assert.equal((await comes(pass)).status, approved, 'the pass may be newer');
  time.now = '2027-03-11T12:00';
  await isRefused({ name: 'Salesman', contact: '0000000000' });
  assert.equal((await comes(pass)).status, approved, 'it was somebody else');

  for (const by of [tenant, guard]) {
    await isRefused();
    const again = await comes(pass, { name: 'Friend of Ravi' });
    assert.equal(again.status, waiting);
    await decide(again, approved, by);
    assert.equal((await comes(pass)).status, approved);
    time.now = '2027-03-12T12:00';
  }
});

test("a helper's pass records their attendance and ends with their work", async () => {
  const { db, request, member, home, unit, tenant, issue, list, validate, admit } = setUp();
  const { id: membership_id, contact } = member(home, 'worker', { contact: '9300000003' });
  const link = { society_id: home.id, membership_id, unit_id: unit.id, first_name: 'Lata', image: 'lata.jpg' };
  const staff_id = db.insert(StaffLinks, { ...link, kind: 'helper', resident_id: tenant.id });
  await request(
    'user',
    GATEPASS_STAFF_SAVE_URL,
    { staff_id, start_date: '2027-03-10', end_date: '2027-04-10' },
    tenant,
  );
  await issue(tenant);

  const [pass, ...others] = await list(tenant, { is_staff: 1, staff_id });
  assert.deepEqual([pass.name, pass.contact, pass.type_id, pass.data_id, others], ['Lata', contact, 156, staff_id, []]);
  assert.equal(db.get(Visitors, (await admit(pass.id)).visitor_id).image, '/user/lata.jpg');
  assert.equal(db.find(Attendance, { link_id: staff_id })?.day, '2027-03-10');
  db.delete(StaffLinks, staff_id);
  assert.equal((await attempt(validate(pass.code))).error, true);
});

test('an identity card keeps its number, and its holder is announced to the host', async () => {
  const { db, request, person, signIn, unit, validate, admit } = setUp();
  const holder = person({ first_name: 'Imran', image: 'imran.jpg' });
  const card = () => request('user', VISITOR_IDENTITY_USER_URL, {}, { token: signIn(holder) });
  const { code } = (await card()).data;
  assert.equal((await card()).data.code, code);
  const { type, data } = await validate(code);
  assert.deepEqual([type, data.id, data.name], [2, holder.id, 'Imran Rao']);

  const entry = { page: 'ID_card_validate', unit_id: unit.id, user_id: holder.id };
  assert.equal((await attempt(admit(0, entry))).error, true);
  const visit = db.get(Visitors, (await admit(0, { ...entry, code })).visitor_id);
  assert.deepEqual([visit.status, visit.image], [1, '/user/imran.jpg']);
  const bySearch = await admit(0, { ...data, page: 'search_member', unit_id: unit.id });
  assert.equal(db.get(Visitors, bySearch.visitor_id).image, '/user/imran.jpg');
  db.update(People, holder.id, { is_verified: 0 });
  assert.equal((await attempt(card())).error, true);
});

test("another society's pass is a wrong code, and a guard who tries many has to wait", async () => {
  const { time, society, join, admin, issue, validate } = setUp();
  const own = await issue(admin);
  const foreign = await issue(join('admin', {}, society()));
  for (let tries = 0; tries < 30; tries++) await assert.rejects(validate(foreign.code), { message: /^No gate pass/ });
  await assert.rejects(validate(own.code), { message: /^Too many/ });
  assert.equal((await validate(own.code, join('visitor'))).type, 1);
  time.now = '2027-03-10T12:11';
  assert.equal((await validate(own.code)).type, 1);
});
