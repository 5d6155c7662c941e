import assert from 'node:assert/strict';
import { test } from 'node:test';
import { COMPLAIN_ASSIGN_LIST_URL, COMPLAIN_ASSIGN_SAVE_URL } from '../../protocol/community/complaints.ts';
import { ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import type { AssigneeGroup, TicketKind, TicketView } from '../../protocol/community/tickets.ts';
import type { ApiResponse, Download, Endpoint, Versioned } from '../../protocol/endpoint.ts';
import { completeMap, permissionIds } from '../../protocol/permissions.ts';
import { memberType } from '../../protocol/society/members.ts';
import { Files } from '../core/documents/files.ts';
import { Notifications } from '../core/messages/notify.ts';
import { versionOf } from '../core/requests/versions.ts';
import { AdminRoles, MemberPermissions, Memberships, Societies, Wings } from '../core/society/records.ts';
import { StaffLinks } from '../security/staff-records.ts';
import { attempt, httpRequest, readDocument, testServer } from '../testing.ts';
import { SmsCredits, SmsSwitches } from './sms-records.ts';
import { TicketAssignees, Tickets } from './ticket-records.ts';

const picture = new File([new Uint8Array([0x47, 0x49, 0x46, 0x38, 1])], 'leak.gif');
const firstCategory = { complain: 101, proposal: 201, suggestion: 301, task: 401 };
const { complain, task, todo } = ticketViews;

function setUp() {
  const server = testServer();
  const { db } = server;
  const society = server.society();
  const [a, b, c] = ['A', 'B', 'C'].map(name => server.wing(society, { name, floors: 1, units: 2 }));
  const [[a1, a2], [b1]] = [a, b].map(server.unitsOf);
  const login = (first_name: string) => ({ person: server.person({ first_name, last_name: '' }) });
  const resident = (name: string, unit_id: number) =>
    server.member(society, 'user', { ...login(name), unit_id, unit_status_id: 1 });
  const permission_id = db.insert(AdminRoles, {
    society_id: society.id,
    data: JSON.stringify(completeMap(permissionIds.admin, 1)),
  });
  const people = {
    admin: server.admin(society, login('Asha')),
    adminA: server.admin(society, { ...login('Amit'), permission_id, permission_wing_id: a.id }),
    adminB: server.admin(society, { ...login('Bela'), permission_id, permission_wing_id: b.id }),
    owner: resident('Nisha', a1.id),
    neighbour: resident('Omar', a2.id),
    farAway: resident('Tara', b1.id),
    guard: server.member(society, 'visitor', login('Ganesh')),
    worker: server.member(society, 'worker', login('Salim')),
    vendor: server.member(society, 'vendor', login('Rita')),
  };
  type Who = keyof typeof people;
  const everybody = Object.keys(people) as Who[];

  const as = <Body, Result extends ApiResponse>(who: Who, endpoint: Endpoint<Body, Result>, body: object = {}) =>
    server.request(people[who].role, endpoint, body, { token: server.enter(people[who]) });

  async function download(who: Who, endpoint: Download, query: object) {
    const response = await server.fetch(
      httpRequest(people[who].role, endpoint, { ...query, token: server.enter(people[who]) }),
    );
    return readDocument(new Uint8Array(await response.arrayBuffer())).join(' ');
  }

  async function raise(who: Who, kind: TicketKind, fields: object = {}) {
    const body = { name: 'Leak', desc: 'It drips.', category_id: firstCategory[kind], wing_id: [a.id], ...fields };
    await as(who, ticketKinds[kind].save, body);
    return db.findAll(Tickets, {}).at(-1)!.id;
  }

  /** Who was notified since the last call, with the kind and the screen. */
  function told() {
    const rows = db.findAll(Notifications, {});
    db.run`delete from notifications`;
    const whoIs = (id: number) => everybody.find(who => people[who].id === id);
    return rows.map(({ membership_id, kind, navigate }) => `${whoIs(membership_id)} ${kind} ${navigate}`).sort();
  }
  return { ...server, society, a, b, c, people, everybody, as, download, raise, told };
}

type Answer = ApiResponse & Versioned;

const committee = 'admin adminA';
// prettier-ignore
const cases: [what: string, TicketKind, by: 'admin' | 'owner', Partial<Record<'public' | 'bothWings' | 'allWings' | 'assigned', true>>, sees: string, changes: string][] = [
  ["a resident's complaint", 'complain', 'owner', {}, `${committee} owner`, committee],
  ["a resident's proposal, although it asks to be public", 'proposal', 'owner', { public: true }, `${committee} owner`, committee],
  ['a public suggestion', 'suggestion', 'admin', { public: true }, `${committee} owner neighbour`, committee],
  ['a public proposal for two wings', 'proposal', 'admin', { public: true, bothWings: true }, `${committee} adminB owner neighbour farAway`, 'admin'],
  ['an assigned complaint', 'complain', 'admin', { assigned: true }, `${committee} adminB farAway:todo worker:todo vendor`, committee],
  ['a task for all wings', 'task', 'admin', { allWings: true }, `${committee} adminB`, `${committee} adminB`],
  ['a public task', 'task', 'admin', { public: true, assigned: true }, `${committee} adminB farAway:todo worker:todo`, committee],
];

for (const [what, kind, by, is, sees, changes] of cases)
  test(`who sees, answers, edits and deletes ${what}`, async () => {
    const { db, a, b, c, people, everybody, as, download, raise } = setUp();
    const assignees = is.assigned && {
      assignees_workers: [people.worker.id],
      assignees_vendors: [people.vendor.id],
      assignees_committee: [people.adminB.id],
      assignees_residents: [people.farAway.id],
    };
    const wing_id = [a, ...(is.bothWings ? [b] : []), ...(is.allWings ? [b, c] : [])].map(wing => wing.id);
    const id = await raise(by, kind, { is_public: is.public ? 1 : 0, wing_id, ...assignees });
    if (assignees && kind === 'complain') await as('admin', COMPLAIN_ASSIGN_SAVE_URL, { id, ...assignees });

    for (const who of everybody) {
      const { role } = people[who];
      for (const view of [kind, 'todo'] satisfies TicketView[]) {
        const { list, thread, poll, reply } = ticketViews[view];
        if (!list.paths[role]) continue;
        const works = [
          (await as(who, list)).data.length > 0,
          !(await attempt(as(who, thread, { id }))).error,
          !(await attempt(as(who, poll, { [`${view}_id`]: id, last_id: 0 }))).error,
          !(await attempt(as(who, reply, { id, desc: 'Hello' }))).error,
        ];
        if (view !== 'todo' && role !== 'user')
          for (const pdf of [ticketKinds[view].listPdf, ticketKinds[view].detailsPdf])
            works.push((await download(who, pdf, { id })).includes('Leak'));
        const expected = sees.split(' ').includes(view === 'todo' ? `${who}:todo` : who);
        assert.deepEqual(
          works,
          works.map(() => expected),
          `${who} in ${view}`,
        );
      }

      const { save, remove, reply } = ticketKinds[kind];
      if (!save.paths[role]) continue;
      const attempts: [Endpoint, object][] = [
        [save, { id, name: 'Renamed', category_id: firstCategory[kind], wing_id }],
        [reply, { id, action_type: 'is_public', is_public: 1 - db.get(Tickets, id).is_public }],
      ];
      if (role !== 'user') attempts.push([remove, { id }]);
      for (const [endpoint, body] of attempts) {
        const before = JSON.stringify(db.find(Tickets, { id }));
        db.run`savepoint attempt`;
        await attempt(as(who, endpoint, body));
        const after = db.find(Tickets, { id });
        const isChanged = JSON.stringify(after) !== before;
        assert.deepEqual(after && JSON.parse(after.wing_ids), after && wing_id, `${who} keeps the wings`);
        db.run`rollback to attempt`;
        db.run`release attempt`;
        assert.equal(isChanged, changes.split(' ').includes(who), `${who} at ${endpoint.paths.admin}`);
      }
    }
  });

test('a public proposal without a chosen wing is for all of them', async () => {
  const { b, as, raise, told } = setUp();
  await raise('admin', 'proposal', { is_public: 1, wing_id: [] });
  assert.deepEqual(told(), ['adminA 51 ProposalMessage', 'adminB 51 ProposalMessage']);
  assert.equal((await as('farAway', ticketViews.proposal.list)).total, 1);
  assert.equal((await as('admin', ticketViews.proposal.list, { wing_id: b.id })).total, 1);
});

test('the first message follows the description, and a resident’s keeps its picture beside the committee’s', async () => {
  const { db, a, people, as, raise } = setUp();
  const earlier = await raise('neighbour', 'complain', { desc: 'It is dark.' });
  const id = await raise('owner', 'complain', { image: picture, status_id: 12 });
  const load = () => as('admin', complain.thread, { id });
  const {
    data: [first],
    complain: record,
  } = await load();
  assert.deepEqual([first.desc, first.name, record!.status_id], ['It drips.', 'Nisha (A 101)', 10]);
  assert.ok(db.find(Files, { path: `/uploads/complaints/${first.image}` }));

  await as('admin', complain.save, { ...record, wing_id: [a.id], desc: '', prority_id: 3 });
  const edited = await load();
  assert.deepEqual([edited.data, edited.complain!.prority_name], [[first], 'High']);

  db.update(Wings, a.id, { name: 'Tulip' });
  const renamed = await load();
  assert.deepEqual([renamed.data[0].name, renamed.complain!.created_name], ['Nisha (Tulip 101)', 'Nisha (Tulip 101)']);

  await as('admin', complain.save, { ...record, wing_id: [], desc: 'It pours.', image: picture });
  db.delete(Memberships, people.owner.id);
  const [changed, added] = (await load()).data;
  assert.deepEqual([changed.desc, changed.name, changed.image], ['It pours.', 'Nisha (A 101)', first.image]);
  assert.equal(added.name, 'Asha');
  assert.deepEqual(
    db.findAll(Files, {}).map(({ path }) => path),
    [changed, added].map(({ image }) => `/uploads/complaints/${image}`),
  );

  assert.equal((await as('admin', complain.thread, { id: earlier })).data[0].desc, 'It is dark.');
  for (const one of [earlier, id]) await as('admin', complain.remove, { id: one });
  assert.deepEqual([db.findAll(Files, {}), db.findAll(Notifications, {})], [[], []]);
});

test('a reply changes nothing but the chosen status, and a closed task takes only one that reopens it', async () => {
  const { db, people, as, raise } = setUp();
  const id = await raise('admin', 'task', { is_public: 1, assignees_workers: [people.worker.id] });
  const steps: [object, status: number, refusal?: RegExp][] = [
    [{ desc: ' ' }, 10, /write a message/],
    [{ desc: 'On it', status_id: 12, is_public: 0, name: 'Mine' }, 10],
    [{ status_id: 10, new_status_id: 99 }, 10, /choose one/],
    [{ status_id: 10, new_status_id: 11 }, 11],
    [{ desc: 'From an old screen', status_id: 10, new_status_id: 10 }, 11],
    [{ image: picture, status_id: 11, new_status_id: 12 }, 12],
    [{ desc: 'Too late', status_id: 11, new_status_id: 11 }, 12, /closed/],
    [{ desc: 'Not done yet', status_id: 12, new_status_id: 11 }, 11],
  ];
  for (const [body, status, refusal] of steps) {
    const { error, message } = await attempt(as('worker', todo.reply, { id, ...body }));
    assert.match(error ? message! : '', refusal ?? /^$/);
    const { status_id, is_public, name } = db.get(Tickets, id);
    assert.deepEqual([status_id, is_public, name], [status, 1, 'Leak'], JSON.stringify(body));
  }
  const { data } = await as('admin', task.thread, { id });
  const newer = await as('worker', todo.poll, { todo_id: id, last_id: data.at(-3)!.id });
  assert.deepEqual(
    newer.data.map(({ desc }) => desc),
    ['Status changed to In Progress.', 'Not done yet'],
  );
});

test("a task's category with its sub type, and its dates, are replaced only together and knowingly", async () => {
  const { a, as, raise } = setUp();
  const id = await raise('admin', 'task', { category_id: 402 });
  const open = async () => ({ ...(await as('admin', task.thread, { id })).task!, wing_id: [a.id] });
  for (const [first, second, replaced] of [
    [{ category_id: 403 }, { sub_category_id: 40202 }, { category_id: 402 }],
    [{ end_date: '2027-03-05' }, { start_date: '2027-03-09' }, { end_date: '' }],
  ]) {
    const opened = await open();
    await as('adminA', task.save, { ...opened, ...first });
    const { version }: Answer = await attempt(as('admin', task.save, { ...opened, ...second }));
    assert.partialDeepStrictEqual(await open(), first);
    await as('admin', task.save, { ...opened, ...second, version });
    assert.partialDeepStrictEqual(await open(), { ...second, ...replaced });
  }
});

test('neither an old form nor an old thread undoes a status, unless it is sent again', async () => {
  const { db, people, as, raise } = setUp();
  const id = await raise('admin', 'task', { assignees_workers: [people.worker.id] });
  const status = () => db.get(Tickets, id).status_id;
  const record = { ...(await as('admin', task.thread, { id })).task, wing_id: [] };
  const { todo: seen } = await as('worker', todo.thread, { id });
  await as('worker', todo.reply, { ...seen, desc: '', new_status_id: 12 });
  await as('admin', task.save, { ...record, name: 'Tanks' });
  assert.equal(status(), 12);

  const edit = (version = record.version) => as('admin', task.save, { ...record, version, status_id: 11 });
  const reply = (version = seen!.version) =>
    as('worker', todo.reply, { ...seen, version, desc: '', new_status_id: 11 });
  for (const send of [edit, reply]) {
    const answer: Answer = await attempt(send());
    assert.match(answer.message!, /^This has been changed/);
    assert.equal(status(), 12);
    await send(answer.version);
    assert.equal(status(), 11);
    db.update(Tickets, id, { status_id: 12 });
  }

  // An open thread still has the version of its last message when the committee sets the status back.
  db.update(Tickets, id, { status_id: 10 });
  await reply(versionOf({ status_id: 11 }, ['status_id']));
  assert.equal(status(), 11);
});

test("a task takes the form's category, a sub type of it, and dates in their order", async () => {
  const { as, raise, a } = setUp();
  const id = await raise('admin', 'task', { selectedCategory: [402], selectedSubCat: [40203] });
  const stored = async () => (await as('admin', task.thread, { id })).task!;
  const record = { ...(await stored()), wing_id: [a.id] };
  assert.deepEqual([record.cat_name, record.sub_category_id], ['Repairs', 40203]);
  const refused = [
    [{ selectedCategory: [403], selectedSubCat: [40203] }, /Sub Type/],
    [{ selectedCategory: [101] }, /Category/],
    [{ start_date: '2027-03-02', end_date: '2027-03-01' }, /End Date/],
  ] as const;
  for (const [change, message] of refused)
    await assert.rejects(as('admin', task.save, { ...record, ...change }), message);
  await as('admin', task.save, { ...record, selectedCategory: [403], selectedSubCat: [] });
  const { cat_name, sub_category_id } = await stored();
  assert.deepEqual([cat_name, sub_category_id], ['Security', 0]);
});

test('the filter narrows the list and its PDF alike', async () => {
  const { db, b, as, download, raise } = setUp();
  const old = await raise('admin', 'complain', { name: 'Older', prority_id: 3 });
  db.update(Tickets, old, { created_at: '2020-05-31 23:30:00' });
  await raise('admin', 'complain', { name: 'Newer', category_id: 103, status_id: 12, wing_id: [b.id] });
  const filters = [
    [{}, ['Older', 'Newer']],
    [{ start_date: '2020-05-31', end_date: '2020-05-31' }, ['Older']],
    [{ start_date: '2020-06-01' }, ['Newer']],
    [{ priority_id: 3 }, ['Older']],
    [{ type_id: 103 }, ['Newer']],
    [{ status_id: 12 }, ['Newer']],
    [{ wing_id: b.id }, ['Newer']],
  ] as const;
  for (const [filter, names] of filters) {
    const { data, completed_data = [] } = await as('admin', complain.list, filter);
    assert.deepEqual(
      [...data, ...completed_data].map(({ name }) => name),
      names,
    );
    const text = await download('admin', complain.listPdf, filter);
    assert.deepEqual(
      ['Older', 'Newer'].filter(name => text.includes(name)),
      names,
    );
  }
  assert.match(await download('admin', complain.listPdf, { type_id: 104, wing_id: b.id }), /Water supply.*Wing B/);
});

test('those involved hear of a complaint where they can open it, and the sender never does', async () => {
  const { db, society, outbox, a, people, as, raise, told } = setUp();
  db.insert(SmsSwitches, { society_id: society.id, module: 7 });
  db.insert(SmsCredits, { society_id: society.id, count: 10 });
  const id = await raise('owner', 'complain');
  assert.deepEqual(told(), ['admin 9 ComplainMessage', 'adminA 9 ComplainMessage']);

  const choice = { assignees_workers: [people.worker.id], assignees_vendors: [people.vendor.id] };
  const involved = ['owner 9 ComplainMessage', 'vendor 9 ComplainMessage', 'worker 53 TodoMessage'];
  await as('admin', COMPLAIN_ASSIGN_SAVE_URL, { id, ...choice });
  assert.deepEqual(told(), involved);
  await as('admin', complain.reply, { id, desc: 'Salim is coming.' });
  assert.deepEqual(told(), involved);

  const ticket_id = db.insert(Tickets, { society_id: society.id, kind: 'complain' });
  db.insert(TicketAssignees, { ticket_id, membership_id: people.vendor.id });
  await as('owner', complain.reply, { id, desc: 'Thanks' });
  await as('admin', COMPLAIN_ASSIGN_SAVE_URL, { id, assignees_vendors: [] });
  assert.deepEqual(told(), ['admin 9 ComplainMessage', 'worker 53 TodoMessage']);
  assert.ok(db.find(TicketAssignees, { ticket_id }));

  outbox.messages.length = 0;
  await as('admin', complain.save, { id, name: 'Leak', category_id: 101, wing_id: [a.id], status_id: 12 });
  assert.deepEqual(
    outbox.messages.map(({ to }) => to),
    [`+91${people.owner.contact}`],
  );
  await as('owner', complain.thread, { id });
  assert.deepEqual(
    db.findAll(Notifications, { is_read: 0 }).map(row => row.membership_id),
    [people.worker.id],
  );
});

test('until somebody in charge answers, all of them hear what is added, and whoever has written hears the rest', async () => {
  const { db, people, as, raise, told } = setUp();
  const id = await raise('owner', 'complain');
  db.update(Tickets, id, { is_public: 1 });
  await as('admin', COMPLAIN_ASSIGN_SAVE_URL, { id, assignees_workers: [people.worker.id] });
  told();
  const says = (who: 'owner' | 'neighbour' | 'admin', fields: object = {}) =>
    as(who, complain.reply, { id, desc: 'Any news?', ...fields });
  const steps: [what: string, () => Promise<unknown>, heardBy: string][] = [
    ['more from the resident', () => says('owner'), 'admin adminA worker'],
    ['a question of the worker', () => as('worker', todo.reply, { id, desc: 'Which tap?' }), 'admin adminA owner'],
    ['a neighbour, as the thread is public', () => says('neighbour'), 'admin adminA owner worker'],
    ['the worker is done', () => as('worker', todo.reply, { id, new_status_id: 12 }), 'admin adminA neighbour owner'],
    ['the worker goes on', () => as('worker', todo.reply, { id, new_status_id: 11 }), 'admin adminA neighbour owner'],
    ['the first answer', () => says('admin'), 'neighbour owner worker'],
    ['thanks for it', () => says('owner'), 'admin neighbour worker'],
  ];
  for (const [what, step, heardBy] of steps) {
    await step();
    const routes = heardBy.split(' ').map(who => `${who} ${who === 'worker' ? '53 Todo' : '9 Complain'}Message`);
    assert.deepEqual(told(), routes, what);
  }
  await says('admin');
  await says('admin', { action_type: 'is_public', is_public: 0 });
  assert.deepEqual(
    told(),
    ['owner 9 ComplainMessage', 'worker 53 TodoMessage'],
    'what is private by now is taken back',
  );
  await says('admin');
  assert.deepEqual(told(), ['owner 9 ComplainMessage', 'worker 53 TodoMessage']);

  const given = await raise('admin', 'task', { assignees_workers: [people.worker.id] });
  db.delete(Memberships, people.admin.id);
  told();
  await as('worker', todo.reply, { id: given, desc: 'Which tank?' });
  assert.deepEqual(told(), ['adminA 53 TaskMessage'], 'whoever gave the task has left');
});

test('a complaint is given only to those who may open it, and whoever gives it hears who has not registered', async () => {
  const { db, society, people, as, raise, member, admin } = setUp();
  const id = await raise('owner', 'complain');
  const data = JSON.stringify({ [`md${complain.may.see}`]: 0 });
  const treasurer = admin(society, { permission_id: db.insert(AdminRoles, { society_id: society.id, data }) });
  const tenant = member(society, 'user', { unit_id: people.neighbour.unit_id, unit_status_id: memberType.tenant });
  const denied = { society_id: society.id, unit_status_id: memberType.owner, data: `{"md${todo.residentMay}":0}` };
  db.insert(MemberPermissions, denied);
  db.update(Memberships, people.worker.id, { person_id: null });

  const offered = (await as('admin', COMPLAIN_ASSIGN_LIST_URL, { id })).data as AssigneeGroup[];
  const { admin: chair, adminA, adminB, guard, worker, vendor } = people;
  assert.deepEqual(
    offered.flatMap(group => group.data.map(each => each.id)).sort((one, other) => one - other),
    [chair, adminA, adminB, guard, worker, vendor, tenant].map(each => each.id),
  );
  for (const choice of [{ assignees_committee: [treasurer.id] }, { assignees_residents: [people.farAway.id] }])
    await assert.rejects(as('admin', COMPLAIN_ASSIGN_SAVE_URL, { id, ...choice }), /choose from the list/);
  const { message } = await as('admin', COMPLAIN_ASSIGN_SAVE_URL, { id, assignees_workers: [worker.id] });
  assert.equal(message, 'Assignment saved. Salim has not registered yet.');
});

test('a committee member who lives there hears nothing of their own complaint and replies', async () => {
  const { db, people, as, raise, told } = setUp();
  const { person_id } = people.owner;
  db.update(Memberships, people.adminA.id, { person_id });
  Object.assign(people.adminA, { person_id });
  const id = await raise('owner', 'complain');
  assert.deepEqual(told(), ['admin 9 ComplainMessage']);
  await as('adminA', complain.reply, { id, desc: 'Any news?' });
  assert.deepEqual(told(), ['admin 9 ComplainMessage'], 'nobody else has answered');
  await as('owner', complain.reply, { id, desc: 'It pours!' });
  assert.deepEqual(told(), ['admin 9 ComplainMessage']);
});

test("a resident's helper can't be assigned, and hidden numbers stay hidden", async () => {
  const { db, society, people, as, raise, member } = setUp();
  const id = await raise('owner', 'complain');
  const maid = member(society, 'worker');
  db.insert(StaffLinks, { society_id: society.id, membership_id: maid.id, kind: 'helper' });
  assert.ok((await attempt(as('admin', COMPLAIN_ASSIGN_SAVE_URL, { id, assignees_workers: [maid.id] }))).error);

  const { worker, neighbour } = people;
  await as('admin', COMPLAIN_ASSIGN_SAVE_URL, {
    id,
    assignees_workers: [worker.id],
    assignees_residents: [neighbour.id],
  });
  db.update(Societies, society.id, { contact_hide: 0 });
  assert.deepEqual((await as('owner', COMPLAIN_ASSIGN_LIST_URL, { id })).assing_user, {
    Workers: [{ id: worker.id, name: 'Salim', country_code_1: '91', contact: worker.contact }],
    Residents: [{ id: neighbour.id, name: 'Omar (A 102)', contact: '' }],
  });
});
