import type { NoticeLink } from '../../../protocol/community/notice-links.ts';
import { noticeKinds, type UnreadCount } from '../../../protocol/community/notifications.ts';
import { palette } from '../../../protocol/palette.ts';
import type { UncheckedRoute } from '../../../protocol/routes.ts';
import type { Database } from '../database/database.ts';
import { table, types, type Row } from '../database/schema.ts';
import { anyOf, sql, when } from '../database/sql.ts';
import { Memberships, type Membership } from '../society/records.ts';
import type { Work } from './work.ts';

/** The entries of a member's notification list, from which the unread counts come. */
export const Notifications = table(
  'notifications',
  {
    id: types.id,
    membership_id: types.of(Memberships, 'cascade'),
    /** One of `noticeKinds`. Tiles show the unread count of their kind. */
    kind: types.integer,
    /** The record of that kind which it is about, or 0. */
    record_id: types.integer,
    subject: types.text,
    message: types.text,
    navigate: types.text,
    data: types.text,
    is_read: types.flag,
    read_at: types.text,
    created_at: types.text,
  },
  { indexes: ['membership_id, is_read', 'record_id, kind, membership_id'] },
);

type Notice = (NoticeLink | { route: UncheckedRoute; params?: object }) & {
  kind: number;
  /** The record that it is about, for `markRead` and `deleteNotifications`. */
  record_id?: number;
  subject: string;
  message: string;
  /** Further fields of the push message, such as its `type`. */
  push?: Record<string, string | number>;
  /** The membership that has asked and waits for this answer, unless its place was given to another person since. */
  awaited_by?: number | null;
};

type Sender = Pick<Work, 'db' | 'now' | 'push'>;

/** What each person was told in one transaction, which has its own `push`. */
const toldBy = new WeakMap<Work['push'], Set<string>>();

/** Whether somebody hears this for the first time, who may have several homes, or a seat on the committee too. */
function isNews(push: Work['push'], ...news: (string | number)[]) {
  const told = toldBy.get(push) ?? new Set();
  toldBy.set(push, told);
  const key = JSON.stringify(news);
  const isFirst = !told.has(key);
  told.add(key);
  return isFirst;
}

/** Somebody who is notified. Whoever has opened one of their homes in a society knows the others, too. */
type Receiver = Pick<Membership, 'person_id' | 'society_id' | 'last_login'> & { society: string; hasOpened: number };

const receiverOf = (db: Database, membership_id: number) =>
  db.one<Receiver>`
    select person_id, society_id, last_login, name as society, exists (
      select 1 from memberships as own
      where own.person_id = memberships.person_id and own.society_id = societies.id and own.last_login > '') as hasOpened
    from memberships join societies on societies.id = society_id where memberships.id = +${membership_id}`!;

/** Anybody can found a society and enter anybody's number there, so none rings one person's phones without end. */
const ringsAnHour = 60;
/** A party has more guests. */
const guestsAnHour = 300;
const rungBy = new WeakMap<Database, { hour: string; rings: Map<string, number> }>();

/**
 * Counts one more ring of somebody's phones, and tells whether they may ring. The gate is counted by itself: somebody
 * stands there, also on a morning of many bills. All societies that they have never opened share one count.
 */
function mayRing({ db, now }: Sender, { person_id, society_id, hasOpened }: Receiver, isAtGate: boolean) {
  const hour = now.slice(0, 13);
  if (rungBy.get(db)?.hour !== hour) rungBy.set(db, { hour, rings: new Map() });
  const { rings } = rungBy.get(db)!;
  const counter = JSON.stringify([person_id, hasOpened ? society_id : 0, isAtGate]);
  const count = (rings.get(counter) ?? 0) + 1;
  rings.set(counter, count);
  return count <= (isAtGate && hasOpened ? guestsAnHour : ringsAnHour);
}

const silence: Work['push'] = () => {};

/** For a `notify` that makes no phone ring, such as the one that replaces a notification after an edit. */
export const silently = <Context extends Pick<Work, 'push'>>(work: Context): Context => ({ ...work, push: silence });

/** Stores a notification for each of these memberships, and pushes it once to each person's phones. */
export function notify(sender: Sender, membershipIds: readonly number[], notice: Notice) {
  const { db, now, push } = sender;
  const { kind, record_id, subject, message, route: navigate, params } = notice;
  const data = params ? JSON.stringify(params) : '';
  for (const membership_id of membershipIds) {
    const entry = { membership_id, kind, record_id, subject, message, navigate, data, created_at: now };
    const id = db.insert(Notifications, entry);
    if (push !== silence) ring(sender, { ...entry, id }, notice);
  }
}

type Entry = Pick<Row<typeof Notifications>, 'id' | 'membership_id' | 'navigate' | 'data'>;

function ring(sender: Sender, { id, membership_id, navigate, data }: Entry, notice: Notice) {
  const { db, push } = sender;
  const { kind, subject, message, awaited_by } = notice;
  const receiver = receiverOf(db, membership_id);
  const { person_id, society_id, society, last_login } = receiver;
  if (!person_id || !isNews(push, person_id, society_id, subject, message)) return;
  const isAwaited = membership_id === awaited_by && last_login;
  if (!isAwaited && !mayRing(sender, receiver, kind === noticeKinds.visitorRequest)) return;
  push(person_id, {
    id: String(id),
    type: 'notification',
    title: subject,
    message,
    user_id: String(membership_id),
    apartment_id: String(society_id),
    apartment_name: society,
    action: navigate,
    param: data,
    // Of its row, where an app lists in white letters what arrives while it is open.
    bgcolor: palette.dark,
    ...Object.fromEntries(Object.entries(notice.push ?? {}).map(([key, value]) => [key, String(value)])),
  });
}

/** Marks the caller's notifications of a kind as read: those about one record, or all. */
export const markRead = (
  { db, now, member }: Pick<Work, 'db' | 'now'> & { member: Pick<Membership, 'id'> },
  kind: number,
  record_id?: number,
) => db.run`
  update notifications set is_read = 1, read_at = ${now}
  where membership_id = ${member.id} and is_read = 0 and kind = ${kind}
    ${when(record_id !== undefined, sql`and record_id = ${record_id ?? 0}`)}`;

/** Marks a record's notifications as read for everybody: somebody has done what they ask for. */
export const markReadByAll = ({ db, now }: Pick<Work, 'db' | 'now'>, kind: number, record_id: number) => db.run`
  update notifications set is_read = 1, read_at = ${now}
  where record_id = ${record_id} and kind = ${kind} and is_read = 0`;

/** Call it when the record is deleted, so that no notification leads nowhere. The memberships in `except` keep theirs. */
export const deleteNotifications = (db: Database, kind: number, record_id: number, except: number[] = []) => db.run`
  delete from notifications where record_id = ${record_id} and kind = ${kind} and membership_id not in ${anyOf(except)}`;

/** A member's unread notifications, counted by kind. */
export const unreadOf = (db: Database, membership_id: number) =>
  db.all<UnreadCount>`
    select kind as id, count(*) as count from notifications
    where membership_id = ${membership_id} and is_read = 0 group by kind`;

export const unreadCount = (db: Database, membership_id: number): number =>
  db.value<number>`select count(*) from notifications where membership_id = ${membership_id} and is_read = 0`!;
