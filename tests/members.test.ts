import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { MEMBER_DETAILES_URL, MEMBER_LIST_URL, type MemberRegister } from '../protocol/society/members.ts';
import { Notifications } from '../server/core/messages/notify.ts';
import { ExtraUnits } from '../server/core/society/occupancy.ts';
import { Memberships, Units } from '../server/core/society/records.ts';
import { enterSociety, fill, fromMenu, openJourney, sees, tap, tapOn, toTab, unitsOn } from './browser.ts';

const { db, phoneOf, close, ...make } = await openJourney();
after(close);

test('the committee lets a tenant in, makes them the owner, and moves the former owner out', async () => {
  const society = make.society({ name: 'Green Meadows' });
  const [, flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 3 }));
  db.update(Units, flat.id, { status: 3 });
  const [asha, omar, ravi] = ['Asha', 'Omar', 'Ravi'].map(first_name => make.person({ first_name, last_name: '' }));
  make.admin(society, { person: asha });
  make.member(society, 'user', { person: omar, unit_id: flat.id, unit_status_id: 1 });
  make.member(society, 'user', { person: ravi, unit_id: flat.id, unit_status_id: 3, status: 0 });

  const committee = await phoneOf(asha);
  await tap(committee, /^Green Meadows/, 'Members', /^Ravi/, 'Activate', 'YES');
  await sees(committee, 'Request accepted.');
  await tap(committee, 'OK');
  await sees(committee, 'Members : 2');

  const resident = await phoneOf(ravi);
  await tap(resident, /^Green Meadows/, 'Members', /^Omar.*Owner/);
  await resident.getByRole('button', { name: `Mobile: ${omar.contact}` }).waitFor();

  await tap(committee, /^Ravi.*Tenant/);
  await fromMenu(committee, 'Swap - Rent/Owner');
  await tap(committee, 'YES', /^Omar.*Tenant/);
  await fromMenu(committee, 'Delete Tenant Omar');
  await sees(committee, 'Are you sure to delete Omar?');
  await tap(committee, 'YES', 'OK');
  await sees(committee, 'Members : 1');

  await tap(committee, /^Ravi.*Owner/);
  await fromMenu(committee, 'Member History');
  await committee.getByRole('heading', { name: 'A 102 History' }).waitFor();
  await tap(committee, /^Omar/);
  await committee.getByRole('button', { name: `Mobile: ${omar.contact}` }).waitFor();
  await tap(committee, 'Back', 'Back');

  // The next tenant is entered by hand. What the server refuses stays in the form.
  await tap(committee, 'Add Tenant Details');
  await fill(committee, 'First Name', 'Nisha');
  await tap(committee, 'Save');
  await sees(committee, 'Mobile Number is required.');
  await tap(committee, 'OK');
  await fill(committee, 'Mobile Number', '9811111112');
  await tapOn(committee.getByRole('checkbox', { name: 'Copy as Above' }));
  // The copy follows the correction.
  await fill(committee, 'Mobile Number', '9811111111');
  await tap(committee, 'Save', 'OK');
  await committee.getByRole('button', { name: /^Nisha.*A 102.*Tenant/ }).waitFor();
  const { billing_name, billing_mobile } = db.find(Memberships, { first_name: 'Nisha' })!;
  assert.deepEqual([billing_name, billing_mobile], ['Nisha', '9811111111']);
  assert.deepEqual([committee.faults, resident.faults], [[], []]);
});

test("the committee declines a request, edits a tenant from the owner's page, and then has another one", async () => {
  const society = make.society({ name: 'Hill Side' });
  const [free, flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 2 }));
  db.update(Units, flat.id, { status: 3, sq_feet: 850.5 });
  const [asha, omar, ravi, tara, nisha] = ['Asha', 'Omar', 'Ravi', 'Tara', 'Nisha'].map(first_name =>
    make.person({ first_name, last_name: '' }),
  );
  make.admin(society, { person: asha });
  const owner = make.member(society, 'user', { person: omar, unit_id: flat.id, unit_status_id: 1 });
  const tenant = make.member(society, 'user', { person: ravi, unit_id: flat.id, unit_status_id: 3, gst_number: 'G1' });
  const request = make.member(society, 'user', { person: tara, unit_id: free.id, unit_status_id: 1, status: 0 });

  const page = await phoneOf(asha);
  await tap(page, /^Hill Side/, 'Members', /^Tara/, 'Decline', 'YES');
  await sees(page, 'Request declined.');
  await tap(page, 'OK');
  await sees(page, 'Members : 2');
  await page.getByRole('button', { name: /^Tara/ }).waitFor({ state: 'hidden' });
  assert.equal(db.get(Memberships, request.id).status, 3);

  await tap(page, /^Omar.*Owner/);
  await fromMenu(page, 'Edit Rent');
  await fill(page, 'Adult Members Count', '4');
  await tap(page, 'Save', 'OK');
  await sees(page, 'Population: 4');
  assert.deepEqual(
    [db.get(Memberships, owner.id), { ...db.get(Memberships, tenant.id) }],
    [owner, { ...tenant, member_count: 4 }],
  );

  await tap(page, /^Ravi.*Tenant/);
  await fromMenu(page, 'Edit Rent');
  await fill(page, 'First Name', 'Nisha');
  await fill(page, 'Mobile Number', nisha.contact);
  await tap(page, 'Save');
  await sees(page, 'Another name with another number is somebody else.');
  await tap(page, 'OK', 'Back');
  await fromMenu(page, 'Delete Tenant Ravi');
  await tap(page, 'YES');
  await sees(page, 'Member deleted.');
  await tap(page, 'OK', /^Omar.*Owner/);
  await fromMenu(page, 'Edit Rent');
  await fill(page, 'First Name', 'Nisha');
  await fill(page, 'Mobile Number', nisha.contact);
  await tap(page, 'Save', 'OK', /^Nisha.*Tenant/);
  await sees(page, '850.5');
  await fromMenu(page, 'Member History');
  await page.getByRole('button', { name: /^Ravi/ }).waitFor();
  assert.deepEqual([db.find(Memberships, { person_id: nisha.id })!.gst_number, page.faults], ['', []]);
});

test('a member is added from a wing without any, to a home that is free, and found by a search', async () => {
  const society = make.society({ name: 'Palm Court' });
  const [, b] = ['A', 'B'].map(name => make.wing(society, { name, floors: 1, units: 2 }));
  const [taken, rented] = make.unitsOf(b);
  db.update(Units, rented.id, { status: 3 });
  for (const { id: unit_id } of [taken, rented])
    make.member(society, 'user', { first_name: 'Omar', unit_id, unit_status_id: 1 });
  const asha = make.person();
  make.admin(society, { person: asha });

  const page = await phoneOf(asha);
  await tap(page, /^Palm Court/, 'Members', 'Add');
  await toTab(page, 'B');
  assert.equal(await unitsOn(page), '101 Registered, 102 Rented');
  await tap(page, '102 Rented', /^Owner$/);
  await sees(page, 'Owner person already registered on this unit.');
  await tap(page, 'OK', /^Rent$/);
  await fill(page, 'First Name', 'Kavya');
  await fill(page, 'Mobile Number', '9822222222');
  // Typed key by key behind whatever the field holds.
  const billing = page.getByRole('textbox', { name: 'Billing Mobile Number', exact: true });
  await billing.click();
  await billing.pressSequentially('9833333333');
  await tap(page, 'Save', 'OK', 'Search');
  await fill(page, 'Search', 'kav');
  await tap(page, 'Search', 'B 102 Kavya');
  await sees(page, 'Owner Details');
  const { billing_mobile, unit_status_id } = db.find(Memberships, { first_name: 'Kavya' })!;
  // Another server may leave out an empty list.
  const noHistory = { data: { total: 0, unit_status: [], message: 'No past members.' } };
  await page.route('**/memberhistory/all', route => route.fulfill({ json: noHistory }));
  await fromMenu(page, 'Member History');
  await sees(page, 'No past members.');
  await page.getByRole('button', { name: 'Add', exact: true }).waitFor();
  assert.deepEqual([billing_mobile, unit_status_id, page.faults], ['9833333333', 3, []]);
});

test("screens that the server opens give an owner more units and a role, and name a rented unit's owner", async () => {
  const society = make.society({ name: 'Lake View' });
  const [home, , rented] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 3 }));
  db.update(Units, rented.id, { status: 3 });
  const { id } = make.member(society, 'user', {
    person: make.person({ first_name: 'Tara' }),
    unit_id: home.id,
    unit_status_id: 1,
  });
  const asha = make.person();
  const chair = make.admin(society, { person: asha });
  const as = { token: make.enter(chair) };
  const { data } = await make.request('admin', MEMBER_DETAILES_URL, { id }, as);
  const register = ((await make.request('admin', MEMBER_LIST_URL, {}, as)) as MemberRegister).data;
  const screens = {
    MemberMultipleOwner: { data, wings: register.wings_data, members: register.selected_unit, legend: register.legend },
    UserRole: { data },
    OwnerMember: { unit: { unit_id: rented.id, flat_number: 'A 103' } },
  };
  for (const [navigate, params] of Object.entries(screens))
    db.insert(Notifications, { membership_id: chair.id, message: navigate, navigate, data: JSON.stringify(params) });

  const page = await phoneOf(asha);
  await enterSociety(page, /^Lake View/);
  await tap(page, /^Notifications/, 'MemberMultipleOwner', '102 Owner');
  assert.equal(await unitsOn(page), '101 A 101, 102 A 101, 103 Rented');
  await tap(page, 'Save', 'OK', 'Back', 'UserRole', 'Submit');
  await sees(page, 'Select Role');
  await tap(page, 'Ok', /^Role:/);
  await tapOn(page.getByRole('radio', { name: 'Admin' }));
  await tap(page, 'Submit');
  await sees(page, 'Are you sure to assign Admin role to A 101?');
  await tap(page, 'YES', 'OK', 'Back', 'OwnerMember');
  await fill(page, 'First Name', 'Farhan');
  await fill(page, 'Mobile Number', '9844444444');
  await tap(page, 'Save', 'OK');
  await page.getByRole('button', { name: /^Farhan.*A 103.*Owner/ }).waitFor();

  assert.equal(db.find(ExtraUnits, { membership_id: id })!.unit_id, home.id + 1);
  assert.equal(db.find(Memberships, { first_name: 'Tara', role: 'admin' })!.permission_id, 1);
  assert.deepEqual(page.faults, []);
});
