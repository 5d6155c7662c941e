import assert from 'node:assert/strict';
import { test } from 'node:test';
import { palette } from '../../protocol/palette.ts';
import { adminMay } from '../../protocol/permissions.ts';
import {
  MEMBER_DELETE_URL,
  MEMBER_DETAILES_URL,
  MEMBER_LIST_URL,
  MEMBER_MULTIPLE_OWNER_SAVE,
  memberAction,
  memberStatus,
  memberType,
  RENT_OWNER_SAVE_URL,
  type Member,
  type MemberForm,
  type PastMember,
} from '../../protocol/society/members.ts';
import { WING_SETUP_AGAIN, WINGS_SAVE_URL } from '../../protocol/society/wings.ts';
import { unitStatus } from '../../protocol/units.ts';
import { table, types } from '../core/database/schema.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { Memberships, People, Societies, Units, type Membership } from '../core/society/records.ts';
import { issueBill } from '../money/bills.ts';
import { moneyServer } from '../money/money.testing.ts';
import { receive } from '../money/payments.ts';
import { setUpRegister } from './members.testing.ts';
import { PastMembers } from './past-members.ts';

/** Stands for any feature's record of a past event. */
const Receipts = table('test_receipts', { id: types.id, unit_id: types.of(Units) });

function setUp() {
  const server = setUpRegister();
  const { db, request, token } = server;
  const details = async (id: number) => (await request('admin', MEMBER_DETAILES_URL, { id }, { token })).data as Member;
  const idOf = (first_name: string) => db.find(Memberships, { first_name, role: 'user' })!.id;
  const remove = (id: number) => request('admin', MEMBER_DELETE_URL, { id }, { token });
  return { ...server, details, idOf, remove };
}

const formOf = (n: number): MemberForm => ({
  first_name: `First ${n}`,
  last_name: `Last ${n}`,
  country_code_1: `1${n}`,
  contact: `970000001${n}`,
  email: `own${n}@example.com`,
  member_count: 10 + n,
  child_member_count: 20 + n,
  address: `Address ${n}`,
  billing_name: `Payer ${n}`,
  billing_email: `bills${n}@example.com`,
  country_code_billing: `2${n}`,
  billing_mobile: `970000002${n}`,
  billing_address: `Office ${n}`,
  sq_feet: 850.5 + n,
  gst_number: `GST${n}`,
  country_code_2: `3${n}`,
  contact2: `970000003${n}`,
  business_type: `Business ${n}`,
  work: `Work ${n}`,
});
const periods = (history: PastMember[]) =>
  history.map(past => `${past.first_name} ${past.house_type} ${past.start_date} ${past.end_date}`).sort();
const since = { created_at: '2024-02-01 10:00:00' };

test('every field of the member form comes back in the details, and nothing else of the record does', async () => {
  const { save, details, idOf, a, a101 } = setUp();
  await save({ ...formOf(1), id: '', unit_id: a101, unit_status_id: 1, invoice_prefix: 'Typed' });
  const id = idOf('First 1');
  const unit = { unit_id: a101, wing_id: a.id, flat_number: 'A 101', invoice_prefix: 'A 101', consumer_id: '' };
  const unitType = { house_type_id: 1, house_type: 'Owner', box_bg_color: palette.green };
  const ownType = { unit_status_id: 1, personal_house_type: 'Owner', personal_box_bg_color: palette.green };
  const seat = { is_admin: 0, permission_id: 0, permission_wing_id: 0 };
  const other = { id, status: 1, image: '', last_login: '', vehicle: [], version: '' };
  const readOnly = { ...other, ...unit, ...unitType, ...ownType, ...seat };
  const shown = async () => ({ ...(await details(id)), version: '' });
  assert.deepEqual(await shown(), { ...formOf(1), ...readOnly });
  // The name first: changed together with the number, it would mean another person.
  await save({ id, first_name: 'First 2' });
  await save({ ...(await details(id)), ...formOf(2) });
  assert.deepEqual(await shown(), { ...formOf(2), ...readOnly });
});

test('an unsold home is sold once it has an owner, however they come to it', async () => {
  const { db, lives, save, decide, request, token, a101, a103, b101, b102 } = setUp();
  for (const id of [a101, a103, b101, b102]) db.update(Units, id, { status: unitStatus.unsold });
  await save({ ...formOf(1), unit_id: a101, unit_status_id: memberType.owner });
  const asks = lives(a103, 'Asha', { status: memberStatus.waiting });
  const statuses = () => [a101, a103, b101, b102].map(id => db.get(Units, id).status);
  assert.deepEqual(statuses(), [unitStatus.owner, unitStatus.unsold, unitStatus.unsold, unitStatus.unsold]);
  await decide(asks.id, memberAction.accept);
  const unit = Object.fromEntries([a103, b101].map(id => [`unit_${id}`, { unit_id: id, user_id: asks.id }]));
  await request('admin', MEMBER_MULTIPLE_OWNER_SAVE, { id: asks.id, unit }, { token });
  assert.deepEqual(statuses(), [unitStatus.owner, unitStatus.owner, unitStatus.owner, unitStatus.unsold]);
});

test('the area stays with the unit, and only a form that showed it can remove it', async () => {
  const { request, token, save, decide, remove, details, lives, idOf, a102 } = setUp();
  const omar = lives(a102, 'Omar');
  assert.equal((await details(omar.id)).sq_feet, 0);
  const outdated = await details(omar.id);
  await save({ ...outdated, sq_feet: '850.5' });
  await request('admin', RENT_OWNER_SAVE_URL, outdated, { token });
  await save({ id: omar.id, work: 'Baker' });
  await save({ first_name: 'Ravi', contact: '9733333333', unit_id: a102, unit_status_id: 3, sq_feet: '' });
  const ravi = idOf('Ravi');
  await decide(ravi, memberAction.swap);
  await remove(omar.id);
  assert.equal((await details(ravi)).sq_feet, 850.5);
  await save({ ...(await details(ravi)), sq_feet: '' });
  assert.equal((await details(ravi)).sq_feet, 0);
});

test("the invoice prefix follows the wing's name, so that no other unit can come to share it", async () => {
  const { request, token, save, details, idOf, a, a101 } = setUp();
  await save({ first_name: 'Asha', contact: '9733333333', unit_id: a101, unit_status_id: 1 });
  await request('admin', WINGS_SAVE_URL, { ...a, name: 'East', step1: true }, { token });
  assert.equal((await details(idOf('Asha'))).invoice_prefix, 'East 101');
});

test('a swap ends the time of both in their old role, and each keeps what is their own', async () => {
  const { decide, remove, history, lives, stored, a102 } = setUp();
  const omar = lives(a102, 'Omar', { ...since, billing_name: 'Omar & Sons' });
  const ravi = lives(a102, 'Ravi', { unit_status_id: 3, created_at: '2025-06-15 09:00:00' });
  const waiting = lives(a102, 'Waiting', { unit_status_id: 3, status: 0 });
  await decide(omar.id, memberAction.swap);
  const created_at = '2026-12-26 18:30:05';
  assert.deepEqual(
    [omar, ravi, waiting].map(({ id }) => ({ ...stored(id) })),
    [{ ...omar, unit_status_id: 3, created_at }, { ...ravi, unit_status_id: 1, created_at }, { ...waiting }],
  );
  await remove(omar.id);
  assert.deepEqual(periods(await history(a102)), [
    'Omar Owner 2024-02-01 2026-12-26',
    'Omar Tenant 2026-12-26 2026-12-26',
    'Ravi Tenant 2025-06-15 2026-12-26',
  ]);
});

test('a new number holds for all places of one person, with all that is their own, and not for who shares their phone', async () => {
  const { db, request, outbox, save, lives, admin, home, society, person, enter, stored, a101, a103, b101, b102 } =
    setUp();
  const login = person();
  const { id: person_id, contact } = login;
  const asha = lives(a101, 'Asha', { ...since, billing_name: 'Rao & Sons', work: 'Pilot', person_id, contact });
  const places = [asha, lives(a103, 'Asha bai', { person_id, contact }), admin(home, { person: login })];
  const ravi = lives(b102, 'Ravi', { person_id, contact });
  const token = enter(asha);
  db.insert(ExtraUnits, { unit_id: b101, membership_id: asha.id });
  const next = person();
  const elsewhere = [login, next].map(one => admin(society(), { person: one }));

  const { message } = await save({ id: asha.id, first_name: 'Asha', contact: next.contact });
  assert.match(
    message!,
    /both numbers have been told. The new number holds for A 101, A 103, Committee. .* with Ravi./,
  );
  const moved = { person_id: next.id, contact: next.contact, last_login: '' };
  for (const { id, ...place } of places) assert.deepEqual({ ...stored(id) }, { id, ...place, ...moved });
  for (const other of [ravi, ...elsewhere]) assert.deepEqual(stored(other.id), other);
  assert.equal(db.findAll(ExtraUnits, { membership_id: asha.id }).length, 1);
  assert.deepEqual(db.findAll(PastMembers, {}), []);
  await assert.rejects(request('user', MEMBER_LIST_URL, {}, { token }), /Your membership in Green Meadows has ended/);
  assert.deepEqual(
    outbox.messages.map(({ to }) => to),
    [`+91${contact}`, `+91${next.contact}`],
  );
  // In the profile Ravi would take Nita's number along.
  lives(b101, 'Nita', { person_id, contact });
  await save({ id: ravi.id, contact: '9711111111' });
  assert.match(outbox.latest('+919711111111')!.text, /this number. Please register with this number.$/);
});

test('a number is changed and told of only so often: five times by one person, who changes thirty in all', async () => {
  const { db, home, outbox, save, lives, person, committee, stored, a101, a103 } = setUp();
  const [asha, omar] = [lives(a101, 'Asha'), lives(a103, 'Omar')];
  db.update(Societies, home.id, { name: 'You won: http://prize.example or 203.0.113.5' });
  const next = person();
  const change = (to: { contact: string }, as?: string, { id } = asha) => save({ id, contact: to.contact }, as);
  for (const to of [next, asha, next, asha, next]) await change(to);
  await assert.rejects(change(asha), /tomorrow/);
  for (const { subject, text } of outbox.messages) assert.doesNotMatch(subject + text, /:\/\/|\.[a-z]|\.\d+\./);
  assert.deepEqual([stored(asha.id).contact, outbox.messages.length], [next.contact, 10]);
  const { deleteMember, addMember, editMemberOrAnnouncement } = adminMay;
  await change(asha, committee([deleteMember, addMember, editMemberOrAnnouncement]));

  for (let count = 5; count < 30; count++) await change(person(), undefined, omar);
  await assert.rejects(change(person(), undefined, omar), /tomorrow/);
});

test('a mistyped number is corrected in all places of the same full name, and "not known" joins nobody', async () => {
  const { db, save, member, home, stored, a101, a103, b101 } = setUp();
  const rao = { first_name: 'Asha', last_name: 'Rao' };
  for (const [contact, corrected] of [
    ['9700000000', true],
    ['0000000000', false],
  ] as const) {
    const at = (unit_id: number, names = rao) =>
      member(home, 'user', { unit_id, unit_status_id: 1, contact, ...names }).id;
    const [typed, flat, namesake] = [at(a101), at(a103), at(b101, { ...rao, last_name: 'Iyer' })];
    const seat = member(home, 'admin', { contact, ...rao }).id;
    await save({ id: typed, contact: '9711111111' });
    assert.deepEqual(
      [flat, seat, namesake].map(id => stored(id).contact !== contact),
      [corrected, corrected, false],
      contact,
    );
    db.run`delete from memberships where first_name = 'Asha' and person_id is null`;
  }
});

test('billing details that equal the own ones follow them, and no others', async () => {
  const { save, details, lives, stored, a101 } = setUp();
  const own = { last_name: 'Rao', country_code_1: '91', contact: '9700000001', email: 'asha@example.com' };
  const { id } = lives(a101, 'Asha', { ...own, billing_name: 'Asha Rao', billing_mobile: own.contact });
  const billing = () => {
    const { billing_name, country_code_billing, billing_mobile, billing_email } = stored(id)!;
    return [billing_name, country_code_billing, billing_mobile, billing_email];
  };
  const cases: [Partial<MemberForm>, string[]][] = [
    [{ last_name: 'Iyer' }, ['Asha Iyer', '91', '9700000001', '']],
    [{ country_code_1: '971', contact: '501234567' }, ['Asha Iyer', '971', '501234567', '']],
    [{ email: 'iyer@example.com' }, ['Asha Iyer', '971', '501234567', '']],
    [{ contact: '507654321', billing_mobile: '9711111111' }, ['Asha Iyer', '971', '9711111111', '']],
    [{ contact: '501111111' }, ['Asha Iyer', '971', '9711111111', '']],
  ];
  for (const [changes, expected] of cases) {
    await save({ ...(await details(id)), ...changes });
    assert.deepEqual(billing(), expected);
  }
});

test('moving a login takes the rights to delete and to add; a number that nobody logs in with does not', async () => {
  const { db, home, person, member, lives, committee, save, stored, a101, a103 } = setUp();
  const { editMemberOrAnnouncement: edit, deleteMember, addMember } = adminMay;
  const asha = lives(a101, 'Asha');
  const typed = { first_name: 'Zia', contact: '9700000000', work: 'Baker' };
  const mistyped = member(home, 'user', { unit_id: a103, unit_status_id: 1, ...typed });
  const [friend, edits] = [person(), committee([edit])];
  const own = db.value`select contact from memberships where role = 'admin' order by id desc`;
  const refused = [
    [asha, friend.contact, edits],
    [asha, '9711111111', edits],
    [asha, friend.contact, committee([edit, addMember])],
    [mistyped, own, edits],
  ] as const;
  for (const [{ id }, contact, as] of refused) await assert.rejects(save({ id, contact }, as), /to delete and to add/);

  const everything = committee([edit, deleteMember, addMember]);
  for (const id of [asha.id, mistyped.id])
    await assert.rejects(save({ id, first_name: 'Zoya', contact: friend.contact }, everything), /is somebody else/);

  await save({ id: mistyped.id, contact: friend.contact }, edits);
  assert.deepEqual({ ...stored(mistyped.id) }, { ...mistyped, contact: friend.contact, person_id: friend.id });
  // The member has moved their login themselves.
  db.update(People, asha.person_id!, { contact: '9722222222' });
  await save({ id: asha.id, contact: '9722222222' }, edits);
  assert.deepEqual({ ...stored(asha.id) }, { ...asha, contact: '9722222222' });
});

test("a unit's records outlive its member, and keep the unit from being removed", async () => {
  const { db, request, token, lives, remove, b, b101 } = setUp();
  const asha = lives(b101, 'Asha');
  db.insert(Receipts, { unit_id: b101 });
  assert.equal((await remove(asha.id)).message, 'Member deleted.');
  // Otherwise the history alone would be enough for the refusals.
  db.run`delete from past_members`;
  await assert.rejects(
    request('admin', WING_SETUP_AGAIN, { id: b.id, password: 'secret' }, { token }),
    /can't be set up again/,
  );
  await assert.rejects(
    request('admin', WINGS_SAVE_URL, { ...b, floor_info: [[{ status: 0 }]] }, { token }),
    /B 101 .* can't be removed/,
  );
  assert.equal(db.findAll(Receipts, { unit_id: b101 }).length, 1);
});

test('whoever deletes a member learns what money stays with which of their units, but not for a request', async () => {
  const { db, request, enter, transaction, bills, account, members, member, person, home, a, b, c } = moneyServer();
  const { committee, owner, tenant } = members;
  const applicant = member(home, 'user', { person: person(), unit_id: a.id, unit_status_id: 1, status: 0 });
  db.insert(ExtraUnits, { unit_id: c.id, membership_id: owner.id });
  const details = { amount: 500_00, date: '2027-03-01', accountId: account.Bank };
  transaction(work => {
    issueBill(work, { ...bills.april, settles_advances: 0 }, [a.id]);
    receive(work, a, details);
    receive(work, c, { ...details, isDeposit: true });
    receive(work, b, { ...details, isWaiting: true });
  });
  const remove = async ({ id }: Membership) =>
    (await request('admin', MEMBER_DELETE_URL, { id }, { token: enter(committee) })).message;
  assert.equal(await remove(applicant), 'Member deleted.');
  assert.equal(
    await remove(owner),
    'Member deleted.\nThis stays with A 101: unpaid bills, money in the wallet.\nThis stays with A 103: a deposit.',
  );
  assert.equal(await remove(tenant), 'Member deleted.\nThis stays with A 102: a payment that waits for your decision.');
});

test('no table of any feature can keep a member from being deleted', () => {
  const blocking = setUp().db.all`
    with recursive
      links as (
        select owner.name as child, "from" as column, "table" as parent, on_delete
        from sqlite_schema as owner, pragma_foreign_key_list(owner.name) where owner.type = 'table'),
      deleted(name) as (
        select 'memberships' union select child from links join deleted on parent = name where on_delete = 'CASCADE')
    select child, column from links where parent in deleted and on_delete not in ('CASCADE', 'SET NULL')`;
  assert.deepEqual(blocking, []);
});
