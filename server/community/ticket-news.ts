import { ticketViews } from '../../protocol/community/ticket-kinds.ts';
import { todoType, type TicketView } from '../../protocol/community/tickets.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { notify } from '../core/messages/notify.ts';
import { membershipsOfOthers } from '../core/society/people.ts';
import { isActive } from '../core/society/occupancy.ts';
import type { Membership } from '../core/society/records.ts';
import { committeeOf, isDenied } from '../core/requests/rights.ts';
import { listOf } from '../core/database/sql.ts';
import { idsOf } from './audience.ts';
import { sendAutomaticSms } from './sms-records.ts';
import { optionOf, statuses } from './ticket-options.ts';
import { addMessage, nouns, permissionFor, Tickets, type TicketRow } from './ticket-records.ts';

/** Who hears of a ticket, and how. */

/** Where a member finds a ticket that they have raised or were given. */
const viewFor = ({ id, role }: Membership, { kind, creator_id }: TicketRow): TicketView =>
  role === 'admin' || role === 'vendor' || id === creator_id ? kind : 'todo';

/** Notifies these members, but neither the sender, in whatever role, nor anyone who may not open the ticket. */
export function tell(call: MemberCall, ticket: TicketRow, ids: number[], subject: string, message: string) {
  const { db, person } = call;
  const { id, name, kind } = ticket;
  const params = { data: { id, name, type_id: kind === 'task' ? todoType.task : todoType.complaint } };
  const members = db.all<Membership>`
    select * from memberships where id in ${listOf(membershipsOfOthers(db, ids, person))} and ${isActive}`;
  for (const member of members) {
    const view = viewFor(member, ticket);
    if (isDenied(db, member, permissionFor(view, member.role))) continue;
    const { notice, route } = ticketViews[view];
    notify(call, [member.id], { kind: notice, record_id: id, subject, message, route: `${route}Message`, params });
  }
}

/** The committee members whose wing limit covers a ticket. */
const adminsInCharge = ({ db }: MemberCall, { society_id, wing_ids }: TicketRow) =>
  committeeOf(db, society_id)
    .filter(({ permission_wing_id: limit }) => !limit || idsOf(wing_ids).includes(limit))
    .map(({ id }) => id);

export function tellCommittee(call: MemberCall, ticket: TicketRow, except: number[]) {
  const ids = adminsInCharge(call, ticket).filter(id => !except.includes(id));
  tell(call, ticket, ids, `New ${nouns[ticket.kind].toLowerCase()}`, `${ticket.created_name}: ${ticket.name}`);
}

/** Tells the creator, the assignees, and the committee members who have answered and so await the reply. */
export function tellInvolved(call: MemberCall, ticket: TicketRow, message: string, except: number[] = []) {
  const involved = call.db.all<{ id: number }>`
    select creator_id as id from tickets where id = ${ticket.id} and creator_id is not null
    union select membership_id from ticket_assignees where ticket_id = ${ticket.id}
    union select sender_id from ticket_messages
      where ticket_id = ${ticket.id} and sender_id in ${listOf(adminsInCharge(call, ticket))}`;
  const ids = involved.map(({ id }) => id).filter(id => !except.includes(id));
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
