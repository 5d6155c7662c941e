import { ticketKinds } from '../../protocol/community/ticket-kinds.ts';
import {
  wingIdsOf,
  type Ticket,
  type TicketFilter,
  type TicketKind,
  type TicketOption,
} from '../../protocol/community/tickets.ts';
import { pdf, tableOf, type Cell } from '../core/documents/documents.ts';
import { findFile } from '../core/documents/files.ts';
import { answerDownload, type Fields, type MemberCall } from '../core/requests/answer.ts';
import { date, id } from '../core/requests/read.ts';
import { Wings } from '../core/society/records.ts';
import { audienceChoices } from './audience.ts';
import { categories, optionOf, priorities, statuses, subTypesOf } from './ticket-options.ts';
import { folders, messagesOf, nouns, recordOf, shownRecords, shownTicket, viewsByRole } from './ticket-records.ts';

type Columns = Record<string, (ticket: Ticket) => Cell>;

const day = (date?: string) => date && { date: date.slice(0, 10) };

function columnsOf({ db, society }: MemberCall, kind: TicketKind): Columns {
  const wings = db.findAll(Wings, { society_id: society.id });
  const wingNames = (ticket: Ticket) =>
    wings
      .filter(({ id }) => wingIdsOf(ticket).includes(id))
      .map(({ name }) => name)
      .join(', ');
  const assignees = { 'Assigned To': (ticket: Ticket) => ticket.assign_data.map(({ name }) => name).join(', ') };
  const ofKind: Columns =
    kind === 'task'
      ? { 'Start Date': ({ start_date }) => day(start_date), 'End Date': ({ end_date }) => day(end_date) }
      : { Wings: wingNames, Date: ({ created_at }) => day(created_at) };
  return {
    Name: ({ name }) => name,
    Type: ({ cat_name, category_id, sub_category_id }) =>
      sub_category_id ? `${cat_name}: ${optionOf(subTypesOf(category_id), sub_category_id).name}` : cat_name,
    Priority: ({ prority_name }) => prority_name,
    Status: ({ status_name }) => status_name,
    'Created By': ({ created_name }) => created_name,
    ...((kind === 'task' || kind === 'complain') && assignees),
    ...ofKind,
  };
}

/** A printed list says how it was narrowed, or it would pass for the whole. */
function filterFacts(call: MemberCall, kind: TicketKind, filter: Fields<TicketFilter>) {
  const nameIn = (options: TicketOption[], posted: unknown) => options.find(option => option.id === id(posted))?.name;
  return {
    From: day(date(filter.start_date, 'From')),
    To: day(date(filter.end_date, 'To')),
    Type: nameIn(categories[kind], filter.type_id),
    Priority: nameIn(priorities, filter.priority_id),
    Status: nameIn(statuses, filter.status_id),
    // A vendor's document holds nothing of the society beyond their own complaints.
    Wing: call.member.role === 'admin' ? nameIn(audienceChoices(call).wings, filter.wing_id) : undefined,
  };
}

for (const { view: kind, role, rights } of viewsByRole) {
  if (kind === 'todo' || role === 'user') continue;
  const { listPdf, detailsPdf } = ticketKinds[kind];

  answerDownload(role, listPdf, rights, call => {
    const { society, body } = call;
    const title = `${nouns[kind]}s`;
    const records = shownRecords(call, kind, body);
    const facts = filterFacts(call, kind, body);
    const content = records.length ? tableOf(records, columnsOf(call, kind)) : { text: `No ${title.toLowerCase()}.` };
    return { name: `${title}.pdf`, bytes: pdf({ society, title, facts, body: [content] }) };
  });

  answerDownload(role, detailsPdf, rights, call => {
    const { db, society, body } = call;
    const ticket = shownTicket(call, kind, body.id);
    const record = recordOf(call, ticket);
    const facts = Object.fromEntries(Object.entries(columnsOf(call, kind)).map(([name, cell]) => [name, cell(record)]));
    const messages = tableOf(messagesOf(db, ticket), {
      Date: ({ created_at }) => ({ date: created_at }),
      From: ({ name }) => name,
      Message: ({ desc, image }) => (image ? `${desc} (with a picture)`.trim() : desc),
    });
    const file = findFile(db, folders[kind] + ticket.image);
    const picture = file && ['image/jpeg', 'image/png'].includes(file.type) ? file.content : undefined;
    const title = nouns[kind];
    return {
      name: `${title}.pdf`,
      bytes: pdf({ society, title, facts, picture, body: [{ title: 'Messages', ...messages }] }),
    };
  });
}
