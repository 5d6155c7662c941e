import type { ApiResponse, Download, Endpoint, Role } from '../../protocol/endpoint.ts';
import type { Database } from './database.ts';
import type { Hash } from './hashing.ts';
import type { Refusal } from './refusal.ts';
import type { Effects, Settings } from './server.ts';
import type { MemberSession, PersonSession } from './sessions.ts';

/** What a request carries: the fields that its endpoint names, each unread. Read every one with a reader of read.ts. */
export type Fields<Body> = { [Key in keyof Body]-?: unknown };

export type Call<Body = any> = Effects & {
  body: Fields<Body>;
  db: Database;
  now: string;
  /** Where the request came from. */
  address: string;
  settings: Settings;
  hash: Hash;
};
export type MemberCall<Body = any> = Call<Body> & MemberSession;
export type PersonCall<Body = any> = Call<Body> & PersonSession;

/** A file to download: its name's ending tells what it is, its bytes may still be in the making. */
export type DownloadFile = { name: string; bytes: Uint8Array | Promise<Uint8Array> };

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

type Reply<Result> = (Omit<Result, keyof ApiResponse> & ApiResponse) | Refusal;

const register =
  (session: Handler['session']) =>
  (role: Role | readonly Role[], endpoint: Handler['endpoint'], rights: Rights, handle: Handler['handle']) => {
    for (const one of [role].flat() as Role[]) handlers.push({ role: one, endpoint, session, handle, ...rights });
  };

/**
 * Answers an endpoint for somebody inside a society. The handler runs in one transaction and sees only what is checked:
 * a live session of the role, its society and its rights. A thrown Refusal undoes everything and is told to the person.
 */
export const answer = register('member') as <Body, Result extends ApiResponse>(
  role: Role | readonly Role[],
  endpoint: Endpoint<Body, Result>,
  rights: Rights,
  handle: (call: MemberCall<Body>) => Reply<Result>,
) => void;

/** The same for a signed-in person outside of any society. */
export const answerPerson = ((endpoint, handle) => register('person')('user', endpoint, {}, handle)) as <
  Body,
  Result extends ApiResponse,
>(
  endpoint: Endpoint<Body, Result>,
  handle: (call: PersonCall<Body>) => Reply<Result>,
) => void;

/** The same for anybody: logging in, registering, resetting a password. */
export const answerAnyone = register('anyone') as <Body, Result extends ApiResponse>(
  role: Role | readonly Role[],
  endpoint: Endpoint<Body, Result>,
  rights: {},
  handle: (call: Call<Body>) => Reply<Result>,
) => void;

/** Answers a download. The address carries the session's token and the filters as its query. */
export const answerDownload = register('member') as <Key extends string>(
  role: Role | readonly Role[],
  endpoint: Download<Key>,
  rights: Rights,
  handle: (call: MemberCall<Record<Key, string>>) => DownloadFile,
) => void;
