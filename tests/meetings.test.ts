import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { readDocument } from '../server/testing.ts';
import { fill, fromMenu, holdBack, look, namesOf, openJourney, sees, tap, tapOn, unitsOn } from './browser.ts';
import { committeeAndResident } from './community.ts';

const journey = await openJourney();
after(journey.close);

test('a meeting is called, answered by a resident and for a unit, and closed with its result', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await tap(committee, 'Society Meeting', 'Add');
  await fill(committee, 'Name', 'Budget');
  await committee.getByLabel('Meeting Date and Time').fill('2099-04-05T18:30');
  await tap(committee, 'Save', 'OK');

  await tap(resident, 'Reload', 'Society Meetings, 1 unread', /6:30 PM.*Budget/, /^No$/, /^Reason For/);
  await tapOn(resident.getByRole('radio', { name: 'Out of town' }));
  // What has been saved closes no dialog that was opened since.
  const releaseOwn = await holdBack(resident, '**/status/update');
  await tap(resident, /^Reject$/, 'Close', /^Yes$/);
  await releaseOwn();
  await tap(resident, 'OK');
  await sees(resident, 'Accept Request');
  await tap(resident, 'Close');
  await resident.getByRole('button', { name: 'Change Status' }).waitFor();

  await tap(committee, /6:30 PM.*Budget/, 'VIEW PARTICIPANTS');
  assert.match(await unitsOn(committee), /^101 Not going.*, 102 No reply$/);
  await tap(committee, /^101 /);
  await sees(committee, 'Reason: Out of town');
  await tap(committee, 'Close', /^102 /, /^Going$/);
  const release = await holdBack(committee, '**/status/update');
  await tap(committee, 'Accept', 'Close');
  // No other unit can be opened meanwhile.
  await sees(committee, 'Loading...');
  await release();
  await tap(committee, 'OK');
  await committee.getByRole('button', { name: '102 Going' }).waitFor();

  await tap(committee, 'Back', 'Meeting Result');
  await fill(committee, 'Note', 'The budget was passed.');
  await tap(committee, 'Submit', 'OK');
  const [download] = await Promise.all([committee.waitForEvent('download'), tap(committee, 'Download')]);
  assert.equal(download.suggestedFilename(), 'Meeting_05 Apr 2099.pdf');
  const pdf = readDocument(Buffer.concat(await (await download.createReadStream()).toArray()));
  assert.match(pdf.join('|'), /The budget was passed.*1 yes, 1 no/);

  await tap(resident, 'Reload');
  await resident.getByRole('button', { name: 'Change Status' }).waitFor({ state: 'hidden' });
  await sees(resident, 'The budget was passed.');
  await tap(resident, 'Back', 'Back');
  await resident.getByRole('button', { name: 'Society Meetings', exact: true }).waitFor();
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});

test('an announcement rings on a phone in the background, and its OK counts as seen', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await look(resident, false);
  await tap(committee, 'Announcements', 'Add');
  await fill(committee, 'Name', 'No water');
  await fill(committee, 'Description', 'The tank is being cleaned.');
  await tap(committee, 'Save', 'OK');

  const alert = resident.getByRole('alertdialog', { name: 'No water' });
  await alert.getByText('The tank is being cleaned.').waitFor();
  await look(resident, true);
  await tap(resident, 'OK');
  await alert.waitFor({ state: 'hidden' });

  await tap(committee, /^No water/, 'View Status');
  assert.equal(await unitsOn(committee), '101 Seen, 102 Not seen');
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});

test('somebody who is going hears that the meeting is moved: the bell counts it, shows the new date and opens it; then that it is off', async () => {
  const { committee, resident } = await committeeAndResident(journey);
  await tap(committee, 'Society Meeting', 'Add');
  await fill(committee, 'Name', 'Budget');
  await committee.getByLabel('Meeting Date and Time').fill('2099-04-05T18:30');
  await tap(committee, 'Save', 'OK');
  await tap(resident, 'Society Meetings, 1 unread', /6:30 PM.*Budget/, /^Yes$/, 'Accept', 'OK', 'Back', 'Back', 'Back');

  await tap(committee, /6:30 PM.*Budget/);
  await fromMenu(committee, 'Edit');
  await committee.getByLabel('Meeting Date and Time').fill('2099-04-07T19:00');
  await tap(committee, 'Save', 'OK');
  await tap(resident, 'Notifications, 1 unread', /^Changed: Budget.*07 Apr 2099 7:00 PM/);
  await sees(resident, '07 Apr 2099 7:00 PM');
  await resident.getByRole('button', { name: 'Change Status' }).waitFor();

  // As if the meeting had been read for long: what was new stays new until the list is left.
  journey.db.run`update notifications set read_at = '2020-01-01 00:00:00'`;
  const headings = () => namesOf(resident.getByRole('heading', { name: /^(NEW|EARLIER)$/ }));
  await tap(resident, 'Back');
  assert.deepEqual(await headings(), ['NEW']);
  await tap(resident, 'Back', 'Notifications');
  assert.deepEqual(await headings(), ['EARLIER']);

  await tap(resident, 'Back');
  await tap(committee, /7:00 PM.*Budget/);
  await fromMenu(committee, 'Delete');
  await tap(committee, 'YES', 'OK');
  await tap(resident, 'Interaction, 1 unread', 'Society Meetings, 1 unread');
  await sees(resident, 'No meetings yet.');
  await tap(resident, 'Back');
  await resident.getByRole('button', { name: 'Society Meetings', exact: true }).waitFor();
  assert.deepEqual([...committee.faults, ...resident.faults], []);
});
