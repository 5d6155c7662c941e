import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { fill, holdBack, openJourney, sees, tap, tapOn, unitsOn } from './browser.ts';
import { committeeAndResident } from './community.ts';

const journey = await openJourney();
after(journey.close);

test('a poll is opened, a resident votes, and both read the result once it is closed', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await tap(committee, 'Voting');
  await sees(committee, 'No polls yet');
  await tap(committee, 'Add');
  await fill(committee, 'Name', 'Colour of the gate');
  await committee.getByLabel('Closing Date').fill('2099-04-05');
  await tap(committee, /^Participate Type/);
  await tapOn(committee.getByRole('radio', { name: 'Society Members' }));
  await tapOn(committee.getByRole('radio', { name: 'Open' }));
  await fill(committee, 'Option 1', 'Red');
  await fill(committee, 'Option 2', 'Blue');
  await tap(committee, 'Save', 'OK');

  await tap(resident, 'Reload', 'Voting, 1 unread', /^Colour.*Pending/);
  await resident.getByRole('radio', { name: 'Blue' }).waitFor();
  await tap(resident, 'Back', 'Back', /^Voting$/, /^Colour.*Pending/);
  await tapOn(resident.getByRole('radio', { name: 'Blue' }));
  await fill(resident, 'Remarks', 'Like the sky');
  await tap(resident, /^Vote$/);
  await sees(resident, 'Your Vote : Blue');
  const release = await holdBack(resident, '**/poll/save');
  await tap(resident, 'YES');
  // Another colour would look like the vote that is being saved.
  const red = resident.getByRole('radio', { name: 'Red' });
  await red.click({ force: true });
  assert.equal(await red.isChecked(), false);
  await release();
  await tap(resident, 'OK', /^Colour.*Voted/);
  await sees(resident, 'Thank you for submitting your vote.');

  await tap(committee, 'Details', 'View Participants');
  await committee
    .getByRole('group', { name: 'Units' })
    .getByText(/101Voted.*102Not voted/)
    .waitFor();
  await tap(committee, 'Back', 'Close Voting', 'YES', 'OK');
  await sees(committee, 'Blue1/1100.00%');
  await tap(committee, 'Back');
  await committee.getByRole('button', { name: /^Colour.*Closed/ }).waitFor();

  await tap(resident, 'Reload', 'View Result');
  await sees(resident, /A 101 Ravi Rao.*Blue.*Remark: Like the sky/);
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});

test('an event is announced, answered by a resident and for a unit, and counted', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await tap(committee, 'Event', 'Add');
  await fill(committee, 'Name', 'Holi');
  await committee.getByLabel('Event Date').fill('2099-03-10T10:00');
  await tap(committee, 'Save', 'OK');

  await tap(resident, 'Reload', 'Event, 1 unread');
  await sees(resident, 'Holi');
  await tap(resident, 'Back', /^Event$/, /^Holi/, 'Yes');
  await fill(resident, 'How many persons attend?', '3');
  await tap(resident, 'Save', 'OK');
  await resident.getByRole('button', { name: /Going\?\s+Yes/ }).waitFor();

  await tap(committee, /^Holi/);
  assert.equal(await unitsOn(committee), '101 Going, 102 No reply');
  await tap(committee, /^102 /);
  await sees(committee, 'Flat Number : A 102');
  await fill(committee, 'How many persons attend?', '2');
  await tap(committee, 'Save', 'OK');
  await sees(committee, '(5)');

  await tap(resident, /^Holi/, /^No$/);
  await resident.getByRole('button', { name: /Going\?\s+No/ }).waitFor();
  await tap(committee, 'Back');
  await sees(committee, 'Total : 2');
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});
