import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { DOCUMENT_SAVE_URL, DOCUMENT_USER_SAVE_URL } from '../protocol/facilities/documents.ts';
import type { Membership } from '../server/core/records.ts';
import { ServiceProviders } from '../server/facilities/service-provider-records.ts';
import { notify } from '../server/core/notify.ts';
import { fill, openJourney, tap } from './browser.ts';

const { db, request, phone, close, ...make } = await openJourney();
after(close);

function society() {
  const made = make.society();
  const units = make.unitsOf(make.wing(made, { name: 'A', floors: 1, units: 2 }));
  const [ravi, meera] = ['Ravi', 'Meera'].map((first_name, at) =>
    make.member(made, 'user', { person: make.person({ first_name }), unit_id: units[at].id, unit_status_id: 1 }),
  );
  return { chair: make.admin(made), ravi, meera };
}

async function taps(page: Page, ...names: (string | RegExp)[]) {
  for (const name of names) await tap(page, name);
  return page;
}
const open = async ({ person_id }: Membership, ...names: (string | RegExp)[]) =>
  taps(await phone({ primary_token: make.signIn({ id: person_id! }), primary_user: '{}' }), ...names);
const enter = (member: Membership, ...names: string[]) => open(member, /^Green Meadows/, ...names);

/** As a text it would also match "Book" and "Cook". */
const ok = /^OK$/;
const sees = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true }).last().waitFor();
const toTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

async function choose(page: Page, picker: string, name: string) {
  await tap(page, new RegExp(`^${picker}:`));
  const search = page.getByRole('dialog').getByRole('textbox');
  await page.getByRole('dialog').waitFor();
  if (await search.count()) await search.fill(name);
  await page.getByRole('radio', { name, exact: true }).click();
}

async function attach(page: Page, button: string, file: Parameters<Page['setInputFiles']>[1]) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, button)]);
  await chooser.setFiles(file);
}

test('a resident books the hall for three days, the committee confirms, and a neighbour finds them taken', async () => {
  const { chair, ravi, meera } = society();
  const committee = await enter(chair, 'Interaction', 'Society Resources', 'Add');
  await sees(committee, /^No resources yet/);
  await tap(committee, 'Add');
  await fill(committee, 'Name', 'Hall');
  await fill(committee, 'Amount', '2500');
  await taps(committee, 'Save', ok);

  const toCalendar = ['Interaction', 'Society Resources', 'Add', 'Hall', 'Book Now', 'Next month'];
  const resident = await enter(ravi, ...toCalendar);
  await taps(resident, /^1 \w+ \d{4}/, /^3 \w+ \d{4}/, 'Save', ok);

  await taps(committee, 'Back', /Hall booked by A 101/, 'Confirm', 'YES', ok);
  await sees(committee, /^Confirmed$/);
  await taps(resident, 'Reload', /^01 .* - 03 .*Confirmed/);
  await sees(resident, '₹ 2500');
  await sees(resident, 'Confirmed By');
  assert.equal(await resident.getByRole('button', { name: 'Cancel' }).count(), 0);

  const neighbour = await enter(meera, ...toCalendar);
  await tap(neighbour, /^2 .*, booked$/);
  await sees(neighbour, 'Already booked');
  assert.equal(await neighbour.getByLabel(/, booked$/).count(), 3);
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
  await committee.getByRole('switch', { name: 'Is this document public?' }).click();
  const file = (content: string) => ({ name: 'laws.pdf', mimeType: 'application/pdf', buffer: Buffer.from(content) });
  await attach(committee, 'Choose Document', file('<html>'));
  await sees(committee, 'laws.pdf is attached.');
  await tap(committee, 'Save');
  await sees(committee, 'Files of this kind are not accepted.');
  await tap(committee, ok);
  await attach(committee, 'Choose Document', file('%PDF-1.4 laws'));
  await taps(committee, 'Save', ok);
  await sees(committee, /^Public$/);
  await toTab(committee, 'User');
  await taps(committee, /^102 .*Doc - 1/, 'Deed');

  const resident = await enter(ravi, 'My Building', 'Documents');
  await sees(resident, 'Bye-laws');
  assert.equal(await resident.getByRole('listitem').filter({ visible: true }).count(), 1);
  await tap(resident, 'Bye-laws');
  const [opened] = await Promise.all([resident.context().waitForEvent('request'), tap(resident, 'Download')]);
  assert.equal(await (await fetch(opened.url())).text(), '%PDF-1.4 laws');
});

test('the committee adds a number and a vendor, and every tab follows the search', async () => {
  const committee = await enter(society().chair, 'Emergency Directory', 'Add');
  await fill(committee, 'Name', 'Lift Helpline');
  await fill(committee, 'Number', '1800123');
  await taps(committee, 'Save', ok);
  await committee.getByRole('button', { name: 'Call Lift Helpline' }).waitFor();
  await toTab(committee, 'Vendor');
  await sees(committee, /^No vendors/);
  await tap(committee, 'Add');
  await choose(committee, 'Category', 'Plumber');
  await fill(committee, 'Name', 'Mahesh');
  await fill(committee, 'Contact Number', '9400000001');
  await taps(committee, 'Save', ok);
  await committee.getByRole('button', { name: 'Call Mahesh' }).waitFor();
  await fill(committee, 'Search', 'lift');
  await sees(committee, 'Nothing matches your search.');
  await toTab(committee, 'Emergency');
  await sees(committee, 'Lift Helpline');
});

const picture = join(import.meta.dirname, '../app/assets/icon.png');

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
    await attach(seller, 'Add photo', picture);
    await seller.getByRole('button', { name: `Remove photo ${number}` }).waitFor();
  }
  await taps(seller, 'Save', ok);

  const buyer = await open(meera, 'Menu', 'Classified', /^Sofa.*Panaji/, 'Next photo');
  await sees(buyer, 'Photo 2 of 3');
  await tap(buyer, "I'm Interested");
  await fill(buyer, 'Name', 'Meera');
  await fill(buyer, 'Contact', '9811111111');
  await taps(buyer, 'Save', ok);

  await tap(seller, "I'm Interested");
  await sees(seller, '9811111111');
  await taps(seller, 'Back', /^Sofa/, 'Menu');
  await seller.getByRole('menuitem', { name: 'Edit' }).click();
  await seller.route('**/image/delete', route => route.abort());
  await taps(seller, 'Remove photo 3', ok);
  await seller.unroute('**/image/delete');
  await tap(seller, 'Remove photo 3');
  await seller.getByRole('button', { name: 'Remove photo 3' }).waitFor({ state: 'detached' });
  await taps(seller, 'Save', ok, /^Sofa/);
  await sees(seller, 'Photo 1 of 2');
});

test('a notification opens the registration of a service, which is stored with its logo', async () => {
  const { ravi } = society();
  const notice = { kind: 1, subject: 'Offer a service', message: '', route: 'UserServiceRegister' } as const;
  make.transaction(work => notify(work, [ravi.id], notice));
  const page = await open(ravi, /^Notifications/, /Offer a service/);
  await choose(page, 'Service', 'Cook');
  await attach(page, 'Choose Logo', picture);
  await page.getByLabel('The chosen picture').waitFor();
  await fill(page, 'Shop Name/Company Name/Person Name', 'Tiffins');
  await fill(page, 'First Name', 'Ravi');
  await fill(page, 'Mobile Number', '9811111111');
  await choose(page, 'State', 'Goa');
  await choose(page, 'City', 'Panaji');
  await taps(page, 'Register', ok);
  const { company_name, city_id, image } = db.find(ServiceProviders, { person_id: ravi.person_id })!;
  assert.deepEqual([company_name, city_id, image.endsWith('.jpg')], ['Tiffins', 30_001, true]);
});
