import assert from 'node:assert/strict';
import { test } from 'node:test';
import { NOTIFICATION_LIST_URL } from '../../protocol/community/notifications.ts';
import * as api from '../../protocol/community/polls.ts';
import { completeMap, permissionIds } from '../../protocol/permissions.ts';
import { unlimitedRole } from '../../protocol/society/access.ts';
import { memberType } from '../../protocol/society/members.ts';
import { Notifications } from '../core/messages/notify.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { AdminRoles, Memberships, type Membership } from '../core/society/records.ts';
import { attempt, httpRequest, readDocument, testServer } from '../testing.ts';

function setUp() {
  const server = testServer();
  const { db, request, enter } = server;
  const society = server.society();
  const wings = ['A', 'B'].map(name => server.wing(society, { name, floors: 1, units: 3 }));
  const [a, b] = wings.map(server.unitsOf);
  const resident = (first_name: string, unit_id: number, unit_status_id: number = memberType.owner) =>
    server.member(society, 'user', { person: server.person({ first_name }), unit_id, unit_status_id });
  const people = {
    chair: server.admin(society),
    owner: resident('Omar', a[0].id),
    tenant: resident('Tara', a[0].id, memberType.tenant),
    neighbour: resident('Nina', a[1].id),
    distant: resident('Dev', b[0].id),
  };
  const as =
    (member: Membership) =>
    <Body, Result extends object>(...[endpoint, body]: [Parameters<typeof request<Body, Result>>[1], object]) =>
      request<Body, Result>(member.role, endpoint, body, { token: enter(member) });
  const admin = as(people.chair);
  const draft = {
    name: 'Colour?',
    transaction_date: '2099-01-01',
    member_type_id: 1,
    wing_id: wings.map(({ id }) => id),
    is_result_confidential: 1,
    is_multiple: 1,
    option_1: 'Red',
    option_2: 'Blue',
    option_5: 'Green',
  };
  async function open(given: object = {}) {
    await admin(api.POLL_SAVE_URL, { ...draft, ...given });
    const [{ id }] = (await admin(api.POLL_LIST_URL, {})).data;
    const [red, blue, green] = (await admin(api.POLL_DETAILS_URL, { id })).data.options.map(({ value }) => value);
    return { id, red, blue, green };
  }
  const vote = (member: Membership, id: number, chosen: number[], remarks = '') => {
    const body = { id, selected_options: JSON.stringify(chosen), remarks };
    return member.role === 'admin' ? as(member)(api.POLL_VOTE_SAVE_URL, body) : as(member)(api.POLL_SAVE_URL, body);
  };
  const close = async (id: number) =>
    JSON.parse((await admin(api.POLL_CLOSE_URL, { id })).results).map(({ count }: api.OptionCount) => count);
  async function document(poll_id: number) {
    const query = { token: enter(people.chair), poll_id };
    const response = await server.fetch(httpRequest('admin', api.POLL_RESULT_PDF_DOWNLOAD_URL, query));
    return readDocument(await response.bytes()).join(' ');
  }
  const notified = (subject: string) => db.findAll(Notifications, { subject }).map(entry => entry.membership_id);
  return {
    server,
    db,
    society,
    wings,
    a,
    ...people,
    resident,
    as,
    admin,
    draft,
    open,
    vote,
    close,
    document,
    notified,
  };
}

test('a unit has one vote, for options of an open poll that is addressed to it', async () => {
  const { wings, chair, owner, tenant, neighbour, distant, as, open, vote, close } = setUp();
  const other = await open();
  const { id, red, blue } = await open({ wing_id: [wings[0].id] });
  const cases: [Membership, number[], RegExp][] = [
    [owner, [], /choose an option/],
    [owner, [other.red], /one of the list/],
    [owner, [red, blue], /only one option/],
    [distant, [red], /not allowed/],
    [chair, [red], /for the members/],
    [owner, [blue, blue], /vote is saved/],
    [owner, [red], /You have voted already/],
    [tenant, [red], /Your unit has voted already/],
  ];
  for (const [member, chosen, message] of cases)
    assert.match((await attempt(vote(member, id, chosen))).message!, message);
  assert.deepEqual(await close(id), [0, 1, 0]);
  await assert.rejects(vote(neighbour, id, [red]), { message: 'Voting is closed.' });
  assert.equal((await as(distant)(api.POLL_LIST_URL, {})).total, 1);
});

test('nothing tells anybody else how a person voted in a secret poll', async () => {
  async function whatOthersLearn(ownersChoice: 'red' | 'blue') {
    const { db, chair, owner, tenant, neighbour, distant, as, admin, open, vote, close, document } = setUp();
    const poll = await open();
    const { id } = poll;
    const seen: unknown[] = [];
    async function look() {
      for (const member of [chair, tenant, distant])
        for (const endpoint of [api.POLL_LIST_URL, api.POLL_DETAILS_URL, api.POLL_MEMBER_VOTING_RESULT])
          seen.push(await attempt(as(member)(endpoint as typeof api.POLL_DETAILS_URL, { id })));
      seen.push(await admin(api.POLL_PARTICIPATE_STATISTICS_URL, { id }), await document(id));
      seen.push(await as(tenant)(NOTIFICATION_LIST_URL, {}), db.findAll(Notifications, { membership_id: chair.id }));
    }
    await vote(owner, id, [poll[ownersChoice]], `I like ${ownersChoice}`);
    await look();
    await vote(neighbour, id, [ownersChoice === 'red' ? poll.blue : poll.red]);
    assert.deepEqual(await close(id), [1, 1, 0]);
    await look();
    assert.equal((await as(owner)(api.POLL_DETAILS_URL, { id })).data.option_id, poll[ownersChoice]);
    return JSON.stringify(seen).replaceAll(/\d\d?:\d\d(:\d\d)?/g, '');
  }
  // The totals are the same both times, so any difference comes from who chose what.
  assert.equal(await whatOthersLearn('red'), await whatOthersLearn('blue'));
});

test("an open poll shows each unit's vote once it is closed, and its turnout stays as it was", async () => {
  const { db, a, wings, owner, neighbour, distant, resident, as, admin, open, vote, close, document } = setUp();
  db.insert(ExtraUnits, { unit_id: a[2].id, membership_id: owner.id });
  const { id, red, green } = await open({ is_result_confidential: 2, is_multiple: 2 });
  await vote(owner, id, [green, red], 'Both are fine');
  await vote(distant, id, [red]);
  const result = (wing_id: number) => as(neighbour)(api.POLL_MEMBER_VOTING_RESULT, { id, wing_id });
  assert.equal((await attempt(result(0))).error, true);
  assert.deepEqual(await close(id), [3, 0, 2]);

  db.delete(Memberships, distant.id);
  resident('Late', distant.unit_id! + 1);
  const lines = async (wing_id: number) =>
    (await result(wing_id)).data.poll_users.map(
      voter => `${voter.show_number} ${voter.first_name} ${voter.options.map(({ option }) => option)} ${voter.remark}`,
    );
  assert.deepEqual(await lines(0), ['A 101 Omar Red,Green Both are fine', 'A 103 Omar Red,Green Both are fine']);
  assert.deepEqual(await lines(wings[1].id), ['B 101 Dev Red ']);
  const { total_unit, voting_count, remaing_count } = (await admin(api.POLL_DETAILS_URL, { id })).data;
  assert.deepEqual([total_unit, voting_count, remaing_count], [4, 3, 1]);
  assert.match(await document(id), /Green 2 66\.67%.*A 101 Omar Rao Red; Green/);
});

test("the committee's poll is for its chosen roles only", async () => {
  const { server, db, society, chair, owner, as, admin, open, vote, notified } = setUp();
  const data = JSON.stringify(completeMap(permissionIds.admin, 1));
  const permission_id = db.insert(AdminRoles, { society_id: society.id, name: 'Manager', data });
  const [manager, colleague] = [server.admin(society, { permission_id }), server.admin(society)];
  const { id, red } = await open({ member_type_id: 2, types: [unlimitedRole] });
  assert.deepEqual(notified('Voting: Colour?'), [colleague.id]);
  assert.equal((await as(owner)(api.POLL_LIST_URL, {})).total, 0);
  const mayVote = async (member: Membership) => (await as(member)(api.POLL_VOTE_DETAILS_URL, { id })).data.may_vote;
  assert.deepEqual([await mayVote(manager), await mayVote(colleague)], [0, 1]);
  const refused = [];
  for (const member of [owner, manager, colleague, colleague])
    refused.push(!!(await attempt(vote(member, id, [red]))).error);
  assert.deepEqual(refused, [true, true, false, true]);
  const { admin_lists } = (await admin(api.POLL_PARTICIPATE_STATISTICS_URL, { id })).data;
  assert.deepEqual(
    admin_lists.map(member => `${member.id} ${!!member.voter_id}`),
    [`${chair.id} false`, `${colleague.id} true`],
  );
});

test('a committee member who is removed and added again has no second vote', async () => {
  const { server, db, society, admin, open, vote } = setUp();
  const person = server.person();
  const before = server.admin(society, { person });
  const { id, red } = await open({ member_type_id: 2, types: [unlimitedRole] });
  await vote(before, id, [red]);
  db.delete(Memberships, before.id);
  await assert.rejects(vote(server.admin(society, { person }), id, [red]), { message: 'You have voted already.' });
  const { total_unit, voting_count } = (await admin(api.POLL_DETAILS_URL, { id })).data;
  assert.deepEqual([total_unit, voting_count], [2, 1]);
});

test('a reminder reaches the units that have not voted, and an edited or deleted poll leaves no dead notification', async () => {
  const { db, owner, tenant, neighbour, distant, admin, draft, open, vote, notified } = setUp();
  const narrowed = await open({ name: 'Gate?' });
  await admin(api.POLL_SAVE_URL, { ...draft, id: narrowed.id, wing_id: draft.wing_id.slice(1) });
  assert.deepEqual([notified('Voting: Gate?'), notified('Voting: Colour?')], [[], [distant.id]]);
  await admin(api.POLL_SAVE_URL, { ...draft, id: narrowed.id });
  const asked = [distant, owner, tenant, neighbour].map(voter => voter.id);
  assert.deepEqual(notified('Voting: Colour?'), asked, 'whoever may vote again is asked again');
  db.run`update notifications set is_read = 1`;
  await admin(api.POLL_SAVE_URL, { ...draft, id: narrowed.id, transaction_date: '2098-01-01' });
  assert.equal(db.findAll(Notifications, { is_read: 0 }).length, asked.length, 'another last day is news');
  await admin(api.POLL_DELETE_URL, { id: narrowed.id });

  const { id, red } = await open();
  await vote(tenant, id, [red]);
  await admin(api.POLL_REMINDER_URL, { id });
  assert.deepEqual(notified('Reminder: Colour?'), [neighbour.id, distant.id]);
  await admin(api.POLL_DELETE_URL, { id });
  assert.deepEqual(db.findAll(Notifications, {}), []);
});

test("a poll is validated, can be edited until its first vote, and can't be closed by the admin of one wing", async () => {
  const { server, society, wings, owner, as, admin, draft, open, vote } = setUp();
  const { id } = await open();
  const limited = as(server.admin(society, { permission_wing_id: wings[0].id }));
  await assert.rejects(limited(api.POLL_CLOSE_URL, { id }), /another wing/);
  const save = async (given: object) => (await attempt(admin(api.POLL_SAVE_URL, { ...draft, id, ...given }))).message!;
  const cases: [object, RegExp][] = [
    [{ transaction_date: '2020-01-01' }, /in the past/],
    [{ member_type_id: '' }, /Participate Type/],
    [{ member_type_id: 2, types: [] }, /Type: please choose/],
    [{ option_2: ' ', option_5: '' }, /two options/],
    [{ option_2: 'red' }, /the same/],
    [{ option_1: 'Pink' }, /Poll saved/],
  ];
  for (const [given, message] of cases) assert.match(await save(given), message);
  const [first] = (await admin(api.POLL_DETAILS_URL, { id })).data.options;
  assert.equal(first.option, 'Pink');
  await vote(owner, id, [first.value]);
  assert.match(await save({ is_result_confidential: 2 }), /has votes/);
});

test('shares are rounded half up', () => {
  const cases = [
    [1, 3, '33.33%'],
    [2, 3, '66.67%'],
    [201, 20_000, '1.01%'],
    ['3', '3', '100.00%'],
    [0, '', '0.00%'],
  ];
  for (const [count, voters, percent] of cases) assert.equal(api.shareOf(count, voters).percent, percent);
});
