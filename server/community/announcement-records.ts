import { announcementKind, meetingKind, type AnnouncementKind } from '../../protocol/community/announcement-kinds.ts';
import { ANNOUNCEMENT_ALERT_URL, type Announcement } from '../../protocol/community/announcements.ts';
import { format_date_time } from '../../protocol/dates.ts';
import { fullName, shorten } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { anyOf, sql } from '../core/database/sql.ts';
import { deleteNotifications, markRead, Notifications, notify, silently } from '../core/messages/notify.ts';
import { alertAddress } from '../core/messages/push.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall, Work } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { committeeOf, notAllowed, own } from '../core/requests/rights.ts';
import { versionOf } from '../core/requests/versions.ts';
import { personKey } from '../core/society/people.ts';
import { Societies, Wings, type Membership } from '../core/society/records.ts';
import { addressedTypes, audienceColumns, idsOf, isFor, markManaged, residentsOf } from './audience.ts';
import { sendAutomaticSms } from './sms-records.ts';

/** Announcements and meetings. */
export const Announcements = table(
  'announcements',
  {
    id: types.id,
    society_id: types.of(Societies),
    is_meeting: types.flag,
    name: types.text,
    description: types.text,
    meeting_datetime: types.text,
    ...audienceColumns,
    image: types.text,
    created_name: types.text,
    created_at: types.text,
    is_closed: types.flag,
    result_note: types.text,
  },
  { indexes: ['society_id, is_meeting'] },
);
export type AnnouncementRow = Row<typeof Announcements>;

export const kindOf = ({ is_meeting }: AnnouncementRow) => (is_meeting ? meetingKind : announcementKind);

/** The rows that a member may see. Every committee member is invited to every meeting, whatever their wing. */
export const visibleTo = (member: Membership, { is_meeting }: AnnouncementKind) =>
  sql`society_id = ${member.society_id} and is_meeting = ${is_meeting}
    and ${is_meeting && member.role === 'admin' ? sql`true` : isFor(member)}`;

/** The announcement or meeting with a posted id. Refuses one that is not for the caller. */
export function announcementOf(call: MemberCall, kind: AnnouncementKind, posted: unknown): AnnouncementRow {
  const item = own(call, Announcements, posted);
  if (!call.db.one`select 1 from announcements where id = ${id(posted)} and ${visibleTo(call.member, kind)}`)
    throw new Refusal(notAllowed);
  return item;
}

/** A stored file's extension comes from its content. */
export const isPicture = (image: string) => /\.(jpg|png|gif|webp)$/.test(image);

const formFields = ['name', 'description', 'meeting_datetime', 'wing_ids', 'type_ids', 'image', 'result_note'] as const;

/** Returns the function that turns a society's rows into the records that a member's app gets. */
export function recordMaker({ db, member }: { db: ReadOnlyDatabase; member: Membership }) {
  const wings = db.findAll(Wings, { society_id: member.society_id });
  const among = (all: readonly { id: number; name: string }[], stored: string) => {
    const chosen = all.filter(({ id }) => idsOf(stored).includes(id));
    return [chosen.map(({ id }) => id).join(), chosen.map(({ name }) => name).join(', ')];
  };
  return (row: AnnouncementRow): Announcement => {
    const { id, name, description: desc, meeting_datetime, image, created_name, is_closed, result_note } = row;
    const [wing_id, wing_name] = among(wings, row.wing_ids);
    const [unit_status_id, unit_status_name] = among(addressedTypes, row.type_ids);
    const audience = { wing_id, wing_name, unit_status_id, unit_status_name };
    const attachment = { image, is_image: Number(isPicture(image)) };
    const managing = member.role === 'admin' && { version: versionOf(row, formFields), ...markManaged(member, row) };
    return {
      id,
      name,
      desc,
      meeting_datetime,
      ...audience,
      ...attachment,
      created_name,
      is_closed,
      result_note,
      ...managing,
    };
  };
}

/** Makes phones ring and show the announcement on the whole screen. */
const ringing = { request_type: 'announcement', url: alertAddress(ANNOUNCEMENT_ALERT_URL) };

const summaryOf = ({ meeting_datetime, description }: AnnouncementRow) =>
  [format_date_time(meeting_datetime), description].filter(Boolean).join(': ');

const messageOf = (text: string) => shorten(text, 200);

/** Notifies members of an item, under its name with a prefix such as "Reminder: ". Only a new announcement rings. */
export function notifyAbout(work: Work, item: AnnouncementRow, members: number[], prefix = '', text = summaryOf(item)) {
  const { notice: kind, name } = kindOf(item);
  notify(work, members, {
    kind,
    record_id: item.id,
    subject: prefix + item.name,
    message: messageOf(text),
    route: `${name}View`,
    params: { data: { id: item.id } },
    push: item.is_meeting || prefix ? undefined : ringing,
  });
}

/** The grids count read notifications, so a resident who was addressed later than the others gets a read one now. */
export function markSeen(call: MemberCall, item: AnnouncementRow) {
  const { db, member } = call;
  const { notice: kind } = kindOf(item);
  if (member.role === 'user' && !db.find(Notifications, { record_id: item.id, kind, membership_id: member.id }))
    notifyAbout(silently(call), item, [member.id]);
  markRead(call, kind, item.id);
}

/** Who hears of an item: the addressed residents, and of a meeting the committee too, except `author`. */
export function recipientsOf(db: ReadOnlyDatabase, item: AnnouncementRow, author?: Membership) {
  const { may, residentMay } = kindOf(item);
  const committee = item.is_meeting ? committeeOf(db, item.society_id, may.see).map(({ id }) => id) : [];
  return [...residentsOf(db, item, residentMay), ...committee.filter(id => id !== author?.id)];
}

type Sender = Work & Pick<MemberCall, 'society' | 'member'>;
type Draft = Pick<AnnouncementRow, 'is_meeting' | 'name' | 'wing_ids' | 'type_ids'> & Partial<AnnouncementRow>;

const moduleOf = ({ is_meeting }: AnnouncementRow) => (is_meeting ? 'meeting' : 'announcement');
const firstPrefix = ({ is_meeting }: AnnouncementRow) => (is_meeting ? 'Meeting: ' : '');

/** Notifies members, and writes them an SMS if that is switched on. */
function tell(call: Sender, item: AnnouncementRow, members: number[], prefix: string) {
  notifyAbout(call, item, members, prefix);
  sendAutomaticSms(call, moduleOf(item), members, `${prefix}${item.name}. ${summaryOf(item)}`.trim());
}

/** Stores a new announcement or meeting and tells those whom it is for. */
export function publish(call: Sender, draft: Draft) {
  const { db, now, society, member } = call;
  const created_name = fullName(member);
  const id = db.insert(Announcements, { ...draft, society_id: society.id, created_name, created_at: now });
  const item = db.get(Announcements, id);
  tell(call, item, recipientsOf(db, item, member), firstPrefix(item));
  return item;
}

/**
 * After an edit: tells all of another date or text, which may hold another place, those who are addressed only now of the
 * item itself, and those who no longer are that it is not for them. What has no date only comes unread again.
 */
export function publishEdit(call: Sender, before: AnnouncementRow, item: AnnouncementRow) {
  const { db, member, today } = call;
  const { notice } = kindOf(item);
  const lastDate = before.meeting_datetime > item.meeting_datetime ? before.meeting_datetime : item.meeting_datetime;
  const isPast = item.is_closed > 0 || (lastDate !== '' && lastDate < today);
  const withOldAudience = { ...item, wing_ids: before.wing_ids, type_ids: before.type_ids };
  const isChanged = !isPast && JSON.stringify(withOldAudience) !== JSON.stringify(before);
  const toldBefore = recipientsOf(db, before);
  const recipients = recipientsOf(db, item);
  // Those who are no longer addressed could not open their notification, and of the change nobody has read yet.
  deleteNotifications(db, notice, item.id, isChanged ? [] : recipients);
  const known = new Set([...toldBefore, member.id]);
  if (!isPast) {
    const added = recipients.filter(id => !known.has(id));
    tell(call, item, added, firstPrefix(item));
  }
  if (isChanged) {
    db.run`update meeting_replies set is_outdated = 1 where meeting_id = ${item.id}`;
    const others = recipients.filter(id => known.has(id) && id !== member.id);
    if (lastDate) tell(call, item, others, 'Changed: ');
    else notifyAbout(silently(call), item, others);
  }
  // Whoever is still invited in another role hears nothing.
  const left = db.all<{ id: number }>`
    select id from memberships where id in ${anyOf(toldBefore)} and ${personKey} not in (
      select ${personKey} from memberships where id in ${anyOf(recipients)})`.map(({ id }) => id);
  withdraw(call, before, left, 'No longer for you');
}

/** Tells those who count on an item that it is deleted. */
export const cancel = (call: Sender, item: AnnouncementRow) =>
  withdraw(call, item, recipientsOf(call.db, item, call.member), 'Cancelled');

/** Only what is still to come: a meeting until it begins, and what is announced for a day until its end. */
function withdraw(call: Sender, item: AnnouncementRow, members: number[], why: string) {
  const { is_meeting, is_closed, meeting_datetime } = item;
  if (is_closed || meeting_datetime < (is_meeting ? call.now : call.today)) return;
  const { notice: kind, name } = kindOf(item);
  const subject = `${why}: ${item.name}`;
  const message = format_date_time(meeting_datetime);
  notify(call, members, { kind, subject, message, route: `${name}List` });
  sendAutomaticSms(call, moduleOf(item), members, `${subject}. ${message}`);
}
