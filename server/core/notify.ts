import type { UnreadCount } from '../../protocol/community/notifications.ts';
import type { RouteName } from '../../protocol/routes.ts';
import type { Work } from './answer.ts';
import type { Database } from './database.ts';
import { Memberships } from './records.ts';
import { table, types } from './schema.ts';

/** What a member is told inside the app: the notification lists, the unread counts, and a push to their phones. */
export const Notifications = table(
  'notifications',
  {
    id: types.id,
    membership_id: types.of(Memberships, 'cascade'),
    /** The kind whose unread entries a tile counts. */
    kind: types.integer,
    subject: types.text,
    message: types.text,
    navigate: types.text,
    data: types.text,
    is_read: types.flag,
    read_at: types.text,
    created_at: types.text,
  },
  { indexes: ['membership_id, is_read'] },
);

type Notice = {
  kind: number;
  subject: string;
  message: string;
  /** The screen that it opens, with its parameters. */
  route: RouteName;
  params?: object;
  /** More for the push message, such as its `type`. */
  push?: Record<string, string | number>;
};

/** Tells the members with these ids something, in the app and on their phones. */
export function notify(
  { db, now, push }: Pick<Work, 'db' | 'now' | 'push'>,
  members: readonly number[],
  notice: Notice,
) {
  const { kind, subject, message, route: navigate, params, push: more } = notice;
  const data = params ? JSON.stringify(params) : '';
  for (const membership_id of members) {
    const entry = { membership_id, kind, subject, message, navigate, data, created_at: now };
    const id = db.insert(Notifications, entry);
    const member = db.one<{ person_id: number | null; society_id: number; name: string }>`
      select person_id, society_id, name from memberships join societies on societies.id = society_id
      where memberships.id = ${membership_id}`!;
    if (!member.person_id) continue;
    push(member.person_id, {
      id: String(id),
      type: 'notification',
      title: subject,
      message,
      user_id: String(membership_id),
      apartment_id: String(member.society_id),
      apartment_name: member.name,
      action: navigate,
      param: data,
      ...Object.fromEntries(Object.entries(more ?? {}).map(([key, value]) => [key, String(value)])),
    });
  }
}

/** How many unread entries a member has of each kind, and in all. */
export const unreadOf = (db: Database, membership_id: number) =>
  db.all<UnreadCount>`
    select kind as id, count(*) as count from notifications
    where membership_id = ${membership_id} and is_read = 0 group by kind`;

export const unreadCount = (db: Database, membership_id: number): number =>
  db.value<number>`select count(*) from notifications where membership_id = ${membership_id} and is_read = 0`!;
