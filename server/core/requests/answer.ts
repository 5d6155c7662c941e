import { pathFor, type ApiResponse, type Download, type Endpoint, type Role } from '../../../protocol/endpoint.ts';
import type { NotAwaited, ReadOnlyDatabase } from '../database/database.ts';
import type { Work } from '../messages/work.ts';
import type { Refusal } from '../refusal.ts';
import type { Hash } from './hashing.ts';
import type { MemberSession, PersonSession } from './sessions.ts';

export type { Work };

/** The fields that an endpoint names, not validated yet: pass each through a reader of read.ts. */
export type Fields<Body> = { [Key in keyof Body]-?: unknown };

export type Call<Body = object> = Work & {
  body: Fields<Body>;
  /** The client's network address; with IPv6, its range. */
  address: string;
  hash: Hash;
};
export type MemberCall<Body = object> = Call<Body> & MemberSession;
export type PersonCall<Body = object> = Call<Body> & PersonSession;

/** A call outside of its transaction: it can read, but neither store nor send. */
export type ReadOnly<Full> = Omit<Full, 'db' | 'send' | 'push' | 'hash'> & { db: ReadOnlyDatabase };

/** The name's ending gives the type. The bytes are awaited after the transaction. */
export type DownloadFile = {
  name: string;
  bytes: Uint8Array | Promise<Uint8Array>;
  /** It is shown, not saved. */
  isPage?: boolean;
};

type Rights = {
  /** The permission ids that the app checks before it offers this. Any one of them is enough. */
  permission?: number | readonly number[];
};

type Preparing<TheCall, Prepared> = {
  /**
   * For what must be awaited, such as a payment gateway. It runs after the session and permission are checked and before
   * the transaction, and not for a repeated request; the handler gets its result. Other requests go on meanwhile, so the
   * handler must read again whatever it relies on.
   */
  prepare?: (call: ReadOnly<TheCall>) => Promise<Prepared>;
};

/** Synchronous, because it runs inside a transaction. */
type Handle<TheCall, Prepared, Result> = (
  call: TheCall,
  prepared: Prepared,
) => (Omit<Result, keyof ApiResponse> & ApiResponse & NotAwaited) | Refusal;

export type Handler = Rights & {
  role: Role;
  endpoint: Endpoint | Download;
  method: 'GET' | 'POST';
  path: string;
  /** Whose session the request needs. */
  session: 'member' | 'person' | 'anyone';
  prepare?: (call: never) => Promise<unknown>;
  handle: (call: never, prepared: never) => object;
};
export const handlers: Handler[] = [];

type Roles = Role | readonly Role[];

function register(roles: Roles, handler: Omit<Handler, 'role' | 'method' | 'path'>) {
  for (const role of [roles].flat()) {
    const method = 'keys' in handler.endpoint ? 'GET' : 'POST';
    const path = pathFor(handler.endpoint, role);
    if (handlers.some(other => other.path === path && other.method === method))
      throw new Error(`${path} has two handlers.`);
    if (handler.handle.constructor.name === 'AsyncFunction')
      throw new Error(`The handler of ${path} is async. Await in \`prepare\`, before the transaction.`);
    handlers.push({ ...handler, role, method, path });
  }
}

/**
 * Handles an endpoint for a member of a society. The handler runs in one transaction, after the session, the role and
 * the permission are checked. A thrown Refusal undoes everything, and its message is shown to the user.
 */
export const answer = <Body, Result extends ApiResponse, Prepared = undefined>(
  roles: Roles,
  endpoint: Endpoint<Body, Result>,
  options: Rights & Preparing<MemberCall<Body>, Prepared>,
  handle: Handle<MemberCall<Body>, Prepared, NoInfer<Result>>,
) => register(roles, { session: 'member', endpoint, ...options, handle });

/** The same for a signed-in person outside of any society, at the residents' address unless `roles` names others. */
export const answerPerson = <Body, Result extends ApiResponse, Prepared = undefined>(
  endpoint: Endpoint<Body, Result>,
  { roles = 'user', ...options }: Preparing<PersonCall<Body>, Prepared> & { roles?: Roles },
  handle: Handle<PersonCall<Body>, Prepared, NoInfer<Result>>,
) => register(roles, { session: 'person', endpoint, ...options, handle });

/** The same without a session: logging in, registering, resetting a password. */
export const answerAnyone = <Body, Result extends ApiResponse, Prepared = undefined>(
  roles: Roles,
  endpoint: Endpoint<Body, Result>,
  options: Preparing<Call<Body>, Prepared>,
  handle: Handle<Call<Body>, Prepared, NoInfer<Result>>,
) => register(roles, { session: 'anyone', endpoint, ...options, handle });

/** The same for a download, whose query holds the session's token and the filters. */
export const answerDownload = <Key extends string, Prepared = undefined>(
  roles: Roles,
  endpoint: Download<Key>,
  options: Rights & Preparing<MemberCall<Record<Key, string>>, Prepared>,
  handle: (call: MemberCall<Record<Key, string>>, prepared: Prepared) => DownloadFile,
) => register(roles, { session: 'member', endpoint, ...options, handle });

/** A download for a signed-in person, at the residents' address. */
export const answerPersonDownload = <Key extends string>(
  endpoint: Download<Key>,
  handle: (call: PersonCall<Record<Key, string>>) => DownloadFile,
) => register('user', { session: 'person', endpoint, handle });
