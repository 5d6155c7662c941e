import { COMPLAIN_ASSIGN_LIST_URL, COMPLAIN_ASSIGN_SAVE_URL } from '../../protocol/community/complaints.ts';
import { GET_CATEGORY_LISTS, TASK_ASSIGN_LIST_URL } from '../../protocol/community/tasks.ts';
import { ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import {
  kindNames,
  ticketQuery,
  ticketStatus,
  type TicketDraft,
  type TicketKind,
  type TicketOption,
} from '../../protocol/community/tickets.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { deleteNotifications, markRead } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerPerson, type Fields, type MemberCall } from '../core/requests/answer.ts';
import { choice, date, flag, id, list, required, text } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { Units } from '../core/society/records.ts';
import { showsNumbers } from '../society/residents.ts';
import { audienceChoices } from './audience.ts';
import {
  assign,
  assigneesOf,
  choiceOf,
  formValues,
  groupKeys,
  groupsOf,
  inGroups,
  offeredFor,
  readChoice,
  unregisteredNotice,
} from './ticket-assignees.ts';
import { changeStatus, tell, tellCommittee, tellInvolved } from './ticket-news.ts';
import { categories, priorities, statuses, subTypesOf } from './ticket-options.ts';
import {
  addMessage,
  addTicket,
  checkChanges,
  folders,
  messagesOf,
  nouns,
  optionListsOf,
  shownRecords,
  shownTicket,
  Tickets,
  viewsByRole,
  type TicketRow,
} from './ticket-records.ts';

for (const { view, role, rights } of viewsByRole)
  answer(role, ticketViews[view].list, rights, call => {
    markRead(call, ticketViews[view].notice);
    const records = shownRecords(call, view, call.body);
    const plural = `${nouns[view === 'todo' ? 'task' : view].toLowerCase()}s`;
    const lists = optionListsOf(call, view);
    const isFiltered = ticketQuery.some(key => key !== 'token' && call.body[key]);
    const none = (what: string) => `No ${what}${isFiltered ? ' match the filter' : ''}.`;
    // A vendor's screen has one list for both.
    if (role === 'vendor')
      return { total: records.length, data: records, message: none('assigned complaints'), ...lists };
    const data = records.filter(({ status_id }) => status_id !== ticketStatus.closed);
    const completed_data = records.filter(({ status_id }) => status_id === ticketStatus.closed);
    const messages = { message: none(`open ${plural}`), completed_message: none(`closed ${plural}`) };
    return { total: data.length, data, completed_data, ...messages, ...lists };
  });

type SaveCall = MemberCall<TicketDraft>;

/** An option that may be left unchosen. */
const readOptional = (posted: unknown, options: TicketOption[], label: string) =>
  id(posted) ? choice(posted, options, label) : undefined;

/** The task form's choice, a list of at most one id, wins over the stored id that is posted beside it. */
const selected = (chosen: unknown, stored: unknown) => (chosen === undefined ? stored : list(chosen, id)[0]);

/** What every form has. An empty description or picture keeps the stored one. */
const readContent = ({ db, body }: SaveCall, kind: TicketKind) => ({
  name: required(body.name, 'Name', 120),
  work: readWork(body, kind),
  description: text(body.desc, 'Description') || undefined,
  image: storeFile(db, folders[kind], body.image) || undefined,
});

function readWork(body: Fields<TicketDraft>, kind: TicketKind) {
  const category_id = choice(selected(body.selectedCategory, body.category_id), categories[kind], 'Category');
  const subType = selected(body.selectedSubCat, body.sub_category_id);
  return { category_id, sub_category_id: readOptional(subType, subTypesOf(category_id), 'Sub Type') ?? 0 };
}

function readPeriod(body: Fields<TicketDraft>) {
  const start_date = date(body.start_date, 'Start Date');
  const end_date = date(body.end_date, 'End Date');
  if (end_date && end_date < start_date) throw new Refusal('End Date must not be before Start Date.');
  return { start_date, end_date };
}

/**
 * None chosen means all. A record may name a wing that has been deleted since, so unknown ids are dropped. Whoever is limited
 * to a wing chooses none: a ticket that they edit keeps those that it has.
 */
function readWings(call: SaveCall, before?: TicketRow) {
  const { permission_wing_id: limit } = call.member;
  if (limit) return before?.wing_ids ?? JSON.stringify([limit]);
  const posted = list(call.body.wing_id, id, 'Wing');
  const offered = audienceChoices(call).wings.map(wing => wing.id);
  return JSON.stringify(offered.filter(id => posted.includes(id)));
}

function saveForCommittee(call: SaveCall, kind: TicketKind) {
  const { db, body } = call;
  const { may } = ticketKinds[kind];
  checkRight(call, id(body.id) ? may.edit : may.add);
  const before = id(body.id) ? shownTicket(call, kind, body.id) : undefined;
  if (before) checkChanges(call, before);
  const posted = {
    ...readContent(call, kind),
    priority_id: readOptional(body.prority_id, priorities, 'Priority'),
    status_id: readOptional(body.status_id, statuses, 'Status'),
    wing_ids: readWings(call, before),
    is_public: Number(flag(body.is_public)),
    ...(kind === 'task' && { period: readPeriod(body), ...readChoice(kind, body) }),
  };
  const changes = before ? edits(call, formValues(db, before), posted) : posted;
  const { name, description, image, priority_id, status_id, wing_ids, is_public, work, period, ...assignees } = changes;
  const fields = { name, description, image, priority_id, wing_ids, is_public, ...work, ...period };
  const idsOf = (people: { id: number }[]) => people.map(person => person.id);

  if (!before) {
    const ticket = addTicket(call, { kind, ...fields, status_id });
    const added = assign(call, ticket, assignees);
    tellCommittee(call, ticket, idsOf(added));
    return { message: `${nouns[kind]} added.${unregisteredNotice(added)}` };
  }
  // A resident's picture may be their proof. So the committee's does not replace it, but stands in a message of its own.
  const isOurs = messagesOf(db, before)[0].is_admin;
  db.update(Tickets, before.id, isOurs ? fields : { ...fields, image: undefined });
  const ticket = db.get(Tickets, before.id);
  if (image && isOurs) deleteFile(db, folders[kind], before.image);
  if (image && !isOurs) addMessage(call, ticket, '', image);
  db.run`
    update ticket_messages set text = ${ticket.description || ticket.name}, image = ${ticket.image}
    where id = (select min(id) from ticket_messages where ticket_id = ${ticket.id})`;
  const isChanged = image || JSON.stringify(ticket) !== JSON.stringify(before);
  const news = changeStatus(call, ticket, status_id ?? ticket.status_id) || (isChanged && 'The details were changed.');
  const added = assign(call, ticket, assignees);
  if (news) tellInvolved(call, ticket, news, idsOf(added));
  return { message: `${nouns[kind]} saved.${unregisteredNotice(added)}` };
}

for (const kind of kindNames) {
  const { save, remove, may, residentMay, notice } = ticketKinds[kind];
  answer('admin', save, { permission: [may.add, may.edit] }, call => saveForCommittee(call, kind));

  if (kind !== 'task')
    answer('user', save, { permission: residentMay }, call => {
      const unit = call.db.find(Units, { id: call.member.unit_id });
      const wing_ids = JSON.stringify(unit ? [unit.wing_id] : []);
      const { work, ...content } = readContent(call, kind);
      tellCommittee(call, addTicket(call, { kind, ...content, ...work, wing_ids }), []);
      return { message: `${nouns[kind]} sent to the committee.` };
    });

  answer('admin', remove, { permission: may.remove }, call => {
    const { db, body } = call;
    const ticket = shownTicket(call, kind, body.id);
    checkChanges(call, ticket);
    for (const { image } of messagesOf(db, ticket)) deleteFile(db, folders[kind], image);
    for (const noticeKind of [notice, ticketViews.todo.notice]) deleteNotifications(db, noticeKind, ticket.id);
    db.delete(Tickets, ticket.id);
    return { message: `${nouns[kind]} deleted.` };
  });
}

const { complain, task } = ticketKinds;

const committeeOnly = () => new Refusal('Only the committee can add, edit or delete a complaint.');
answer('vendor', complain.save, {}, committeeOnly);
answer('vendor', complain.remove, {}, committeeOnly);

answerPerson(GET_CATEGORY_LISTS, {}, ({ body }) => ({
  sub_category: subTypesOf(id(selected(body.selectedCategory, body.category_id))),
}));

const assignment = (call: MemberCall, kind: TicketKind, ticket?: TicketRow) => ({
  data: groupsOf(kind, offeredFor(call, kind, ticket)),
  assign_data: choiceOf(kind, assigneesOf(call.db, ticket)),
});

answer('admin', TASK_ASSIGN_LIST_URL, { permission: [task.may.add, task.may.edit] }, call =>
  assignment(call, 'task', id(call.body.id) ? shownTicket(call, 'task', call.body.id) : undefined),
);

answer('admin', COMPLAIN_ASSIGN_LIST_URL, { permission: complain.may.see }, call => {
  const { data, assign_data } = assignment(call, 'complain', shownTicket(call, 'complain', call.body.id));
  return { data, assign_data: withVersion(assign_data, groupKeys) };
});

answer('admin', COMPLAIN_ASSIGN_SAVE_URL, { permission: complain.may.see }, call => {
  const ticket = shownTicket(call, 'complain', call.body.id);
  checkChanges(call, ticket);
  const before = choiceOf('complain', assigneesOf(call.db, ticket));
  const added = assign(call, ticket, edits(call, before, readChoice('complain', call.body)));
  const { creator_id, name } = ticket;
  const names = added.map(person => person.name).join(', ');
  if (creator_id && names && !added.some(person => person.id === creator_id))
    tell(call, ticket, [creator_id], `Complaint: ${name}`, `Assigned to ${names}.`);
  return { message: `Assignment saved.${unregisteredNotice(added)}` };
});

answer('user', COMPLAIN_ASSIGN_LIST_URL, { permission: complain.residentMay }, call => {
  const assignees = assigneesOf(call.db, shownTicket(call, 'complain', call.body.id));
  const groups = inGroups('complain', assignees)
    .filter(({ people }) => people.length)
    .map(({ title, role, people }) => {
      const isListed = showsNumbers(call) || (role !== 'user' && role !== 'admin');
      const shown = people.map(({ id, name, country_code_1, contact }) => {
        const number = isListed ? { country_code_1, contact } : { contact: '' };
        return { id, name, ...number };
      });
      return [title, shown] as const;
    });
  return { total: assignees.length, assing_user: Object.fromEntries(groups), message: 'Nobody is assigned yet.' };
});
