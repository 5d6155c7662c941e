import { recordKeyOf, ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import { ticketStatus, type TicketReply, type TicketView } from '../../protocol/community/tickets.ts';
import { storeFile } from '../core/documents/files.ts';
import { markRead } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, flag, id, text } from '../core/requests/read.ts';
import { checkRight, notAllowed } from '../core/requests/rights.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { assigneesOf, choiceOf, formFields, formValues, groupsOf } from './ticket-assignees.ts';
import { changeStatus, tellInvolved, withdrawNews } from './ticket-news.ts';
import { subTypesOf } from './ticket-options.ts';
import {
  addMessage,
  checkChanges,
  folders,
  messagesOf,
  nouns,
  optionListsOf,
  recordOf,
  shownTicket,
  TicketAssignees,
  Tickets,
  viewsByRole,
  type TicketRow,
} from './ticket-records.ts';

type ReplyCall = MemberCall<TicketReply>;

for (const { view, role, rights } of viewsByRole) {
  const { thread, poll, reply, notice } = ticketViews[view];

  answer(role, thread, rights, call => {
    const ticket = shownTicket(call, view, call.body.id);
    markRead(call, notice, ticket.id);
    return {
      data: messagesOf(call.db, ticket),
      [recordKeyOf(view, role)]: {
        ...recordOf(call, ticket),
        // Where only the first message shows the description, an app may write its reply into this field.
        ...(view !== 'task' && { desc: '' }),
        version: versionFor(call, view, ticket),
      },
      ...optionListsOf(call, view),
      ...(view === 'task' && forTaskForm(call, ticket)),
    };
  });

  answer(role, poll, rights, call => {
    const ticket = shownTicket(call, view, call.body[`${view}_id`]);
    const data = messagesOf(call.db, ticket, id(call.body.last_id));
    if (data.length) markRead(call, notice, ticket.id);
    return { data };
  });

  answer(role, reply, rights, call => {
    const ticket = shownTicket(call, view, call.body.id);
    if (call.body.action_type === 'is_public') return setPublic(call, ticket);
    return addReply(call, ticket, view === 'task' || view === 'todo' ? readStatus(call, ticket) : ticket.status_id);
  });
}

/** Of what the reader may change: the committee everything, an assignee the status. */
function versionFor({ db, member }: MemberCall, view: TicketView, ticket: TicketRow) {
  if (member.role === 'admin') return versionOf(formValues(db, ticket), formFields);
  return view === 'todo' ? versionOf(ticket, ['status_id']) : undefined;
}

/** The form only takes the assignees' names from the groups, so they hold nobody else. */
function forTaskForm({ db }: MemberCall, ticket: TicketRow) {
  const assignees = assigneesOf(db, ticket);
  const task_sub_types = subTypesOf(ticket.category_id);
  return { task_sub_types, assign_dd: groupsOf('task', assignees), assign_data: choiceOf('task', assignees) };
}

function setPublic(call: ReplyCall, ticket: TicketRow) {
  const { may } = ticketKinds[ticket.kind];
  if (call.member.role !== 'admin') throw new Refusal(notAllowed);
  checkRight(call, [may.edit, may.remove]);
  checkChanges(call, ticket);
  call.db.update(Tickets, ticket.id, { is_public: Number(flag(call.body.is_public)) });
  withdrawNews(call, ticket);
  return { message: `${nouns[ticket.kind]} saved.` };
}

/** An untouched drop-down sends the status that the screen has loaded, which must not undo a newer change. */
function readStatus(call: ReplyCall, ticket: TicketRow) {
  const { db, body, member } = call;
  const chosen = id(body.new_status_id);
  if (!chosen || chosen === id(body.status_id) || chosen === ticket.status_id) return ticket.status_id;
  if (!db.find(TicketAssignees, { ticket_id: ticket.id, membership_id: member.id })) checkChanges(call, ticket);
  const status_id = choice(chosen, Object.values(ticketStatus), 'Status');
  // Refuses to replace, unknowingly, what somebody else has chosen meanwhile.
  edits(call, ticket, { status_id });
  return status_id;
}

function addReply(call: ReplyCall, ticket: TicketRow, status_id: number) {
  const { db, body, member } = call;
  if (ticket.status_id === ticketStatus.closed && status_id === ticketStatus.closed)
    throw new Refusal(`This ${nouns[ticket.kind].toLowerCase()} is closed.`);
  const message = text(body.desc, 'The message');
  const image = storeFile(db, folders[ticket.kind], body.image);
  const news = changeStatus(call, ticket, status_id);
  if (message || image) addMessage(call, ticket, message, image);
  else if (!news) throw new Refusal('Please write a message.');
  const said = message || (image && 'Sent a picture.');
  tellInvolved(call, ticket, [news, said && `${member.first_name}: ${said}`].filter(Boolean).join(' '));
  return { message: 'Message sent.' };
}
