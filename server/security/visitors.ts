import { noticeKinds } from '../../protocol/community/notifications.ts';
import { format, format_date } from '../../protocol/dates.ts';
import { VISITOR_QUEUE_LIST_URL } from '../../protocol/gatekeeper/entries.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import {
  listMode,
  VISITOR_DETAILS_URL,
  VISITOR_LIST_URL,
  VISITOR_PDF_DOWNLOAD_URL,
  VISITOR_SETTINGS_GET_URL,
  VISITOR_SETTINGS_SAVE_URL,
  VISITOR_ST_URL,
  type VisitorListFilter,
} from '../../protocol/security/visitors.ts';
import { pdf, tableOf } from '../core/documents/documents.ts';
import { markRead } from '../core/messages/notify.ts';
import { gone, Refusal } from '../core/refusal.ts';
import { answer, answerDownload, type Fields, type MemberCall } from '../core/requests/answer.ts';
import { date, flag, id, integer, record, text } from '../core/requests/read.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { Memberships } from '../core/society/records.ts';
import { gateSettingsOf } from '../gatekeeper/hosts.ts';
import { reasons } from '../gatekeeper/visitor-options.ts';
import {
  countVisits,
  findVisits,
  visitorOf,
  VisitorVehicles,
  type VisitFilter,
} from '../gatekeeper/visitor-records.ts';
import { chipOf } from './vehicle-records.ts';

const pageSize = 20;
const committee = { permission: adminMay.seeVisitors };
const residents = { permission: residentMay.seeVisitors };
const { visitorRequest, visitorEntry, visitorExit } = noticeKinds;

const periodOf = (body: Fields<Pick<VisitorListFilter, 'start_date' | 'end_date'>>) => ({
  from: date(body.start_date, 'From'),
  to: date(body.end_date, 'To'),
});

function listVisitors(call: MemberCall<VisitorListFilter>) {
  const { body } = call;
  const filter: VisitFilter = {
    ...periodOf(body),
    only: integer(body.current_mode) === listMode.inside ? 'inside' : undefined,
    is_staff: text(body.is_staff) ? Number(flag(body.is_staff)) : undefined,
    search: text(body.search, 'Search', 100),
  };
  const offset = integer(body.page_index, 'The page', 0, 1e6) * pageSize;
  const data = findVisits(call, filter, text(body.page_index) ? { limit: pageSize, offset } : {}).map(visitorOf);
  const nobody = filter.only ? 'Nobody is inside.' : 'No visitors in these days.';
  return { total: data.length, data, message: filter.search ? 'Nobody matches this search.' : nobody };
}

answer('admin', VISITOR_LIST_URL, committee, listVisitors);
answer('visitor', VISITOR_LIST_URL, {}, listVisitors);
answer('user', VISITOR_LIST_URL, residents, call => {
  // A request stays unread until it is decided.
  for (const kind of [visitorEntry, visitorExit]) markRead(call, kind);
  return listVisitors(call);
});

function showVisitor(call: MemberCall<{ id: number }>) {
  const [visit] = findVisits(call, { id: id(call.body.id) });
  if (!visit) throw gone();
  for (const kind of call.member.role === 'user' ? [visitorEntry, visitorExit] : [visitorRequest])
    markRead(call, kind, visit.id);
  const chips = call.db.findAll(VisitorVehicles, { visitor_id: visit.id }).map(chipOf);
  return { data: { ...visitorOf(visit), vehicles: chips.map(({ vcolor, ...chip }) => ({ ...chip, color: vcolor })) } };
}

answer('admin', VISITOR_DETAILS_URL, committee, showVisitor);
// A host's notification leads here, and they must see whom they decide on, whatever their permissions are.
answer(['user', 'visitor'], VISITOR_DETAILS_URL, {}, showVisitor);

answer('visitor', VISITOR_QUEUE_LIST_URL, {}, call => {
  const search = text(call.body.search, 'Search', 100);
  const data = findVisits(call, { only: 'waiting', search }).map(visit => {
    const host = call.db.find(Memberships, { id: visit.host_id });
    const { first_name = '', last_name = '', country_code_1 = '', contact = '', image = '' } = host ?? {};
    const number = { user_country_code: country_code_1, user_contact: contact };
    return { ...visitorOf(visit), first_name, last_name, ...number, user_image: image };
  });
  return { total: data.length, data, reasons, message: search ? 'Nobody matches this search.' : 'Nobody is waiting.' };
});

answer('admin', VISITOR_ST_URL, committee, call => {
  const count = (is_staff: number, only?: 'inside') =>
    countVisits(call, { from: call.today, to: call.today, is_staff, only });
  return {
    data: {
      today_visitor_count: count(0),
      today_still_inside_visitor_count: count(0, 'inside'),
      today_staff_count: count(1),
      today_still_inside_staff_count: count(1, 'inside'),
    },
  };
});

/** The rows are read before the document is handed to its thread, and other requests wait meanwhile. */
const mostInPdf = 20_000;

answerDownload('admin', VISITOR_PDF_DOWNLOAD_URL, committee, call => {
  const period = periodOf(call.body);
  const total = countVisits(call, period);
  if (total > mostInPdf) throw new Refusal(`These days have ${total} entries. Please choose a shorter period.`);
  const table = tableOf(findVisits(call, period).map(visitorOf), {
    In: ({ in_time }) => ({ date: in_time }),
    Out: ({ out_time }) => format(out_time, 'DD MMM LT'),
    Name: ({ name }) => name,
    Mobile: ({ contact }) => contact,
    Flat: ({ flat_number }) => flat_number,
    Type: ({ type_name }) => type_name,
    Status: ({ status_name }) => status_name,
  });
  const facts = { From: format_date(period.from), To: format_date(period.to), Entries: total };
  return { name: 'Visitors.pdf', bytes: pdf({ society: call.society, title: 'Visitors', facts, body: [table] }) };
});

const options = [
  { id: 1, name: 'Ask me before a visitor is let in' },
  { id: 2, name: 'Closed for visitors' },
];

answer('user', VISITOR_SETTINGS_GET_URL, residents, ({ db, member }) => {
  const settings = gateSettingsOf(db, member.id);
  const gatekeeper_settings = JSON.stringify({ md1: settings.asks, md2: settings.is_closed });
  return { options, gatekeeper_settings, version: versionOf(settings, ['asks', 'is_closed']) };
});

answer('user', VISITOR_SETTINGS_SAVE_URL, residents, call => {
  const { db, member, body } = call;
  const before = gateSettingsOf(db, member.id);
  const { md1 = before.asks, md2 = before.is_closed } = record(body.permission, 'The settings');
  const posted = { asks: Number(flag(md1)), is_closed: Number(flag(md2)) };
  const { asks, is_closed } = { ...before, ...edits(call, before, posted) };
  db.run`
    insert into gate_settings (membership_id, asks, is_closed) values (${member.id}, ${asks}, ${is_closed})
    on conflict (membership_id) do update set asks = excluded.asks, is_closed = excluded.is_closed`;
  return { message: 'Settings saved.' };
});
