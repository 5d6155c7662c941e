import { ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import { todoType, type TicketView } from '../../protocol/community/tickets.ts';
import { anyOf } from '../core/database/sql.ts';
import { deleteNotifications, notify } from '../core/messages/notify.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { committeeOf, isDenied } from '../core/requests/rights.ts';
import { isActive } from '../core/society/occupancy.ts';
import { membershipsOfOthers } from '../core/society/people.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { idsOf } from './audience.ts';
import { sendAutomaticSms } from './sms-records.ts';
import { optionOf, statuses } from './ticket-options.ts';
import { addMessage, isShownIn, nouns, permissionFor, Tickets, type TicketRow } from './ticket-records.ts';

/** Who hears of a ticket, and how. */

/** Where a member may open a ticket. What they were given is first among their tasks, unless they have raised it. */
function viewsFor(call: MemberCall, member: Membership, ticket: TicketRow) {
  const { kind, creator_id } = ticket;
  const views: TicketView[] = member.id === creator_id ? [kind, 'todo'] : ['todo', kind];
  return views.filter(
    view =>
      ticketViews[view].list.paths[member.role] &&
      !isDenied(call.db, member, permissionFor(view, member.role)) &&
      isShownIn({ ...call, member }, view, ticket),
  );
}

/** Notifies these members, but neither the sender, in whatever role, nor anyone who may not open the ticket. */
export function tell(call: MemberCall, ticket: TicketRow, ids: number[], subject: string, message: string) {
  const { db, person } = call;
  const { id, name, kind } = ticket;
  const params = { data: { id, name, type_id: kind === 'task' ? todoType.task : todoType.complaint } };
  const members = db.all<Membership>`
    select * from memberships where id in ${anyOf(membershipsOfOthers(db, ids, person))} and ${isActive}`;
  for (const member of members) {
    const [view] = viewsFor(call, member, ticket);
    if (!view) continue;
    const { notice, route } = ticketViews[view];
    notify(call, [member.id], { kind: notice, record_id: id, subject, message, route: `${route}Message`, params });
  }
}

/** Takes back the notifications of those who may no longer open the ticket where these lead. */
export function withdrawNews(call: MemberCall, ticket: TicketRow) {
  const { db } = call;
  for (const notice of new Set([ticketViews[ticket.kind].notice, ticketViews.todo.notice])) {
    const told = db.all<Membership>`
      select * from memberships where id in (
        select membership_id from notifications where record_id = ${ticket.id} and kind = ${notice})`;
    const mayOpen = (member: Membership) =>
      viewsFor(call, member, ticket).some(view => ticketViews[view].notice === notice);
    const readers = told.filter(mayOpen).map(({ id }) => id);
    deleteNotifications(db, notice, ticket.id, readers);
  }
}

/** The committee members who see such tickets and whose wing limit covers this one. */
const adminsInCharge = ({ db }: MemberCall, { society_id, kind, wing_ids }: TicketRow) =>
  committeeOf(db, society_id, ticketKinds[kind].may.see)
    .filter(({ permission_wing_id: limit }) => !limit || wing_ids === '[]' || idsOf(wing_ids).includes(limit))
    .map(({ id }) => id);

export function tellCommittee(call: MemberCall, ticket: TicketRow, except: number[]) {
  const ids = adminsInCharge(call, ticket).filter(id => !except.includes(id));
  tell(call, ticket, ids, `New ${nouns[ticket.kind].toLowerCase()}`, `${ticket.created_name}: ${ticket.name}`);
}

/** Tells the assignees and all who have written. Until somebody in charge has, everybody who is hears it. */
export function tellInvolved(call: MemberCall, ticket: TicketRow, message: string, except: number[] = []) {
  const { db, member } = call;
  const idsFrom = (rows: { id: number }[]) => rows.map(({ id }) => id);
  const assignees = idsFrom(db.all`select membership_id as id from ticket_assignees where ticket_id = ${ticket.id}`);
  const writers = idsFrom(
    db.all`select sender_id as id from ticket_messages where ticket_id = ${ticket.id} and sender_id is not null`,
  );
  const inCharge = adminsInCharge(call, ticket);
  // Whoever raised it at home has not answered it from their seat on the committee.
  const creator = db.find(Memberships, { id: ticket.creator_id });
  const answering = [creator?.id, ...membershipsOfOthers(db, [member.id, ...writers], { id: creator?.person_id ?? 0 })];
  const waiting = inCharge.some(id => answering.includes(id)) ? [] : inCharge;
  const ids = [...assignees, ...writers, ...waiting].filter(id => !except.includes(id));
  tell(call, ticket, ids, `${nouns[ticket.kind]}: ${ticket.name}`, message);
}

/** Only complaints have an automatic SMS. */
export function textAbout(call: MemberCall, { kind, name }: TicketRow, ids: (number | null)[], news: string) {
  const others = membershipsOfOthers(
    call.db,
    ids.filter(id => id !== null),
    call.person,
  );
  if (kind === 'complain') sendAutomaticSms(call, 'complaint', others, `${news} Complaint: ${name}`);
}

/** Stores another status and says so in the thread. Returns that sentence, or nothing where the status stays. */
export function changeStatus(call: MemberCall, ticket: TicketRow, status_id: number) {
  if (status_id === ticket.status_id) return '';
  const news = `Status changed to ${optionOf(statuses, status_id).name}.`;
  call.db.update(Tickets, ticket.id, { status_id });
  addMessage(call, ticket, news);
  textAbout(call, ticket, [ticket.creator_id], news);
  return news;
}
