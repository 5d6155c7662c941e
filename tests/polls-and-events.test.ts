import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { fill, openJourney, tap, unitsOn } from './browser.ts';
import { committeeAndResident } from './community.ts';

const journey = await openJourney();
after(journey.close);

test('a poll is opened, a resident votes, and both read the result once it is closed', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await tap(committee, 'Voting');
  await committee.getByText('No polls yet').waitFor();
  await tap(committee, 'Add');
  await fill(committee, 'Name', 'Colour of the gate');
  await committee.getByLabel('Closing Date').fill('2099-04-05');
  await tap(committee, /^Participate Type/);
  await committee.getByRole('radio', { name: 'Society Members' }).click();
  await committee.getByRole('radio', { name: 'Open' }).click();
  await fill(committee, 'Option 1', 'Red');
  await fill(committee, 'Option 2', 'Blue');
  await tap(committee, 'Save');
  await tap(committee, 'OK');

  await tap(resident, 'Reload');
  await tap(resident, 'Voting, 1 unread');
  await tap(resident, /^Colour.*Pending/);
  await resident.getByRole('radio', { name: 'Blue' }).waitFor();
  await tap(resident, 'Back');
  await tap(resident, 'Back');
  await tap(resident, /^Voting$/);
  await tap(resident, /^Colour.*Pending/);
  await resident.getByRole('radio', { name: 'Blue' }).click();
  await fill(resident, 'Remarks', 'Like the sky');
  await tap(resident, /^Vote$/);
  await resident.getByText('Your Vote : Blue').waitFor();
  await tap(resident, 'YES');
  await tap(resident, 'OK');
  await tap(resident, /^Colour.*Voted/);
  await resident.getByText('Thank you for submitting your vote.').waitFor();

  await tap(committee, 'Details');
  await tap(committee, 'View Participants');
  await committee
    .getByRole('group', { name: 'Units' })
    .getByText(/101Voted.*102Not voted/)
    .waitFor();
  await tap(committee, 'Back');
  await tap(committee, 'Close Voting');
  await tap(committee, 'YES');
  await tap(committee, 'OK');
  await committee.getByText('Blue1/1100.00%').waitFor();
  await tap(committee, 'Back');
  await committee.getByRole('button', { name: /^Colour.*Closed/ }).waitFor();

  await tap(resident, 'Reload');
  await tap(resident, 'View Result');
  await resident.getByText(/A 101 Ravi Rao.*Blue.*Remark: Like the sky/).waitFor();
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});

test('an event is announced, answered by a resident and for a unit, and counted', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await tap(committee, 'Event');
  await tap(committee, 'Add');
  await fill(committee, 'Name', 'Holi');
  await committee.getByLabel('Event Date').fill('2099-03-10T10:00');
  await tap(committee, 'Save');
  await tap(committee, 'OK');

  await tap(resident, 'Reload');
  await tap(resident, 'Event, 1 unread');
  await resident.getByText('Holi').waitFor();
  await tap(resident, 'Back');
  await tap(resident, /^Event$/);
  await tap(resident, /^Holi/);
  await tap(resident, 'Yes');
  await fill(resident, 'How many persons attend?', '3');
  await tap(resident, 'Save');
  await tap(resident, 'OK');
  await resident.getByRole('button', { name: /Going\?\s+Yes/ }).waitFor();

  await tap(committee, /^Holi/);
  assert.equal(await unitsOn(committee), '101 Going, 102 No reply');
  await tap(committee, /^102 /);
  await committee.getByText('Flat Number : A 102').waitFor();
  await fill(committee, 'How many persons attend?', '2');
  await tap(committee, 'Save');
  await tap(committee, 'OK');
  await committee.getByText('(5)').waitFor();

  await tap(resident, /^Holi/);
  await tap(resident, /^No$/);
  await resident.getByRole('button', { name: /Going\?\s+No/ }).waitFor();
  await tap(committee, 'Back');
  await committee.getByText('Total : 2').waitFor();
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});
