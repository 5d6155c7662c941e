import type { Database } from './database.ts';
import { table } from './database.ts';
import { types, type Membership, type Person, type Society } from './records.ts';
import { fingerprint, newToken } from './secrets.ts';

/** A login: of a person, or of a person inside one membership. Only the token's fingerprint is stored. */
table(
  'sessions',
  {
    token: 'text primary key',
    person_id: 'integer references people on delete cascade',
    membership_id: 'integer references memberships on delete cascade',
    /** Inside a membership: the person's own session, with which this one ends. */
    login: 'text references sessions on delete cascade',
    app_token: types.text,
    created_at: types.text,
  },
  'person_id',
  'membership_id',
  'login',
);

type Owner = { person_id: number; membership_id?: number; login?: string; app_token?: string };

export function openSession(db: Database, owner: Owner, now: string) {
  const token = newToken();
  db.insert('sessions', { ...owner, token: fingerprint(token), created_at: now });
  return token;
}

/** Lets a signed-in person into a membership, on the phone whose `token` the request carries. */
export function enterMembership(db: Database, token: unknown, membership_id: number, now: string) {
  const { token: login, ...phone } = db.one`
    select token, person_id, app_token from sessions where token = ${fingerprint(String(token))}`!;
  return openSession(db, { ...phone, login, membership_id }, now);
}

export type PersonSession = { person: Person };
export type MemberSession = PersonSession & { member: Membership; society: Society };

export function findPerson(db: Database, token: unknown): PersonSession | undefined {
  const person = db.one<Person>`
    select people.* from sessions join people on people.id = person_id
    where token = ${fingerprint(String(token))} and membership_id is null`;
  return person && { person };
}

export function findMember(db: Database, token: unknown): MemberSession | undefined {
  const session = db.one`
    select sessions.person_id, membership_id from sessions join memberships on memberships.id = membership_id
    where token = ${fingerprint(String(token))} and status = 1 and memberships.person_id = sessions.person_id`;
  if (!session) return undefined;
  const member = db.one<Membership>`select * from memberships where id = ${session.membership_id}`!;
  return {
    person: db.one<Person>`select * from people where id = ${session.person_id}`!,
    member,
    society: db.one<Society>`select * from societies where id = ${member.society_id}`!,
  };
}
