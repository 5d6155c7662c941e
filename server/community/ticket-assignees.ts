import type { AssigneeGroup, TicketKind, TicketOption } from '../../protocol/community/tickets.ts';
import type { Role } from '../../protocol/endpoint.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, sql, when, type Fragment } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { id, list } from '../core/requests/read.ts';
import { committeeOf } from '../core/requests/rights.ts';
import { isActive } from '../core/society/occupancy.ts';
import { typesFor } from './audience.ts';
import { tell, textAbout, withdrawNews } from './ticket-news.ts';
import { nameWithUnit, nouns, permissionFor, TicketAssignees, type TicketRow } from './ticket-records.ts';

/** The keys are posted beside those of the record, so they have a prefix. */
const groups = [
  { role: 'worker', key: 'assignees_workers', title: 'Workers' },
  { role: 'visitor', key: 'assignees_gatekeepers', title: 'Gatekeepers' },
  { role: 'vendor', key: 'assignees_vendors', title: 'Vendors' },
  { role: 'admin', key: 'assignees_committee', title: 'Committee' },
  { role: 'user', key: 'assignees_residents', title: 'Residents' },
] as const;

export const groupKeys = groups.map(({ key }) => key);
type Choice = { [Key in (typeof groupKeys)[number]]?: number[] };

/** Vendors have no list of tasks. */
const groupsFor = (kind: TicketKind) => groups.filter(({ role }) => kind !== 'task' || role !== 'vendor');

type Assignee = TicketOption & { role: Role; country_code_1: string; contact: string; person_id: number | null };

const peopleWhere = (db: ReadOnlyDatabase, condition: Fragment) =>
  db.all<Assignee>`
    select id, ${nameWithUnit} as name, role, country_code_1, contact, person_id from memberships
    where ${condition} order by name`;

const isAssignedTo = (ticket?: TicketRow) =>
  sql`id in (select membership_id from ticket_assignees where ticket_id = ${ticket?.id ?? 0})`;

/** Somebody who only works in residents' homes takes no orders from the committee. */
const isPrivateHelper = sql`coalesce((select min(kind = 'helper') from staff_links where membership_id = memberships.id), 0)`;

/** The committee finds a ticket in its list, a resident among their tasks. The others need no permission. */
const mayOpen = ({ db, society }: MemberCall, kind: TicketKind) => {
  const admins = committeeOf(db, society.id, permissionFor(kind, 'admin')).map(admin => admin.id);
  const types = typesFor(db, { society_id: society.id }, permissionFor('todo', 'user'));
  return sql`case role when 'admin' then id in ${anyOf(admins)}
    when 'user' then unit_status_id in ${anyOf(types)} else true end`;
};

/** A committee member with a wing limit is offered the residents of this wing only. */
const isOffered = (call: MemberCall, kind: TicketKind) => {
  const { permission_wing_id: limit } = call.member;
  return sql`society_id = ${call.society.id} and ${isActive} and ${mayOpen(call, kind)}
    and not (role = 'worker' and ${isPrivateHelper})
    ${when(limit, sql`and (role <> 'user' or unit_id in (select id from units where wing_id = ${limit}))`)}`;
};

export const assigneesOf = (db: ReadOnlyDatabase, ticket?: TicketRow) => peopleWhere(db, isAssignedTo(ticket));

export const offeredFor = (call: MemberCall, kind: TicketKind, ticket?: TicketRow) =>
  peopleWhere(call.db, sql`${isOffered(call, kind)} or ${isAssignedTo(ticket)}`);

export const inGroups = (kind: TicketKind, people: Assignee[]) =>
  groupsFor(kind).map(group => ({ ...group, people: people.filter(({ role }) => role === group.role) }));

export const groupsOf = (kind: TicketKind, offered: Assignee[]): AssigneeGroup[] =>
  inGroups(kind, offered).map(({ key, title, people }) => ({
    key,
    title,
    select_text: `Select ${title}`,
    data: people.map(({ id, name }) => ({ id, name })),
  }));

const inOrder = (ids: number[]) => ids.toSorted((one, other) => one - other);

export const choiceOf = (kind: TicketKind, assignees: Assignee[]): Choice =>
  Object.fromEntries(inGroups(kind, assignees).map(({ key, people }) => [key, inOrder(people.map(({ id }) => id))]));

export function readChoice(kind: TicketKind, body: { [key: string]: unknown }): Choice {
  const posted = groupsFor(kind).filter(({ key }) => body[key] !== undefined);
  return Object.fromEntries(posted.map(({ key, title }) => [key, inOrder(list(body[key], id, title))]));
}

/** Stores the choice of each group that it names, and tells the new assignees. Returns those. */
export function assign(call: MemberCall, ticket: TicketRow, choice: Choice) {
  const { db } = call;
  const added: Assignee[] = [];
  for (const { role, key, title, people } of inGroups(ticket.kind, assigneesOf(db, ticket))) {
    if (!choice[key]) continue;
    const chosen = new Set(choice[key]);
    for (const person of people) if (!chosen.delete(person.id)) unassign(call, ticket, person.id);
    const found = peopleWhere(
      db,
      sql`id in ${anyOf([...chosen])} and role = ${role} and ${isOffered(call, ticket.kind)}`,
    );
    if (found.length < chosen.size) throw new Refusal(`${title}: please choose from the list.`);
    added.push(...found);
  }
  // An edit may also have made the ticket private, or another wing's.
  withdrawNews(call, ticket);
  const ids = added.map(({ id }) => id);
  for (const membership_id of ids) db.insert(TicketAssignees, { ticket_id: ticket.id, membership_id });
  tell(call, ticket, ids, `${nouns[ticket.kind]} assigned to you`, ticket.name);
  textAbout(call, ticket, ids, 'Assigned to you.');
  return added;
}

/** For the response: without a login nobody reads of their assignment, so somebody has to tell them. */
export function unregisteredNotice(added: Assignee[]) {
  const names = added.filter(({ person_id }) => !person_id).map(({ name }) => name);
  return names.length ? ` ${names.join(', ')} ${names.length === 1 ? 'has' : 'have'} not registered yet.` : '';
}

export const formFields = [
  'name',
  'description',
  'image',
  'work',
  'priority_id',
  'status_id',
  'wing_ids',
  'is_public',
  'period',
  ...groupKeys,
] as const;

/** A stored ticket as the committee's form edits it. Values that only make sense together are one. */
export function formValues(db: ReadOnlyDatabase, ticket: TicketRow) {
  const { kind, category_id, sub_category_id, start_date, end_date } = ticket;
  const together = { work: { category_id, sub_category_id }, period: { start_date, end_date } };
  return { ...ticket, ...together, ...choiceOf(kind, assigneesOf(db, ticket)) };
}

function unassign({ db }: MemberCall, ticket: TicketRow, id: number) {
  db.run`delete from ticket_assignees where ticket_id = ${ticket.id} and membership_id = ${id}`;
}

/** Takes all tasks and complaints from a worker who has left the staff. They may live on as a resident's helper. */
export function unassignWorker(call: MemberCall, id: number) {
  const assigned = call.db.all<TicketRow>`
    select tickets.* from ticket_assignees join tickets on tickets.id = ticket_id where membership_id = ${id}`;
  for (const ticket of assigned) {
    unassign(call, ticket, id);
    withdrawNews(call, ticket);
  }
}
