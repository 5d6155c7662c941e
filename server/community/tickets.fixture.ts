import { COMPLAIN_ASSIGN_LIST_URL, COMPLAIN_ASSIGN_SAVE_URL } from '../../protocol/community/complaints.ts';
import { GET_CATEGORY_LISTS, TASK_ASSIGN_LIST_URL } from '../../protocol/community/tasks.ts';
import { ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import { kindNames, type TicketKind, type TicketView } from '../../protocol/community/tickets.ts';
import type { Role } from '../../protocol/endpoint.ts';
import { Notifications } from '../core/messages/notify.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { categories } from './ticket-options.ts';
import { addTicket, TicketAssignees } from './ticket-records.ts';

/** A private ticket of each kind. The complaint and the task are given to the people of this home. */
const tickets = fixture('home', ({ db, now, tag, wing, wingAdmin, resident, worker, vendor }) => {
  const [complain, proposal, suggestion, task] = kindNames.map(kind => {
    const fields = { kind, name: `${tag} ${kind}`, category_id: categories[kind][0].id, wing_ids: `[${wing.id}]` };
    return addTicket({ db, now, member: kind === 'task' ? wingAdmin : resident }, fields).id;
  });
  for (const { id } of [worker, vendor]) db.insert(TicketAssignees, { ticket_id: complain, membership_id: id });
  for (const { id } of [worker, resident]) db.insert(TicketAssignees, { ticket_id: task, membership_id: id });
  return { complain, proposal, suggestion, task, todo: task };
});

const guardsTask = fixture('society', ({ db, now, tag, admin, guard }) => {
  const { id } = addTicket(
    { db, now, member: admin },
    { kind: 'task', name: `${tag} patrol`, category_id: categories.task[0].id },
  );
  db.insert(TicketAssignees, { ticket_id: id, membership_id: guard.id });
  return id;
});

const idOf = (view: TicketView) => (home: HomeScope) => ({ id: home.get(tickets)[view] });

function reads(role: Role, view: TicketView, permission: number | 'none') {
  const { list, thread, poll, reply } = ticketViews[view];
  const sample = role === 'visitor' ? ({ get }: HomeScope) => ({ id: get(guardsTask) }) : idOf(view);
  // A vendor's filter offers every wing.
  const neighbour = role === 'vendor' ? { shows: ['wings'] } : undefined;
  access(role, list, permission, { neighbour });
  access(role, thread, permission, { sample, neighbour });
  access(role, poll, permission, { sample: home => ({ [`${view}_id`]: sample(home).id, last_id: 0 }) });
  access(role, reply, permission, { sample: home => ({ ...sample(home), desc: 'Hello', new_status_id: 11 }) });
  if (view === 'todo' || role === 'user') return;
  access(role, ticketKinds[view].listPdf, permission);
  access(role, ticketKinds[view].detailsPdf, permission, { sample });
}

/** The staff and the committee work for the whole society, whichever wing the sweeps make them with. */
const offersStaff = { otherWing: { shows: ['data'] } };
const assignsStaff = { otherWing: { shows: ['message'], changes: [TicketAssignees, Notifications] } };

const permissions: [TicketKind, see: number, add: number, edit: number, remove: number, resident?: number][] = [
  ['complain', 151, 111, 112, 167, 23],
  ['proposal', 192, 191, 194, 193, 207],
  ['suggestion', 195, 196, 197, 198, 206],
  ['task', 199, 200, 201, 202],
];

for (const [kind, see, add, edit, remove, resident] of permissions) {
  const endpoints = ticketKinds[kind];
  const content = { name: 'Leak', category_id: categories[kind][0].id };
  const draft = ({ wing, tenant }: HomeScope) => ({ ...content, wing_id: [wing.id], assignees_residents: [tenant.id] });
  const allowance = kind === 'task' ? assignsStaff : {};
  reads('admin', kind, see);
  access('admin', endpoints.save, add, { sample: draft, ...allowance });
  access('admin', endpoints.save, edit, { sample: home => ({ ...draft(home), ...idOf(kind)(home) }), ...allowance });
  access('admin', endpoints.remove, remove, { sample: idOf(kind) });
  if (!resident) continue;
  access('admin', endpoints.reply, [edit, remove], {
    sample: home => ({ ...idOf(kind)(home), action_type: 'is_public', is_public: 1 }),
    alsoNeeds: [see],
  });
  reads('user', kind, resident);
  access('user', endpoints.save, resident, { sample: () => content });
}

reads('user', 'todo', 205);
reads('visitor', 'todo', 'none');
reads('worker', 'todo', 'none');
reads('vendor', 'complain', 'none');
access('vendor', ticketKinds.complain.save, 'none');
access('vendor', ticketKinds.complain.remove, 'none');

access('person', GET_CATEGORY_LISTS, 'none', { sample: () => ({ selectedCategory: [401] }) });
access('admin', TASK_ASSIGN_LIST_URL, [200, 201], { sample: idOf('task'), ...offersStaff });
access('admin', COMPLAIN_ASSIGN_LIST_URL, 151, { sample: idOf('complain'), ...offersStaff });
access('admin', COMPLAIN_ASSIGN_SAVE_URL, 151, {
  sample: home => ({
    ...idOf('complain')(home),
    assignees_vendors: [home.vendor.id],
    assignees_residents: [home.tenant.id],
  }),
  ...assignsStaff,
});
access('user', COMPLAIN_ASSIGN_LIST_URL, 23, { sample: idOf('complain') });
