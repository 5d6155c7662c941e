/*
 * Checks announcements and society rules from end to end: who is notified, who can list and open
 * an item, what is refused, and how edits, deletions, alerts and reminders alter files and read
 * marks. Each test builds its own society with `setUpResidents`, so no notifications carry over
 * from one to the next. Requests that are expected to fail go through `attempt`, which gives the
 * refusal back as a value to compare.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  ANNOUNCEMENT_ALERT_ANSWER_URL,
  ANNOUNCEMENT_ALERT_URL,
  ANNOUNCEMENT_DELETE_URL,
  ANNOUNCEMENT_DETAILS_URL,
  ANNOUNCEMENT_LIST_URL,
  ANNOUNCEMENT_REMINDER_URL,
  ANNOUNCEMENT_VIEW_STATISTICS_URL,
} from '../../protocol/community/announcements.ts';
import { RULE_DELETE_URL, RULE_LIST_URL, RULE_SAVE_URL } from '../../protocol/community/rules.ts';
import { defaultMaps } from '../../protocol/permissions.ts';
import { browserToken, type PushMessage } from '../../protocol/push.ts';
import { unreadOf } from '../core/messages/notify.ts';
import { MemberPermissions } from '../core/society/records.ts';
import { attempt } from '../testing.ts';
import { setUpResidents } from './announcements.testing.ts';

test('an announcement reaches exactly those whom it is for', async () => {
  const { request, announce, notified, as, adminOfB, a, b } = setUpResidents();
  // Bela is reached through either wing, as she owns B 101 and also A 103. The only tenant, Tara,
  // lives in wing A, so wing B with type 3 reaches nobody. Wasim appears nowhere because his
  // membership is still waiting.
  const cases: [wings: number[], types: number[], residents: string[]][] = [
    [
      [a.id, b.id],
      [1, 3],
      ['Anil', 'Lata', 'Tara', 'Bela'],
    ],
    [[a.id], [1], ['Anil', 'Lata', 'Bela']],
    [[a.id], [3], ['Tara']],
    [[b.id], [1, 3], ['Bela']],
    [[b.id], [3], []],
  ];
  for (const [wing_id, types, residents] of cases) {
    // The name differs for each case, so `notified` finds only the notifications of this one.
    const name = `For ${wing_id} and ${types}`;
    const { id } = await announce({ name, wing_id, types });
    assert.deepEqual(notified(name), residents, name);
    // Those who were notified must be the same as those who can read the item, so the expected
    // residents serve for both checks.
    const readers = (['Anil', 'Lata', 'Tara', 'Bela'] as const).map(
      who => ['user', as(who), residents.includes(who)] as const,
    );
    for (const [role, session, maySee] of [
      ...readers,
      ['admin', { token: adminOfB }, wing_id.includes(b.id)] as const,
    ]) {
      const list = await request(role, ANNOUNCEMENT_LIST_URL, {}, session);
      const details = await attempt(request(role, ANNOUNCEMENT_DETAILS_URL, { id }, session));
      // The list and the details page must agree: an item that is missing from the list can't be
      // opened by its id either.
      assert.deepEqual([list.data.some(row => row.id === id), !details.error], [maySee, maySee], name);
    }
  }
});

test('somebody with two homes hears an announcement once, and finds it in the list of each', async () => {
  const { pushes, signIn, people, lives, announce, notified, b102 } = setUpResidents();
  const person_id = people.Anil.person_id!;
  // A second membership for the same person, which gives Anil two notifications for each
  // announcement but only one push.
  lives(b102, 'Anil', { person_id });
  signIn({ id: person_id }, `${browserToken}anil`);
  const heard: string[] = [];
  pushes.listen(`${browserToken}anil`, ({ title }) => heard.push(title));
  // The repeated name shows that two separate announcements are both heard, even when their titles
  // are equal.
  for (const name of ['Water', 'Gas', 'Gas']) await announce({ name });
  assert.deepEqual(heard, ['Water', 'Gas', 'Gas']);
  // The second Anil comes last because `notified` sorts by membership id, and that membership was
  // created after the others.
  assert.deepEqual(notified('Water'), ['Anil', 'Lata', 'Tara', 'Bela', 'Anil']);
});

test('members who may not see announcements are not notified of them', async () => {
  const { db, home, announce, notified } = setUpResidents();
  // Switches `md10` off for member type 1, the owners. Tenants keep the default, which leaves Tara
  // as the only one notified.
  const data = JSON.stringify({ ...defaultMaps.user, md10: 0 });
  db.insert(MemberPermissions, { society_id: home.id, unit_status_id: 1, data });
  await announce();
  assert.deepEqual(notified('Water'), ['Tara']);
});

test('an announcement that is invalid, or beyond a wing limit, is refused', async () => {
  const { request, announce, invite, notified, adminOfB, b } = setUpResidents();
  const { id } = await announce({ name: 'For all' });
  // Type 2 is not among the addressed types, and February has no 30th. An announcement's id can't
  // be used to save a meeting. The committee member of wing B fails in two ways: the default body
  // names wing A, which is not on offer to them, and with wing B alone the stored item is still
  // for wing A too.
  const refusals = [
    [await attempt(announce({ name: ' ' })), /Name is required/],
    [await attempt(announce({ wing_id: [] })), /Wing: please choose at least one/],
    [await attempt(announce({ types: [2] })), /Type: please choose/],
    [await attempt(announce({ meeting_datetime: '2027-02-30 10:00' })), /not a date/],
    [await attempt(announce({ image: new File(['<script>'], 'a.html') })), /not accepted/],
    [await attempt(invite({ meeting_datetime: '' })), /Date and Time is required/],
    [await attempt(invite({ id })), /not allowed/],
    [await attempt(announce({}, adminOfB)), /Wing: please choose/],
    [await attempt(announce({ id, wing_id: [b.id] }, adminOfB)), /another wing/],
    [await attempt(request('admin', ANNOUNCEMENT_DELETE_URL, { id }, { token: adminOfB })), /another wing/],
  ] as const;
  // If a call succeeds against expectation, `error` is not true and the text doesn't match, so the
  // test fails instead of passing unnoticed.
  for (const [{ error, message }, expected] of refusals) assert.match(`${error && message}`, expected);
  // The refused calls that kept the default name `Water` have left no notifications behind.
  assert.deepEqual(notified('Water'), []);

  // A reminder is allowed on an item for several wings, but it goes only to the sender's own wing.
  await request('admin', ANNOUNCEMENT_REMINDER_URL, { id }, { token: adminOfB });
  assert.deepEqual(notified('Reminder: For all'), ['Bela']);
});

test('an edit keeps the attachment and corrects the notifications; deleting leaves neither file nor notifications', async () => {
  const { request, fetch, token, announce, notified, a, b } = setUpResidents();
  // The content is a PDF although the name ends in `.png`; `is_image` must follow the content and
  // come out as 0.
  const { id } = await announce({ image: new File(['%PDF-1.4'], 'looks-like.png') });
  const details = async () => {
    // Without `version`, the details can be compared before and after an edit, and posted back as
    // they are.
    const { version: _, ...shown } = (await request('admin', ANNOUNCEMENT_DETAILS_URL, { id }, { token })).data;
    return shown;
  };
  const statusOf = async (image: string) =>
    (await fetch(new Request(`http://society.test/uploads/announcement/${image}`))).status;
  const first = await details();
  assert.deepEqual([first.is_image, first.wing_id, first.unit_status_id], [0, `${a.id},${b.id}`, '1,3']);

  // The posted `is_image` must have no effect, and an undefined `image` must keep the stored file.
  // The audience shrinks to the tenants of wing A.
  await announce({ ...first, name: 'Power', is_image: 1, image: undefined, wing_id: [a.id], types: [3] });
  const audience = { wing_id: `${a.id}`, wing_name: 'A', unit_status_id: '3', unit_status_name: 'Rent' };
  assert.deepEqual(await details(), { ...first, name: 'Power', ...audience });
  // Those who are no longer addressed lose their notification, and Tara's takes the new name.
  assert.deepEqual([notified('Water'), notified('Power')], [[], ['Tara']]);

  // The fields that aren't given fall back to the defaults of `announce`, so the name is `Water`
  // again and both wings are addressed. That gives the check after the deletion something to find
  // gone.
  await announce({ id, image: new File(['Unit,Slot'], 'parking.csv') });
  const { image } = await details();
  assert.deepEqual([await statusOf(first.image), await statusOf(image)], [404, 200]);

  await request('admin', ANNOUNCEMENT_DELETE_URL, { id }, { token });
  assert.deepEqual([await statusOf(image), notified('Water')], [404, []]);
});

test('an announcement rings, and counts as seen after its alert or its page, also for a newcomer', async () => {
  const world = setUpResidents();
  const { request, pushes, signIn, enter, lives, token, people, announce, as } = world;
  const anil = { token: signIn({ id: people.Anil.person_id! }, `${browserToken}anil`) };
  const heard: PushMessage[] = [];
  pushes.listen(`${browserToken}anil`, message => heard.push(message));
  // 30 times 18 characters less the last space makes 539, a long text that the alert has to return
  // whole.
  const desc = 'Off from 9 to 12. '.repeat(30).trim();
  const { id } = await announce({ desc });

  const [{ request_type, url, ...item }] = heard;
  assert.deepEqual([request_type, url], ['announcement', '/api/user/announcements/alert']);
  const alert = (session: { token: string }) => request('user', ANNOUNCEMENT_ALERT_URL, { id: item.id }, session);
  // Bela is addressed as well, but she can't open the alert that was pushed to Anil.
  assert.equal((await attempt(alert({ token: signIn({ id: people.Bela.person_id! }) }))).error, true);
  assert.equal((await alert(anil)).data.desc, desc);

  await request('user', ANNOUNCEMENT_ALERT_ANSWER_URL, { id: item.id, event: 'seen' }, anil);
  await request('user', ANNOUNCEMENT_DETAILS_URL, { id }, as('Tara'));
  // Nina moves in after the announcement was published, so her visit has to count without an
  // earlier notification.
  await request('user', ANNOUNCEMENT_DETAILS_URL, { id }, { token: enter(lives(world.b102, 'Nina')) });
  // The reminder must not turn units that have read the item back to unread.
  await request('admin', ANNOUNCEMENT_REMINDER_URL, { id }, { token });
  const { notifications } = (await request('admin', ANNOUNCEMENT_VIEW_STATISTICS_URL, { id }, { token })).data;
  const units = [world.a101, world.a102, world.a103, world.b101, world.b102];
  // Anil's alert counts for A 101, Tara's visit for A 102 and Nina's for B 102. Bela has opened
  // nothing, so A 103 and B 101 stay at 0.
  assert.deepEqual(
    units.map(unit => notifications[`unit_${unit}`].is_read),
    [1, 1, 0, 0, 1],
  );
});

test('a new or changed rule is unread until the list is opened, where it keeps its place', async () => {
  const { db, request, token, people, as } = setUpResidents();
  const list = async () => (await request('user', RULE_LIST_URL, {}, as('Tara'))).data;
  for (const rules of ['No horns.', 'No litter.']) await request('admin', RULE_SAVE_URL, { rules }, { token });
  // The spread makes a plain object, since the strict `deepEqual` compares prototypes too.
  assert.deepEqual({ ...unreadOf(db, people.Tara.id)[0] }, { id: 33, count: 2 });

  const [first, second] = await list();
  await request('admin', RULE_SAVE_URL, { id: first.id, rules: 'No horns at night.' }, { token });
  // Opening the list has cleared both rules, so only the changed one counts: 1, not 3.
  assert.deepEqual({ ...unreadOf(db, people.Tara.id)[0] }, { id: 33, count: 1 });
  assert.deepEqual(await list(), [{ id: first.id, rules: 'No horns at night.' }, second]);

  await request('admin', RULE_DELETE_URL, first, { token });
  // Anil has never opened the list. Of his two unread rules, the deleted one no longer counts.
  assert.deepEqual([await list(), unreadOf(db, people.Anil.id)[0].count], [[second], 1]);
});
