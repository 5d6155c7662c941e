import type { Answer, Download, Endpoint, Role } from '../../protocol/endpoint.ts';
import type { Database } from './database.ts';
import type { Hash } from './hashing.ts';
import type { Refusal } from './refusal.ts';
import type { Outside, Settings } from './server.ts';
import type { MemberSession, PersonSession } from './sessions.ts';

/** What a request carries: the fields that its endpoint names, each unread. Read every one with a reader of read.ts. */
export type Fields<Ask> = { [Key in keyof Ask]-?: unknown };

export type Call<Ask = any> = Outside & {
  ask: Fields<Ask>;
  db: Database;
  now: string;
  /** Where the request came from. */
  address: string;
  settings: Settings;
  hash: Hash;
};
export type MemberCall<Ask = any> = Call<Ask> & MemberSession;
export type PersonCall<Ask = any> = Call<Ask> & PersonSession;

/** A file to download: its name's ending tells what it is, its bytes may still be in the making. */
export type Paper = { name: string; bytes: Uint8Array | Promise<Uint8Array> };

type Rights = {
  /** The permission ids that the app checks before it offers this. */
  permission?: number | readonly number[];
};

export type Handler = Rights & {
  role: Role;
  endpoint: Endpoint | Download;
  /** Who must have asked. */
  session: 'member' | 'person' | 'anyone';
  handle: (call: any) => any;
};
export const handlers: Handler[] = [];

type Reply<Told> = (Omit<Told, keyof Answer> & Answer) | Refusal;

const register =
  (session: Handler['session']) =>
  (role: Role | readonly Role[], endpoint: Handler['endpoint'], rights: Rights, handle: Handler['handle']) => {
    for (const one of [role].flat() as Role[]) handlers.push({ role: one, endpoint, session, handle, ...rights });
  };

/**
 * Answers an endpoint for somebody inside a society. The handler runs in one transaction and sees only what is checked:
 * a live session of the role, its society and its rights. A thrown Refusal undoes everything and is told to the person.
 */
export const answer = register('member') as <Ask, Told extends Answer>(
  role: Role | readonly Role[],
  endpoint: Endpoint<Ask, Told>,
  rights: Rights,
  handle: (call: MemberCall<Ask>) => Reply<Told>,
) => void;

/** The same for a signed-in person outside of any society. */
export const answerPerson = ((endpoint, handle) => register('person')('user', endpoint, {}, handle)) as <
  Ask,
  Told extends Answer,
>(
  endpoint: Endpoint<Ask, Told>,
  handle: (call: PersonCall<Ask>) => Reply<Told>,
) => void;

/** The same for anybody: logging in, registering, resetting a password. */
export const answerAnyone = register('anyone') as <Ask, Told extends Answer>(
  role: Role | readonly Role[],
  endpoint: Endpoint<Ask, Told>,
  rights: {},
  handle: (call: Call<Ask>) => Reply<Told>,
) => void;

/** Answers a download. The address carries the session's token and the filters as its query. */
export const deliver = register('member') as <Key extends string>(
  role: Role | readonly Role[],
  endpoint: Download<Key>,
  rights: Rights,
  handle: (call: MemberCall<Record<Key, string>>) => Paper,
) => void;
