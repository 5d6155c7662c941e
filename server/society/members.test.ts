/*
 * Tests the member endpoints through real requests: the register and its search, the directory for
 * residents, adding and editing, requests to join, swaps, deletions, past members, wings and
 * downloads. `setUpRegister` gives each test its own society with units in the wings A and B, and
 * helpers such as `lives`, which puts a member into a unit, and `committee`, which gives a token
 * with chosen rights. By default `lives` makes an active owner; type 3 is a tenant and status 0 a
 * waiting request. Many tests check the stored rows as well as the answer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { NOTIFICATION_LIST_URL } from '../../protocol/community/notifications.ts';
import { pathFor, type DataResponse } from '../../protocol/endpoint.ts';
import { palette } from '../../protocol/palette.ts';
import { adminMay, permissionIds } from '../../protocol/permissions.ts';
import {
  DOWNLOAD_MEMBER_URL,
  MEMBER_DELETE_URL,
  MEMBER_DETAILES_URL,
  MEMBER_LIST_URL,
  MEMBERHISTORY_DELETE_URL,
  MEMBERHISTORY_LIST_URL,
  MEMBERHISTORY_SAVE_URL,
  RENT_OWNER_SAVE_URL,
  type Member,
  type MemberDirectory,
} from '../../protocol/society/members.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { MemberPermissions, Memberships, type Membership } from '../core/society/records.ts';
import { attempt, unzip } from '../testing.ts';
import { setUpRegister } from './members.testing.ts';
import { headCountOf } from './residents.ts';

const names = (rows: { first_name: string }[]) => rows.map(({ first_name }) => first_name);

test('the register shows a wing, its requests and who has which unit; a search covers all wings', async () => {
  const { lives, listed, a102, a103, b, b101 } = setUpRegister();
  // Quotes, a `$&` and Devanagari letters in the name must get through the search unharmed. It
  // also replaces the usual last name, Rao, so Asha is missing when that is searched.
  const asha = lives(b101, 'Asha', { last_name: `D'Souza "$&" राव` });
  const ravi = lives(a102, 'Ravi', { unit_status_id: 3 });
  const omar = lives(a102, 'Omar');
  lives(a103, 'Waiting', { status: 0 });
  lives(a103, 'Declined', { status: 3 });
  // Both occupants are given for each unit that has one, and 0 stands for a missing tenant. A 103
  // is absent, since a request does not occupy it.
  const occupied = {
    [`unit_${a102}`]: { user_id: omar.id, rent_user_id: ravi.id },
    [`unit_${b101}`]: { user_id: asha.id, rent_user_id: 0 },
  };
  // Without a search the wing decides, and A is the default. In a search, each word has to fit the
  // same member: "Rao omar" finds Omar, "Omar Ravi" nobody. Spaces and hyphens in a unit's label
  // don't matter. A blank search, a lone hyphen or a `%` finds nobody, so none of them works as a
  // wildcard.
  const cases: [object, string[]][] = [
    [{}, ['Omar', 'Ravi']],
    [{ wing_id: b.id }, ['Asha']],
    [{ search: '' }, []],
    ...['b 101', 'B101', 'b-101', 'B 101 Asha'].map(search => [{ search }, ['Asha']] as [object, string[]]),
    [{ search: 'Rao omar' }, ['Omar']],
    [{ search: 'Omar Ravi' }, []],
    [{ search: `+91 ${ravi.contact.slice(0, 5)} ${ravi.contact.slice(5)}` }, ['Ravi']],
    [{ search: 'RAO' }, ['Omar', 'Ravi', 'Waiting']],
    [{ search: 'राव' }, ['Asha']],
    [{ search: ravi.contact }, ['Ravi']],
    [{ search: "%'" }, []],
    [{ search: '-' }, []],
  ];
  for (const [asked, expected] of cases) {
    const { data, inactive_users, total_member } = await listed(asked);
    assert.deepEqual([names(data.users), data.total], [expected, expected.length], JSON.stringify(asked));
    // The checks below are for the view of a wing. Occupants, requests and the total of 3 are the
    // same for both wings, as they cover the whole society.
    if ('search' in asked) continue;
    assert.deepEqual([data.selected_unit, names(inactive_users), total_member], [occupied, ['Waiting'], 3]);
  }
});

test('the population counts the household that lives in a unit', () => {
  const { db, home, lives, a101, a102, a103, b101, b } = setUpRegister();
  lives(a101, 'Asha', { member_count: 2, child_member_count: 1 });
  lives(a102, 'Omar', { member_count: 4, child_member_count: 4 });
  lives(a102, 'Ravi', { unit_status_id: 3, member_count: 1, child_member_count: 2 });
  lives(a103, 'Waiting', { status: 0, member_count: 9 });
  lives(b101, 'Never asked');
  // In A 102 the tenant's household counts and not the owner's: 2 + 1 adults and 1 + 2 children.
  // `members` counts active memberships instead, so it includes Omar and the one in B 101 who gave
  // no numbers, but not the waiting request.
  assert.deepEqual({ ...headCountOf(db, home.id) }, { members: 4, adults: 3, children: 3 });
  assert.deepEqual({ ...headCountOf(db, home.id, b.id) }, { members: 1, adults: 0, children: 0 });
});

test('residents see active members, without numbers where the society hides them', async () => {
  // The flag works the other way round than it sounds: with 1 the numbers are shown, with 0 they
  // are blank.
  for (const contact_hide of [0, 1]) {
    const { request, enter, lives, a101, a102, a103 } = setUpRegister({ contact_hide });
    const token = enter(lives(a101, 'Asha'));
    const ravi = lives(a102, 'Ravi', { unit_status_id: 3, contact2: '9711111111', address: 'Elsewhere' });
    const omar = lives(a102, 'Omar');
    const waiting = lives(a103, 'Waiting', { status: 0 });
    const list = async (fields: object) =>
      (await request('user', MEMBER_LIST_URL, fields, { token })) as MemberDirectory;
    const details = async ({ id }: Membership) =>
      (await request('user', MEMBER_DETAILES_URL, { id }, { token })) as DataResponse<Member> & {
        contact_hide: number;
      };
    const shown = (number: string) => (contact_hide ? number : '');

    const directory = await list({});
    // The names come in the order of the units, with the owner before the tenant, so Ravi is at
    // index 2. The waiting request is not listed.
    assert.deepEqual([names(directory.data), directory.contact_hide], [['Asha', 'Omar', 'Ravi'], contact_hide]);
    assert.equal(directory.data[2].contact, shown(ravi.contact));
    // Nor can a number be found out by searching for its digits.
    assert.equal((await list({ search: ravi.contact.slice(0, 9) })).total > 0, contact_hide === 1);

    // The details of a tenant bring the unit's owner along, whose number follows the same flag.
    // The address is missing in both cases.
    const { data, contact_hide: response } = await details(ravi);
    assert.deepEqual(
      [
        response,
        data.contact,
        data.contact2,
        data.extra_details?.first_name,
        data.extra_details?.contact,
        data.address,
      ],
      [contact_hide, shown(ravi.contact), shown('9711111111'), 'Omar', shown(omar.contact), undefined],
    );
    // To a neighbour, somebody who still waits does not exist.
    await assert.rejects(details(waiting), /no longer exists/);
  }
});

test('a unit tells its owner and its tenant, also an owner who lives elsewhere, or that it has none', async () => {
  const { db, request, token, lives, a101, a102, b101 } = setUpRegister();
  const [asha, ravi] = [lives(a101, 'Asha'), lives(a102, 'Ravi', { unit_status_id: 3 })];
  const find = async (fields: object) =>
    (await request('admin', MEMBER_DETAILES_URL, fields, { token })).data as Member;
  // These fields ask for whoever holds a place in a unit, instead of for a member by id.
  const owner = { unit_id: a102, unit_status_id: 1, rent_unit: 1 };
  // A place that nobody holds is no refusal: the request succeeds, with 404 as its data.
  assert.equal(await find(owner), 404);
  assert.equal(await find({ ...owner, unit_id: b101 }), 404);
  // With no owner to name, the tenant's details still say which place is open.
  assert.deepEqual((await find({ id: ravi.id })).extra_details, { unit_status_id: 1, house_type: 'Owner' });

  // From here Asha, who lives in A 101, is the owner of A 102 as well.
  db.insert(ExtraUnits, { unit_id: a102, membership_id: asha.id });
  assert.deepEqual([(await find(owner)).id, (await find({ ...owner, unit_status_id: 3 })).id], [asha.id, ravi.id]);
  // The owner is given with her own home, A 101, not with the unit that was asked about.
  const { id, unit_id } = (await find({ id: ravi.id })).extra_details!;
  assert.deepEqual([id, unit_id], [asha.id, a101]);
});

test('a member is added to a free place, edited field by field, and belongs to whoever has the number', async () => {
  const { db, home, person, save, stored, request, token, a102, a103 } = setUpRegister();
  // Two people with numbers of their own, to see which of them the new membership goes to.
  const [ravi, omar] = [person({ first_name: 'Ravi' }), person({ first_name: 'Omar' })];
  // What an empty form sends: blanks instead of missing fields, and an `id` that must not be taken
  // for an edit.
  const blank = { billing_name: ' ', billing_email: ' ', billing_mobile: ' ', member_count: '0', id: '' };
  const given = { ...blank, first_name: ' Ravi ', contact: ravi.contact, work: 'Baker', unit_id: a102 };
  // The last four fields are not part of the form. The membership must come out active, without a
  // permission and in the hands of Ravi, whose number was given, not of Omar.
  const added = await save({
    ...given,
    unit_status_id: 3,
    is_admin: 1,
    status: 3,
    permission_id: 1,
    person_id: omar.id,
  });
  assert.equal(added.message, 'Member added.');
  const { id } = db.find(Memberships, { unit_id: a102 })!;
  const { role, status, permission_id, person_id, unit_status_id, first_name, billing_name } = stored(id)!;
  assert.deepEqual(
    [role, status, permission_id, person_id, unit_status_id, first_name, billing_name],
    ['user', 1, 0, ravi.id, 3, 'Ravi', ''],
  );

  // An edit changes neither the place nor what it does not name.
  await save({ id, first_name: 'Ravindra', unit_id: a103, unit_status_id: 1, status: 0, society_id: home.id + 1 });
  // The stored row is compared with itself under the expected values, so the fields that are named
  // here are the ones checked.
  assert.deepEqual(
    { ...stored(id) },
    { ...stored(id), first_name: 'Ravindra', unit_id: a102, work: 'Baker', status: 1 },
  );

  // No type is posted; this endpoint makes the member an owner, next to the tenant who is already
  // there.
  const owner = { unit_id: a102, first_name: 'Nisha', contact: '9722222222' };
  await request('admin', RENT_OWNER_SAVE_URL, owner, { token });
  assert.equal(db.find(Memberships, { unit_id: a102, unit_status_id: 1 })!.first_name, 'Nisha');
});

test('a member who cannot be saved is refused and nothing is stored', async () => {
  const { db, save, committee, society, admin, enter, lives, a, a101, a102, a103, a104, b101 } = setUpRegister();
  const owner = lives(a101, 'Asha');
  lives(a102, 'Ravi', { unit_status_id: 3 });
  const { addMember, editMemberOrAnnouncement } = adminMay;
  // One may only add and the other only edit, to show that neither right stands in for the other.
  const [adds, edits] = [committee([addMember]), committee([editMemberOrAnnouncement])];
  const onlyA = committee([addMember, editMemberOrAnnouncement], a.id);
  // Runs another society. Its token gets the same answer for a foreign unit or member as for one
  // that doesn't exist.
  const stranger = enter(admin(society()));
  const ravi = { first_name: 'Ravi', contact: '9733333333', unit_status_id: 1 };
  // Each case has the fields, the expected refusal and, where it isn't the usual committee member,
  // the token of who asks.
  const cases: [object, RegExp, string?][] = [
    [{ ...ravi, unit_id: a103, first_name: ' ' }, /First Name is required/],
    [{ ...ravi, unit_id: a103, contact: '' }, /Mobile Number is required/],
    [{ ...ravi, unit_id: a103, contact: 'call me' }, /digits only/],
    [{ ...ravi, unit_id: a103, contact: '973333333' }, /10 digits/],
    [{ ...ravi, unit_id: a103, contact: '+65 9123 4567' }, /another country's code/],
    [{ ...ravi, unit_id: a103, unit_status_id: 3 }, /takes no tenant/],
    [{ ...ravi, unit_id: a101 }, /Owner person already registered/],
    [{ ...ravi, unit_id: a102, unit_status_id: 3 }, /Rented person already registered/],
    [{ ...ravi, unit_id: a102, unit_status_id: 2 }, /Type: please choose/],
    [{ ...ravi, unit_id: a104 }, /closed/],
    [ravi, /no longer exists/],
    [{ ...ravi, unit_id: a103 }, /no longer exists/, stranger],
    [{ id: owner.id, first_name: 'Taken' }, /no longer exists/, stranger],
    [{ ...ravi, unit_id: b101 }, /another wing/, onlyA],
    [{ ...ravi, unit_id: a103 }, /not allowed/, edits],
    [{ id: owner.id, first_name: 'Ravi' }, /not allowed/, adds],
  ];
  // The whole rows are kept for comparison, so a half-finished save would show up as well as an
  // extra member.
  const before = db.all`select * from memberships where role = 'user'`;
  for (const [fields, message, as] of cases) await assert.rejects(save(fields, as), message, JSON.stringify(fields));
  assert.deepEqual(db.all`select * from memberships where role = 'user'`, before);
  // The missing owner of a rented unit is a matter of editing it.
  assert.equal((await save({ ...ravi, unit_id: a102 }, edits)).message, 'Member added.');
});

test('a request is decided once, while its place is free, and the person learns of it', async () => {
  const { request, enter, lives, decide, stored, committee, a103 } = setUpRegister();
  // An early date, to see later that the decision replaces it.
  const asked = { status: 0, created_at: '2026-12-01 10:00:00' };
  // All three ask for the same place, as owner of A 103, so just one of them can get it.
  const [asha, late, unwanted] = ['Asha', 'Late', 'Unwanted'].map(name => lives(a103, name, asked));
  // The right to swap opens the same endpoint but does not cover a decision.
  await assert.rejects(decide(asha.id, 1, committee([adminMay.swapOwnerAndTenant])), /not allowed/);
  assert.equal((await decide(asha.id, 1)).message, 'Request accepted.');
  // The place is taken by now. The refusal leaves this request waiting, which the 0 in the
  // statuses below confirms.
  await assert.rejects(decide(late.id, 1), /Owner person already registered/);
  assert.equal((await decide(unwanted.id, 3)).message, 'Request declined.');
  // Tried in both directions: the accepted request can't be declined afterwards, nor the declined
  // one accepted.
  for (const [{ id }, status] of [
    [asha, 3],
    [unwanted, 1],
  ] as const)
    await assert.rejects(decide(id, status), /decided already/);
  assert.deepEqual(
    [asha, late, unwanted].map(({ id }) => stored(id)!.status),
    [1, 0, 3],
  );
  assert.equal(stored(asha.id).created_at, '2026-12-26 18:30:05', 'their time begins with the decision');
  const { new_data } = await request('user', NOTIFICATION_LIST_URL, {}, { token: enter(asha) });
  assert.equal(new_data[0].message, 'The committee has accepted your request for A 103.');
});

test('owner and tenant of a rented unit are swapped, and so is what they may do', async () => {
  const { db, request, lives, enter, decide, stored, committee, home, a101, a102, b101 } = setUpRegister();
  const [omar, ravi] = [lives(a102, 'Omar'), lives(a102, 'Ravi', { unit_status_id: 3 })];
  const alone = lives(a101, 'Asha');
  // This entry without any permissions applies to tenants only, so what somebody sees depends on
  // their type at the moment.
  db.insert(MemberPermissions, { society_id: home.id, unit_status_id: 3, data: '{}' });
  // True when the member list is answered, false when it is refused.
  const sees = async (of: Membership) =>
    !(await attempt(request('user', MEMBER_LIST_URL, {}, { token: enter(of) }))).error;
  assert.deepEqual([await sees(omar), await sees(ravi)], [true, false]);
  await assert.rejects(decide(ravi.id, 5, committee([adminMay.decideJoinRequest])), /not allowed/);
  // The swap is asked for by the tenant's id, yet it changes both memberships of the unit.
  await decide(ravi.id, 5);
  assert.deepEqual(
    [omar, ravi].map(({ id }) => stored(id)!.unit_status_id),
    [3, 1],
  );
  // The same tokens now get the opposite answers, so rights follow the stored type and not the one
  // at login.
  assert.deepEqual([await sees(omar), await sees(ravi)], [false, true]);

  await assert.rejects(decide(alone.id, 5), /Only a rented unit/);
  // Ravi is the owner since the swap. His second unit blocks the next one, although it is asked
  // for by Omar's id.
  db.insert(ExtraUnits, { unit_id: b101, membership_id: ravi.id });
  await assert.rejects(decide(omar.id, 5), /several units/);
});

test('who is deleted leaves at once, becomes a past member, and stays on the committee', async () => {
  const { db, request, token, enter, admin, person, lives, home, stored, history, committee, a, a101, a103, b101 } =
    setUpRegister();
  // One person with two memberships, a seat on the committee and a home. Deleting the home must
  // not touch the seat.
  const asha = person({ first_name: 'Asha', last_name: 'Rao' });
  const post = admin(home, { person: asha });
  const living = { person: asha, member_count: 2, child_member_count: 1, created_at: '2024-02-01 10:00:00' };
  const resident = lives(a101, 'Asha', living);
  const [atHome, atWork] = [enter(resident), enter(post)];
  const remove = (id: number, as = token) => request('admin', MEMBER_DELETE_URL, { id }, { token: as });
  // The second unit lies in wing B, so somebody limited to A may not delete her, even though her
  // home is in A.
  db.insert(ExtraUnits, { unit_id: b101, membership_id: resident.id });
  await assert.rejects(remove(resident.id, committee([adminMay.deleteMember], a.id)), /another wing/);
  // The seat is no resident's membership, so this endpoint doesn't find it.
  await assert.rejects(remove(post.id), /no longer exists/);

  assert.match((await remove(resident.id)).message!, /^Member deleted.\nAsha is still on the committee/);
  // The old token is refused with the reason, and `token_not_found` is set. The one for the
  // committee goes on working below.
  const refusal = await attempt(request('user', MEMBER_LIST_URL, {}, { token: atHome }));
  assert.deepEqual([refusal.message, refusal.token_not_found], ['Your membership in Green Meadows has ended.', 1]);
  await request('admin', MEMBER_LIST_URL, {}, { token: atWork });
  assert.deepEqual(stored(post.id), post);
  // The period runs from the start of the membership to today, and 3 is the household, 2 adults
  // and 1 child.
  const [{ first_name, contact, start_date, end_date, member_count, house_type }] = await history(a101);
  assert.deepEqual(
    [first_name, contact, start_date, end_date, member_count, house_type],
    ['Asha', asha.contact, '2024-02-01', '2026-12-26', 3, 'Owner'],
  );
  // The extra unit gets an entry of its own.
  assert.deepEqual(names(await history(b101)), ['Asha']);

  // A mere request was no time in the unit. A screen that still shows it does not reach whoever comes next.
  const { id } = lives(a103, 'Waiting', { status: 0 });
  // Deleting works for a request too, but leaves no past member behind.
  await remove(id);
  lives(a103, 'Next');
  await assert.rejects(remove(id), /no longer exists/);
  assert.deepEqual(await history(a103), []);
});

test('past members are added, changed and deleted', async () => {
  const { request, token, committee, history, a, a101 } = setUpRegister();
  const save = (fields: object, as = token) => request('admin', MEMBERHISTORY_SAVE_URL, fields, { token: as });
  const past = { unit_id: a101, first_name: 'Omar', start_date: '2020-01-01', end_date: '2021-05-31' };
  // Limited to wing A: this token may add an entry there, but further down it can't change that
  // same entry.
  const onlyA = committee([adminMay.editPastMember], a.id);
  await assert.rejects(save(past), /Type: please choose/);
  await assert.rejects(save({ ...past, unit_status_id: [3], end_date: '2019-01-01' }), /before its start/);
  await save({ ...past, unit_status_id: [3] }, onlyA);
  const [entry] = await history(a101);
  assert.deepEqual([entry.first_name, entry.unit_status_id, entry.flat_number], ['Omar', 3, 'A 101']);

  // The entry goes back as it was listed, version included, with another type and no end date.
  const change = { ...entry, unit_status_id: [1], end_date: '' };
  await assert.rejects(save(change, onlyA), /of all wings/);
  await save(change);
  const [changed] = await history(a101);
  const owner = { unit_status_id: 1, house_type: 'Owner', box_bg_color: palette.green };
  // The version is left out of the comparison. Otherwise just the type, with the label and the
  // colour that follow from it, and the end date may differ.
  assert.deepEqual({ ...changed, version: entry.version }, { ...entry, ...owner, end_date: '' });
  await request('admin', MEMBERHISTORY_DELETE_URL, { id: entry.id }, { token });
  assert.deepEqual(await history(a101), []);
});

test('a committee member who is limited to a wing sees and reaches only that wing', async () => {
  const { request, lives, listed, decide, committee, a, b, a101, b101, b102 } = setUpRegister();
  const [own, other] = [lives(a101, 'Asha'), lives(b101, 'Omar')];
  const waiting = lives(b102, 'Waiting', { status: 0 });
  // Has each of the committee's rights, so the refusals below come from the wing alone.
  const token = committee(permissionIds.admin, a.id);
  // Asking for wing B makes no difference: the answer is wing A both times, with its one member,
  // and the request in B 102 isn't mentioned.
  for (const asked of [{}, { wing_id: b.id }]) {
    const { data, inactive_users, total_member } = await listed(asked, token);
    assert.deepEqual([names(data.users), inactive_users, total_member], [['Asha'], [], 1]);
    assert.deepEqual([data.wings_data.length, Object.keys(data.selected_unit)], [1, [`unit_${a101}`]]);
  }
  // Omar is a Rao too, but lives in wing B; even a search doesn't reach across.
  assert.deepEqual(names((await listed({ search: 'rao' }, token)).data.users), ['Asha']);
  const details = (fields: object) => request('admin', MEMBER_DETAILES_URL, fields, { token });
  await details({ id: own.id });
  // Different ways to reach into wing B, by a member's id or by the unit. Each has to be refused
  // for the wing, not for a missing right.
  const refused = [
    details({ id: other.id }),
    details({ unit_id: b101, unit_status_id: 1 }),
    decide(waiting.id, 1, token),
    request('admin', MEMBER_DELETE_URL, { id: other.id }, { token }),
    request('admin', MEMBERHISTORY_LIST_URL, { unit_id: b101 }, { token }),
  ];
  await Promise.all(refused.map(response => assert.rejects(response, /another wing/)));
});

test('a download holds the kind of members, the wing and the details that are asked and allowed', async () => {
  const { fetch, committee, lives, a, a101, a102, a103, b101 } = setUpRegister();
  lives(a101, 'Asha', { contact: '9744444444' });
  lives(a102, 'Ravi', { unit_status_id: 3 });
  lives(a103, 'Waiting', { status: 0 });
  lives(b101, 'Omar');
  const { downloadMembers, downloadVehicles } = adminMay;
  const [all, onlyA, vehicles] = [
    committee([downloadMembers]),
    committee([downloadMembers], a.id),
    committee([downloadVehicles]),
  ];
  // Each case has the token, the query and either the words that the file must contain or the
  // status of the refusal. The number stands for the details, so it is missing for the one who may
  // only download vehicles.
  const cases = [
    [all, '', 'Asha Ravi Omar 9744444444'],
    [all, '&type=owner&download=members', 'Asha Omar 9744444444'],
    [all, '&type=rent&download=members', 'Ravi'],
    [onlyA, '&type=all&download=members', 'Asha Ravi 9744444444'],
    [vehicles, '', 'Asha Ravi Omar'],
    [vehicles, '&type=all&download=members', 403],
    [all, '&type=constructor', 403],
    [all, '&type=all&download=vehicle', 403],
  ] as const;
  for (const [token, query, expected] of cases) {
    const path = `${pathFor(DOWNLOAD_MEMBER_URL, 'admin')}?token=${token}${query}`;
    const response = await fetch(new Request(`http://society.test${path}`));
    // The file is a zip archive, so its parts are unpacked and searched as one text. A refused
    // response gives `false`, and then the status is compared instead.
    const sheet = response.ok && Object.values(unzip(await response.bytes())).join();
    // The words are found in the order of this list, not of the sheet. "Waiting" is in it to show
    // that a request never gets into a download.
    const found = sheet && ['Asha', 'Ravi', 'Waiting', 'Omar', '9744444444'].filter(word => sheet.includes(word));
    assert.equal(found ? found.join(' ') : response.status, expected, query);
  }
});
