import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { DOCUMENT_SAVE_URL, DOCUMENT_USER_SAVE_URL } from '../protocol/facilities/documents.ts';
import { uncheckedRoute } from '../protocol/routes.ts';
import { dayOf } from '../server/core/clock.ts';
import { notify } from '../server/core/messages/notify.ts';
import type { Membership } from '../server/core/society/records.ts';
import { ServiceProviders } from '../server/facilities/service-provider-records.ts';
import { attach, choose, countOf, fill, fromMenu, openJourney, picture, sees, tap, tapOn, toTab } from './browser.ts';
import type { Name } from './trails.ts';

const { db, request, phoneOf, close, ...make } = await openJourney();
after(close);

function society() {
  const made = make.society();
  const units = make.unitsOf(make.wing(made, { name: 'A', floors: 1, units: 2 }));
  const [ravi, meera] = ['Ravi', 'Meera'].map((first_name, at) =>
    make.member(made, 'user', { person: make.person({ first_name }), unit_id: units[at].id, unit_status_id: 1 }),
  );
  return { chair: make.admin(made), ravi, meera };
}

async function open(member: Membership, ...names: Name[]) {
  const page = await phoneOf(member);
  await tap(page, ...names);
  return page;
}
const enter = (member: Membership, ...names: string[]) => open(member, /^Green Meadows/, ...names);

test('a resident books the hall for three days, the committee confirms, and a neighbour finds them taken', async () => {
  const { chair, ravi, meera } = society();
  const committee = await enter(chair, 'Interaction', 'Society Resources', 'Add');
  await sees(committee, /^No resources yet/);
  await tap(committee, 'Add');
  await fill(committee, 'Name', 'Hall');
  await fill(committee, 'Amount', '2500');
  await tap(committee, 'Save', 'OK');

  const toCalendar = ['Interaction', 'Society Resources', 'Add', 'Hall', 'Book Now', 'Next month'];
  const resident = await enter(ravi, ...toCalendar);
  await tap(resident, /^1 \w+ \d{4}/, /^3 \w+ \d{4}/);
  db.run`update resources set amount = 300000`;
  await tap(resident, 'Save');
  await sees(resident, /price of Hall has changed to Rs 3000.00/);
  await tap(resident, 'OK');
  await sees(resident, /3000$/);
  await tap(resident, 'Save', 'OK');
  await sees(resident, dayOf(make.now()));

  await tap(committee, 'Back', /Hall booked by A 101/, 'Confirm', 'YES', 'OK');
  await sees(committee, /^Confirmed$/);
  await tap(resident, 'Reload', /^01 .* - 03 .*Confirmed/);
  await sees(resident, '₹ 3000', 'Confirmed By');
  assert.equal(await countOf(resident.getByRole('button', { name: 'Cancel' })), 0);

  const neighbour = await enter(meera, ...toCalendar);
  await tap(neighbour, /^2 .*, booked$/);
  await sees(neighbour, 'Already booked');
  assert.equal(await countOf(neighbour.getByLabel(/, booked$/)), 3);
});

test("the committee uploads a PDF; a resident opens it, and gets neither a private one nor another unit's", async () => {
  const { chair, ravi, meera } = society();
  const other = { attachment: new File(['%PDF-1.4'], 'other.pdf') };
  const token = make.enter(chair);
  await request('admin', DOCUMENT_SAVE_URL, { ...other, name: 'Legal advice', category_id: 1 }, { token });
  const deed = { ...other, name: 'Deed', category_id: 101, unit_id: meera.unit_id };
  await request('admin', DOCUMENT_USER_SAVE_URL, deed, { token });

  const committee = await enter(chair, 'My Building', 'Documents', 'Add');
  await fill(committee, 'Name', 'Bye-laws');
  await choose(committee, 'Category', 'Minutes');
  await tapOn(committee.getByRole('switch', { name: 'Is this document public?' }));
  const file = (content: string) => ({ name: 'laws.pdf', mimeType: 'application/pdf', buffer: Buffer.from(content) });
  await attach(committee, file('<html>'), 'Choose Document');
  await sees(committee, 'laws.pdf is attached.');
  await tap(committee, 'Save');
  await sees(committee, /Files of this kind are not accepted/);
  await tap(committee, 'OK');
  await attach(committee, file('%PDF-1.4 laws'), 'Choose Document');
  await tap(committee, 'Save', 'OK');
  await sees(committee, /^Public$/);
  await toTab(committee, 'User');
  await tap(committee, /^102 .*Doc - 1/, 'Deed');

  const resident = await enter(ravi, 'My Building', 'Documents');
  await sees(resident, 'Bye-laws');
  assert.equal(await countOf(resident.getByRole('listitem').filter({ visible: true })), 1);
  await tap(resident, 'Bye-laws');
  const [opened] = await Promise.all([resident.context().waitForEvent('request'), tap(resident, 'Download')]);
  assert.equal(await (await fetch(opened.url())).text(), '%PDF-1.4 laws');
});

test('the committee adds a number and a vendor, and every tab follows the search', async () => {
  const committee = await enter(society().chair, 'Emergency Directory', 'Add');
  await fill(committee, 'Name', 'Lift Helpline');
  await fill(committee, 'Number', '1800123');
  await tap(committee, 'Save', 'OK');
  await committee.getByRole('button', { name: 'Call Lift Helpline' }).waitFor();
  await toTab(committee, 'Vendor');
  await sees(committee, /^No vendors/);
  await tap(committee, 'Add');
  await choose(committee, 'Category', 'Plumber');
  await fill(committee, 'Name', 'Mahesh');
  await fill(committee, 'Contact Number', '9400000001');
  await tap(committee, 'Save', 'OK');
  await committee.getByRole('button', { name: 'Call Mahesh' }).waitFor();
  await fill(committee, 'Search', 'lift');
  await sees(committee, 'Nothing matches your search.');
  await toTab(committee, 'Emergency');
  await sees(committee, 'Lift Helpline');
});

test("a post with photos, a neighbour's interest, and an edit that removes one photo", async () => {
  const { ravi, meera } = society();
  const seller = await open(ravi, 'Menu', 'Classified');
  await toTab(seller, 'My List');
  await tap(seller, 'Add');
  await choose(seller, 'Type', 'Sell');
  await choose(seller, 'Category', 'Furniture');
  await fill(seller, 'Title', 'Sofa');
  await fill(seller, 'Price', '8500');
  await choose(seller, 'State', 'Goa');
  await choose(seller, 'City', 'Panaji');
  for (const number of [1, 2, 3]) {
    await attach(seller, picture, 'Add photo');
    await seller.getByRole('button', { name: `Remove photo ${number}` }).waitFor();
  }
  await tap(seller, 'Save', 'OK');

  const buyer = await open(meera, 'Menu', 'Classified', /^Sofa.*Panaji/, 'Next photo');
  await sees(buyer, 'Photo 2 of 3');
  await tap(buyer, "I'm Interested");
  await fill(buyer, 'Name', 'Meera');
  await fill(buyer, 'Contact', '9811111111');
  await tap(buyer, 'Save', 'OK');

  await tap(seller, "I'm Interested");
  await sees(seller, '9811111111');
  await tap(seller, 'Back', /^Sofa/);
  await fromMenu(seller, 'Edit');
  await seller.route('**/image/delete', route => route.abort());
  await tap(seller, 'Remove photo 3', 'OK');
  await seller.unroute('**/image/delete');
  const { x, y } = (await seller.getByRole('button', { name: 'Remove photo 1' }).boundingBox())!;
  await seller.mouse.click(x + 9, y + 9);
  await seller.getByRole('button', { name: 'Remove photo 3' }).waitFor({ state: 'detached' });
  // The second half of a double tap meets the next photo, which has moved up.
  await seller.mouse.down({ clickCount: 2 });
  await seller.mouse.up({ clickCount: 2 });
  await tap(seller, 'Save', 'OK', /^Sofa/);
  await sees(seller, 'Photo 1 of 2');
});

test('a notification opens the registration of a service, which is stored with its logo', async () => {
  const { ravi } = society();
  const notice = { kind: 1, subject: 'Offer a service', message: '', route: uncheckedRoute('UserServiceRegister') };
  make.transaction(work => notify(work, [ravi.id], notice));
  const page = await open(ravi, /^Notifications/, /Offer a service/);
  await choose(page, 'Service', 'Cook');
  await attach(page, picture, 'Picture');
  await attach(page, picture, 'The chosen picture');
  await fill(page, 'Shop Name/Company Name/Person Name', 'Tiffins');
  await fill(page, 'First Name', 'Ravi');
  await fill(page, 'Mobile Number', '9811111111');
  await choose(page, 'State', 'Goa');
  await choose(page, 'City', 'Panaji');
  await tap(page, 'Register', 'OK');
  const { company_name, city_id, image } = db.find(ServiceProviders, { person_id: ravi.person_id })!;
  assert.deepEqual([company_name, city_id, image.endsWith('.jpg')], ['Tiffins', 30_001, true]);
});
