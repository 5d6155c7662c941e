import { roleIds } from '../../protocol/account/memberships.ts';
import { ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import {
  kindNames,
  ticketStatus,
  todoType,
  type ThreadMessage,
  type Ticket,
  type TicketFilter,
  type TicketKind,
  type TicketView,
} from '../../protocol/community/tickets.ts';
import type { Role } from '../../protocol/endpoint.ts';
import { dayOf } from '../core/clock.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types, type NewRow, type Row } from '../core/database/schema.ts';
import { sql, when, type Fragment } from '../core/database/sql.ts';
import type { Folder } from '../core/documents/files.ts';
import { gone } from '../core/refusal.ts';
import type { Fields, MemberCall } from '../core/requests/answer.ts';
import { date, id } from '../core/requests/read.ts';
import { reaches } from '../core/requests/rights.ts';
import { Memberships, Societies, Wings } from '../core/society/records.ts';
import { audienceChoices, checkManages, concerns, concernsHomeOf, idsOf } from './audience.ts';
import { categories, categoryColor, optionOf, priorities, priority, statuses } from './ticket-options.ts';

/** Complaints, proposals, suggestions and tasks. They share their ids, because a to-do list mixes two of the kinds. */
export const Tickets = table(
  'tickets',
  {
    id: types.id,
    society_id: types.of(Societies),
    kind: types.oneOf(kindNames),
    name: types.text,
    /** Screens show the description and the picture as the first message, which repeats them. */
    description: types.text,
    image: types.text,
    category_id: types.integer,
    sub_category_id: types.integer,
    priority_id: types.integerOr(priority.medium),
    status_id: types.integerOr(ticketStatus.new),
    wing_ids: types.textOr('[]'),
    is_public: types.flag,
    start_date: types.text,
    end_date: types.text,
    creator_id: types.maybe(Memberships, 'set null'),
    created_name: types.text,
    created_at: types.text,
  },
  { indexes: ['society_id, kind', 'creator_id'] },
);
export type TicketRow = Row<typeof Tickets>;

const TicketMessages = table(
  'ticket_messages',
  {
    id: types.id,
    ticket_id: types.of(Tickets, 'cascade'),
    sender_id: types.maybe(Memberships, 'set null'),
    name: types.text,
    role_id: types.integer,
    text: types.text,
    image: types.text,
    created_at: types.text,
  },
  { indexes: ['ticket_id', 'sender_id'] },
);

export const TicketAssignees = table(
  'ticket_assignees',
  { ticket_id: types.of(Tickets, 'cascade'), membership_id: types.of(Memberships, 'cascade') },
  { unique: ['ticket_id, membership_id'], indexes: ['membership_id'] },
);

export const nouns: Record<TicketKind, string> = {
  complain: 'Complaint',
  proposal: 'Proposal',
  suggestion: 'Suggestion',
  task: 'Task',
};

export const folders: Record<TicketKind, Folder> = {
  complain: '/uploads/complaints/',
  proposal: '/storage/proposal/',
  suggestion: '/storage/suggestion/',
  task: '/storage/task/',
};

/** The permission that a role needs for a view. Guards, workers and vendors need none. */
export function permissionFor(view: TicketView, role: Role) {
  if (role === 'user') return ticketViews[view].residentMay;
  return role === 'admin' && view !== 'todo' ? ticketKinds[view].may.see : undefined;
}

/** Each view with each role that has it. */
export const viewsByRole = [...kindNames, 'todo' as const].flatMap(view =>
  (Object.keys(ticketViews[view].list.paths) as Role[]).map(role => ({
    view,
    role,
    rights: { permission: permissionFor(view, role) },
  })),
);

type Reader = Pick<MemberCall, 'society' | 'member'> & { db: ReadOnlyDatabase };
export type Writer = Pick<MemberCall, 'db' | 'now' | 'member'>;

/** The condition on `tickets` for those that concern some wings. One that names none concerns all. */
const orAll = (concerned: Fragment) => sql`(wing_ids = '[]' or ${concerned})`;

/** The condition on `tickets` for what a member sees in a view. */
function isShown({ society, member }: Reader, view: TicketView) {
  const isAssigned = sql`tickets.id in (select ticket_id from ticket_assignees where membership_id = ${member.id})`;
  if (view === 'todo') return isAssigned;
  const ofKind = sql`society_id = ${society.id} and kind = ${view}`;
  const isOwn = sql`creator_id = ${member.id}`;
  if (member.role === 'admin') {
    const limit = member.permission_wing_id;
    return sql`${ofKind} ${when(limit, sql`and (${orAll(concerns(limit))} or ${isOwn} or ${isAssigned})`)}`;
  }
  if (member.role !== 'user') return sql`${ofKind} and ${isAssigned}`;
  return sql`${ofKind} and (${isOwn} or (is_public and ${orAll(concernsHomeOf(member))}))`;
}

/** Whether a member finds a ticket in a view. */
export const isShownIn = (reader: Reader, view: TicketView, { id }: TicketRow) =>
  !!reader.db.one`select 1 from tickets where id = ${id} and ${isShown(reader, view)}`;

/** The ticket with a posted id. One that the member may not see is refused as if it did not exist. */
export function shownTicket(call: Reader, view: TicketView, posted: unknown) {
  const ticket = call.db.one<TicketRow>`select * from tickets where id = ${id(posted)} and ${isShown(call, view)}`;
  if (!ticket) throw gone();
  return ticket;
}

/**
 * Whether a committee member may change a ticket. Their limit to a wing does not count where all wings are concerned, or
 * they could not touch the tasks of a full admin.
 */
function changeRule({ db, member }: Reader) {
  const wings = db.findAll(Wings, { society_id: member.society_id });
  return ({ wing_ids }: Pick<TicketRow, 'wing_ids'>) => {
    const concerned = idsOf(wing_ids);
    return !concerned.length || wings.every(({ id }) => concerned.includes(id)) || reaches(member, concerned);
  };
}

export function checkChanges(reader: Reader, ticket: TicketRow) {
  if (!changeRule(reader)(ticket)) checkManages(reader.member, ticket);
}

const nameInSql = sql`trim(first_name || ' ' || last_name)`;

/** The records that meet a condition, the newest first. */
function recordsWhere(reader: Reader, condition: Fragment): Ticket[] {
  const mayChange = reader.member.role === 'admin' ? changeRule(reader) : undefined;
  const rows = reader.db.all<TicketRow & { assignees: string }>`
    select *, ${nameNow(sql`creator_id`, sql`created_name`)} as created_name, (
      select json_group_array(json_object('name', ${nameInSql}))
      from ticket_assignees join memberships on memberships.id = membership_id where ticket_id = tickets.id
    ) as assignees
    from tickets where ${condition} order by id desc`;
  return rows.map(row => {
    const { id, kind, name, image, category_id, sub_category_id, status_id, is_public, created_name, created_at } = row;
    const status = optionOf(statuses, status_id);
    const urgency = optionOf(priorities, row.priority_id);
    return {
      id,
      name,
      desc: row.description,
      image,
      category_id,
      cat_name: optionOf(categories[kind], category_id).name,
      cat_color: categoryColor,
      sub_category_id,
      prority_id: urgency.id,
      prority_name: urgency.name,
      prority_color: urgency.color,
      status_id,
      status_name: status.name,
      color: status.color,
      wing_id: idsOf(row.wing_ids).join(),
      is_public,
      created_name,
      created_at,
      assign_data: JSON.parse(row.assignees),
      start_date: kind === 'task' ? row.start_date : dayOf(created_at),
      end_date: row.end_date,
      type_id: kind === 'task' ? todoType.task : todoType.complaint,
      ...(mayChange && { may_change: Number(mayChange(row)) }),
    };
  });
}

export const recordOf = (reader: Reader, { id }: TicketRow) => recordsWhere(reader, sql`id = ${id}`)[0];

/** What a member sees in a view, within a posted filter. The dates are those of raising a ticket. */
export function shownRecords(call: Reader, view: TicketView, filter: Fields<TicketFilter>) {
  const from = date(filter.start_date, 'From');
  const to = date(filter.end_date, 'To');
  const status = id(filter.status_id);
  const urgency = id(filter.priority_id);
  const category = id(filter.type_id);
  const wing = id(filter.wing_id);
  return recordsWhere(
    call,
    sql`${isShown(call, view)}
      ${when(from, sql`and created_at >= ${from}`)} ${when(to, sql`and date(created_at) <= ${to}`)}
      ${when(status, sql`and status_id = ${status}`)} ${when(urgency, sql`and priority_id = ${urgency}`)}
      ${when(category, sql`and category_id = ${category}`)} ${when(wing, sql`and ${orAll(concerns(wing))}`)}`,
  );
}

/** The lists for a view's forms and filters. */
export function optionListsOf(call: Reader, view: TicketView) {
  if (view === 'todo') return { status: statuses };
  const wings = call.member.role === 'user' ? [] : audienceChoices(call).wings;
  return {
    [`${view}_status`]: statuses,
    [`${view}_types`]: categories[view],
    [`${view}_prorities`]: priorities,
    wings,
  };
}

export const messagesOf = (db: ReadOnlyDatabase, ticket: TicketRow, after = 0) =>
  db.all<ThreadMessage>`
    select id, ${nameNow(sql`sender_id`, sql`name`)} as name, text as "desc", image,
      role_id = ${roleIds.admin} as is_admin, role_id, created_at
    from ticket_messages where ticket_id = ${ticket.id} and id > ${after} order by id`;

/** For `memberships`: a resident's name carries their unit, so that whoever comes to help knows where to go. */
export const nameWithUnit = sql`trim(${nameInSql} || coalesce((
  select ' (' || wings.name || ' ' || number || ')' from units join wings on wings.id = wing_id
  where units.id = memberships.unit_id), ''))`;

/** The stored name is for those who have left. The others' door may have another number by now. */
const nameNow = (member: Fragment, stored: Fragment) =>
  sql`coalesce((select ${nameWithUnit} from memberships where memberships.id = ${member}), ${stored})`;

const signatureOf = ({ db, member }: Writer) =>
  db.value<string>`select ${nameWithUnit} from memberships where id = ${member.id}`!;

export function addMessage(writer: Writer, { id: ticket_id }: TicketRow, text: string, image = '') {
  const { db, now, member } = writer;
  const sender = { sender_id: member.id, name: signatureOf(writer), role_id: roleIds[member.role] };
  db.insert(TicketMessages, { ticket_id, ...sender, text, image, created_at: now });
}

/** Stores a new ticket with its first message. */
export function addTicket(writer: Writer, fields: Omit<NewRow<typeof Tickets>, 'society_id'>) {
  const { db, now, member } = writer;
  const creator = { society_id: member.society_id, creator_id: member.id, created_name: signatureOf(writer) };
  const ticket = db.get(Tickets, db.insert(Tickets, { ...fields, ...creator, created_at: now }));
  addMessage(writer, ticket, ticket.description || ticket.name, ticket.image);
  return ticket;
}
