import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { addMessage, addTicket } from '../server/community/ticket-records.ts';
import type { Person } from '../server/core/society/records.ts';
import { StaffLinks } from '../server/security/staff-records.ts';
import {
  attach,
  choose,
  fill,
  holdBack,
  namesOf,
  openJourney,
  picture,
  recordBodies,
  sees,
  settle,
  tap,
  tapOn,
  tick,
} from './browser.ts';

const { phoneOf, close, ...make } = await openJourney();
after(close);

/** Picks a picture and looks at it in the preview. */
async function pickPicture(page: Page, ...names: string[]) {
  await attach(page, picture, 'Choose Image', ...names);
  await tap(page, 'The chosen picture', /^Close$/);
}

/** Waits until a message's picture has come from this folder. */
const seePicture = (page: Page, folder: string) => page.locator(`img[src*="${folder}"]`).waitFor({ state: 'attached' });

function setUp() {
  const society = make.society();
  const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 1 }));
  const [asha, nisha, salim] = ['Asha', 'Nisha', 'Salim'].map(first_name => make.person({ first_name, last_name: '' }));
  const admin = make.admin(society, { person: asha });
  make.member(society, 'user', { person: nisha, unit_id: flat.id, unit_status_id: 1 });
  return { society, admin, asha, nisha, salim, worker: make.member(society, 'worker', { person: salim }) };
}

async function enter(person: Person, ...names: (string | RegExp)[]) {
  const page = await phoneOf(person);
  await tap(page, /Green Meadows/, ...names);
  return page;
}

test('a resident complains with a picture; the committee assigns, answers and closes', async () => {
  const { asha, nisha } = setUp();
  const [resident, committee] = await Promise.all([enter(nisha, 'Complains', 'Add'), enter(asha)]);
  await fill(resident, 'Complain Name', 'Leaking pipe');
  await choose(resident, 'Category', 'Plumbing');
  await fill(resident, 'Description', 'It drips.');
  await pickPicture(resident);
  await tap(resident, 'Save', 'OK', /^Leaking pipe/);
  await fill(resident, 'Write a message', 'Thank you');
  // The first poll fails, which must neither show an alert nor end the polling.
  await resident.route('**/message/new', route => route.fulfill({ json: { error: true, message: 'Busy' } }), {
    times: 1,
  });

  await tap(committee, 'Complains', 'Assign Complain');
  await tick(committee, 'Workers', 'Salim');
  await tap(committee, 'Save', 'OK', /^Leaking pipe.*Assign To: Salim/);
  await seePicture(committee, '/uploads/complaints/');
  await fill(committee, 'Write a message', 'Salim is coming.');
  // It arrives, and its response is lost. The switch goes to the same address.
  await committee.route('**/message/save', route => route.fetch().then(() => route.abort()), { times: 4 });
  await tap(committee, 'Send', 'OK');
  await tapOn(committee.getByRole('switch', { name: 'Public' }));
  await committee.getByRole('switch', { name: 'Public', checked: true }).waitFor();
  await tap(committee, 'Send');
  await sees(committee, /has arrived after all/);
  await tap(committee, 'OK');

  await sees(resident, 'Salim is coming.');
  await resident.route('**/message/save', route => route.abort(), { times: 4 });
  await tap(resident, 'Send', 'OK', 'Send');
  const messages = resident.getByRole('listitem').filter({ visible: true });
  await messages.getByText('Thank you').waitFor();
  assert.deepEqual(
    (await namesOf(messages)).map(text => /It drips|Salim is coming|Thank you/.exec(text)?.[0]).filter(Boolean),
    ['It drips', 'Salim is coming', 'Thank you'],
  );

  await tap(committee, /^Status: New/);
  await choose(committee, 'Status', 'Closed');
  await tap(committee, 'Save', 'OK');
  await sees(committee, 'No open complaints.');
  await tap(resident, 'Reload');
  await sees(resident, 'Complain Closed.');
  assert.deepEqual([...resident.faults, ...committee.faults], []);
});

test('a task is given, the worker reports with a picture, and its status changes', async () => {
  const { society, asha, salim, worker } = setUp();
  make.db.insert(StaffLinks, { society_id: society.id, membership_id: worker.id, kind: 'staff', first_name: 'Salim' });
  const committee = await enter(asha, 'Interaction', 'Tasks', 'Add');
  await fill(committee, 'Task Name', 'Clean the tanks');
  await fill(committee, 'Description', 'Both of them.');
  await choose(committee, 'Category', 'Housekeeping');
  await choose(committee, 'Sub Type', 'Water tank cleaning');
  await tap(committee, /^Assign User/);
  await tick(committee, 'Workers', 'Salim');
  // The second half of a double tap meets the task's "Save".
  await committee.getByRole('button', { name: 'Save' }).filter({ visible: true }).last().dblclick();
  await tap(committee, 'Assign User(s): Salim');
  await committee.getByRole('button', { name: 'Remove Salim' }).waitFor();
  await tap(committee, 'Back', 'Save', 'OK', /^Clean the tanks.*Assign To: Salim/);

  const staff = await enter(salim);
  await sees(staff, 'My Jobs');
  await tap(staff, /^Green Meadows$/, 'Tasks', /^Clean the tanks/);
  await choose(staff, 'Status', 'In Progress');
  await fill(staff, 'Write a message', 'The first is done.');
  await pickPicture(staff, 'Gallery');
  const release = await holdBack(staff, '**/message/save');
  await tap(staff, 'Send');
  // The form is emptied after the answer, with what was chosen meanwhile.
  assert.ok(await staff.getByRole('button', { name: 'Status: In Progress' }).isDisabled());
  await release();
  await sees(staff, 'Status: In Progress');

  await sees(committee, 'The first is done.');
  await seePicture(committee, '/storage/task/');
  await tap(committee, 'Reload');
  await fill(committee, 'Write a message', 'A draft');
  await tap(committee, /^Status: In Progress.*Priority/);
  await committee.getByRole('button', { name: 'Sub Type: Water tank cleaning' }).waitFor();
  assert.equal(await committee.getByRole('textbox', { name: 'Description' }).inputValue(), 'Both of them.');
  assert.deepEqual([...staff.faults, ...committee.faults], []);
});

test('a list that opens anew finds the proposal, whose thread waits for a slow poll but not for a lost one', async () => {
  const { admin, asha } = setUp();
  const writer = { db: make.db, now: '2026-03-05 16:07:00', member: admin };
  const proposal = addTicket(writer, { kind: 'proposal', name: 'Solar panels', category_id: 201 });
  const page = await enter(asha, 'Interaction', 'Proposal', 'Filter');
  await choose(page, 'Prority', 'High');
  await tap(page, 'Filter', 'Filter', 'Go');
  await sees(page, 'No open proposals match the filter.');
  await tap(page, 'Back', 'Proposal');

  await holdBack(page, '**/message/new');
  const polls = recordBodies(page, '/message/new');
  await page.clock.install();
  await tap(page, /^Solar panels/);
  await sees(page, 'Write a message');
  await page.clock.runFor(21_000);
  await settle(page);
  assert.equal(polls.length, 1);

  addMessage(writer, proposal, 'Three quotations');
  await page.clock.runFor(20_000);
  await sees(page, 'Three quotations');
  assert.deepEqual(page.faults, []);
});
