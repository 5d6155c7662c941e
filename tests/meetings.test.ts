import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { readDocument } from '../server/testing.ts';
import { fill, look, openJourney, tap, unitsOn } from './browser.ts';
import { committeeAndResident } from './community.ts';

const journey = await openJourney();
after(journey.close);

test('a meeting is called, answered by a resident and for a unit, and closed with its result', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await tap(committee, 'Society Meeting');
  await tap(committee, 'Add');
  await fill(committee, 'Name', 'Budget');
  await committee.getByLabel('Meeting Date and Time').fill('2099-04-05T18:30');
  await tap(committee, 'Save');
  await tap(committee, 'OK');

  await tap(resident, 'Reload');
  await tap(resident, 'Society Meetings, 1 unread');
  await tap(resident, /6:30 PM.*Budget/);
  await tap(resident, /^No$/);
  await tap(resident, /^Reason For/);
  await resident.getByRole('radio', { name: 'Out of town' }).click();
  await tap(resident, /^Reject$/);
  await tap(resident, 'OK');
  await resident.getByRole('button', { name: 'Change Status' }).waitFor();

  await tap(committee, /6:30 PM.*Budget/);
  await tap(committee, 'VIEW PARTICIPANTS');
  assert.match(await unitsOn(committee), /^101 Not going.*, 102 No reply$/);
  await tap(committee, /^101 /);
  await committee.getByText('Reason: Out of town').waitFor();
  await tap(committee, 'Close');
  await tap(committee, /^102 /);
  await tap(committee, /^Going$/);
  await tap(committee, 'Accept');
  await tap(committee, 'OK');
  await committee.getByRole('button', { name: '102 Going' }).waitFor();

  await tap(committee, 'Back');
  await tap(committee, 'Meeting Result');
  await fill(committee, 'Note', 'The budget was passed.');
  await tap(committee, 'Submit');
  await tap(committee, 'OK');
  const [download] = await Promise.all([committee.waitForEvent('download'), tap(committee, 'Download')]);
  assert.equal(download.suggestedFilename(), 'Meeting_05 Apr 2099.pdf');
  const pdf = readDocument(Buffer.concat(await (await download.createReadStream()).toArray()));
  assert.match(pdf.join('|'), /The budget was passed.*1 yes, 1 no/);

  await tap(resident, 'Reload');
  await resident.getByRole('button', { name: 'Change Status' }).waitFor({ state: 'hidden' });
  await resident.getByText('The budget was passed.').waitFor();
  await tap(resident, 'Back');
  await tap(resident, 'Back');
  await resident.getByRole('button', { name: 'Society Meetings', exact: true }).waitFor();
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});

test('an announcement rings on a phone in the background, and its OK counts as seen', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await look(resident, false);
  await tap(committee, 'Announcements');
  await tap(committee, 'Add');
  await fill(committee, 'Name', 'No water');
  await fill(committee, 'Description', 'The tank is being cleaned.');
  await tap(committee, 'Save');
  await tap(committee, 'OK');

  const alert = resident.getByRole('alertdialog', { name: 'No water' });
  await alert.getByText('The tank is being cleaned.').waitFor();
  await look(resident, true);
  await tap(resident, 'OK');
  await alert.waitFor({ state: 'hidden' });

  await tap(committee, /^No water/);
  await tap(committee, 'View Status');
  assert.equal(await unitsOn(committee), '101 Seen, 102 Not seen');
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});
