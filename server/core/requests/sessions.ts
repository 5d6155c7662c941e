import { memberStatus } from '../../../protocol/society/members.ts';
import { dayOf } from '../clock.ts';
import type { Database } from '../database/database.ts';
import { table, types, type Row } from '../database/schema.ts';
import { sql } from '../database/sql.ts';
import { Refusal } from '../refusal.ts';
import { fingerprint, newToken } from '../secrets.ts';
import { Memberships, People, Societies, type Membership, type Person, type Society } from '../society/records.ts';
import { dailyJob } from './jobs.ts';

/** A login: of a person, or of a person inside one membership. Only the token's fingerprint is stored. */
export const Sessions = table(
  'sessions',
  {
    token: types.key,
    person_id: types.of(People, 'cascade'),
    membership_id: types.maybe(Memberships, 'cascade'),
    /** Inside a membership: the person's own session, with which this one ends. */
    login: types.parentKey('sessions', 'cascade'),
    app_token: types.text,
    created_at: types.text,
    /** To the day. */
    used_at: types.text,
  },
  { indexes: ['person_id', 'membership_id', 'login', 'app_token', 'used_at'] },
);

type Session = Row<typeof Sessions>;

/** The society of each session that ended with its membership, for whoever was still inside. */
const EndedMemberships = table(
  'ended_memberships',
  { token: types.key, society: types.text, ended_at: types.text },
  {
    triggers: {
      remember_ended_membership: `before delete on memberships begin
        delete from ended_memberships where ended_at < date('now', '-30 days');
        insert or replace into ended_memberships
          select token, name, date('now') from sessions join societies on societies.id = old.society_id
          where membership_id = old.id;
      end`,
    },
  },
);

type Owner = { person_id: number; membership_id?: number; login?: string; app_token?: string };

export function openSession(db: Database, owner: Owner, now: string) {
  const token = newToken();
  if (owner.app_token && !owner.membership_id) claimPhone(db, owner.app_token, owner.person_id);
  db.insert(Sessions, { ...owner, token: fingerprint(token), created_at: now, used_at: now });
  return token;
}

/** A phone gets the pushes of whoever signed in on it last, also when the one before never logged out. */
const claimPhone = (db: Database, app_token: string, person_id: number) =>
  db.run`update sessions set app_token = '' where app_token = ${app_token} and person_id <> ${person_id}`;

/** Gives a person's session, and those of the memberships that were entered from it, the phone's new push token. */
export function setPushToken(db: Database, token: unknown, app_token: string) {
  const { token: login, person_id, created_at } = db.find(Sessions, { token: keyOf(token) })!;
  const laterLogin = db.one`
    select 1 from sessions where app_token = ${app_token} and person_id <> ${person_id}
      and membership_id is null and created_at > ${created_at}`;
  if (laterLogin) return;
  claimPhone(db, app_token, person_id);
  db.run`update sessions set app_token = ${app_token} where token = ${login} or login = ${login}`;
}

/** Lets a signed-in person into a membership, on the phone whose `token` the request carries. */
export function enterMembership(db: Database, token: unknown, membership_id: number, now: string) {
  const { token: login, person_id, app_token } = db.find(Sessions, { token: keyOf(token) })!;
  return openSession(db, { person_id, app_token, login, membership_id }, now);
}

/** Ends a person's session, and with it those of the memberships that were entered from it. */
export const endSession = (db: Database, token: unknown) =>
  db.run`delete from sessions where token = ${keyOf(token)} and membership_id is null`;

/** Ends a person's sessions on every phone, except the one of `token` with its memberships. */
export const endOtherSessions = (db: Database, person_id: number, token?: unknown) =>
  db.run`delete from sessions where person_id = ${person_id} and coalesce(login, token) <> ${keyOf(token)}`;

/** The app starts over when it finds this mark in a refusal. */
const startOver = { token_not_found: 1 };

export function noSession(mark: Record<string, unknown> = startOver): never {
  throw new Refusal('Your session has ended.', mark);
}

const membershipEnded = (society: string) => new Refusal(`Your membership in ${society} has ended.`, startOver);

export type PersonSession = { person: Person };
export type MemberSession = PersonSession & { member: Membership; society: Society };
type At = { db: Database; now: string };

export function findPerson({ db, now }: At, token: unknown): PersonSession | undefined {
  const session = liveSession({ db, now }, token);
  if (!session || session.membership_id) return undefined;
  return { person: db.get(People, session.person_id) };
}

/** Refuses whoever was a member until now, so that they learn why their session ends. */
export function findMember({ db, now }: At, token: unknown): MemberSession | undefined {
  const session = liveSession({ db, now }, token);
  if (!session?.membership_id) {
    const ended = db.find(EndedMemberships, { token: keyOf(token) });
    if (ended) throw membershipEnded(ended.society);
    return undefined;
  }
  const { membership_id, person_id } = session;
  const member = db.get(Memberships, membership_id);
  const society = db.get(Societies, member.society_id);
  if (member.person_id !== person_id || member.status !== memberStatus.active) throw membershipEnded(society.name);
  return { person: db.get(People, person_id), member, society };
}

/** Whose token this is, on which device and, inside of a society, for which one: also after the session has ended. */
export const callerOf = (db: Database, token: unknown) =>
  db.one<{ person_id: number; society_id: number | null; app_token: string }>`
    select sessions.person_id, society_id, app_token from sessions left join memberships on memberships.id = membership_id
    where token = ${keyOf(token)}`;

const isExpired = (now: string) => sql`used_at < datetime(${now}, '-180 days')`;

/** Finds a session and marks it as used. It ends after half a year without use, its own or that of its memberships. */
function liveSession({ db, now }: At, token: unknown) {
  const session = db.one<Session>`select * from sessions where token = ${keyOf(token)} and not ${isExpired(now)}`;
  // Once a day is enough: a request that only reads should not wait for the disk. A clock that is behind changes nothing.
  if (session && dayOf(session.used_at) < dayOf(now)) queueMicrotask(() => markUsed(db, session, now));
  return session;
}

/** Apart from the request, so that people can still read while the disk is full. Their next request tries it again. */
function markUsed(db: Database, { token, login }: Session, now: string) {
  try {
    db.run`update sessions set used_at = ${now} where token in (${token}, ${login})`;
  } catch {
    // The operator hears of a full disk from whatever can't be saved.
  }
}

dailyJob('forget old sessions', ({ transaction }) => {
  transaction(({ db, now }) => db.run`delete from sessions where ${isExpired(now)}`);
});

const keyOf = (token: unknown) => fingerprint(typeof token === 'string' ? token : '');
