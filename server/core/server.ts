import { readFile } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import type { HttpBindings } from '@hono/node-server';
import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { cors } from 'hono/cors';
import { unlimitedRole } from '../../protocol/society/access.ts';
import { serverDateTime } from '../../protocol/dates.ts';
import { pathFor } from '../../protocol/endpoint.ts';
import { PUSH_STREAM } from '../../protocol/push.ts';
import { handlers, type Call, type Handler, type DownloadFile } from './answer.ts';
import { readBody } from './body.ts';
import { openDatabase, table } from './database.ts';
import { findFile } from './files.ts';
import { openHashing } from './hashing.ts';
import { toJsonBytes } from './json.ts';
import { openOutbox, type Message } from './outbox.ts';
import { openPushes, type PushSender, type PushMessage } from './push.ts';
import { Refusal } from './refusal.ts';
import { checkRight, notAllowed } from './rights.ts';
import { fingerprint, encrypt, decrypt } from './secrets.ts';
import { findMember, findPerson, sessionEnded } from './sessions.ts';

/** First answers by the key of their request: whoever repeats a request gets the same answer and changes nothing. */
table('first_answers', { key: 'text primary key', answer: 'blob not null', at: 'text not null' }, 'at');

/** What leaves the server on behalf of a request, once its changes are stored. */
export type Effects = {
  send: (message: Message) => void;
  /** A push message to every phone on which the person is logged in. */
  push: (person_id: number, data: PushMessage) => void;
};

/** What whoever runs the server decides. */
export type Settings = {
  /** A right password is not enough: a code sent to the person's phone is asked for too. */
  codeAtLogin?: boolean;
  /** Closes the app to everybody, who read this text in its place. */
  maintenance?: string;
  /** Older apps are asked to update. */
  minVersion?: string;
};

type Setup = Settings & {
  /** The database file; without one everything is kept in memory. */
  file?: string;
  clock?: () => Date;
  print?: (line: string) => void;
  /** The folder of the browser app. */
  web?: string;
  /** Brings push messages to phones. Without it they reach browsers only. */
  sendPush?: PushSender;
  /** Another address from which the browser app may ask, while it is developed. */
  allowedOrigin?: string;
};

/** Nothing in tests that ask the server directly. */
type Connection = Partial<HttpBindings>;

export type Server = ReturnType<typeof openServer>;

export function openServer(setup: Setup = {}) {
  const { file = ':memory:', clock = () => new Date(), print, web, allowedOrigin } = setup;
  const db = openDatabase(file);
  db.run`insert or ignore into admin_roles (id, name) values (${unlimitedRole}, 'Admin')`;
  const outbox = openOutbox(print);
  const pushes = openPushes(db, setup.sendPush);
  const withHashes = openHashing();
  const now = () => localTime(clock());
  const app = new Hono<{ Bindings: Connection }>();
  if (allowedOrigin) app.use(cors({ origin: allowedOrigin }));
  app.use('/_expo/*', compress()).use('/assets/*', compress());

  /** Runs a handler for a request whose fields are read: session, rights, changes and answer in one transaction. */
  function run(handler: Handler, body: Record<string, unknown>, connection?: Connection, key?: string) {
    const address = addressOf(connection);
    return withHashes(address, hash => transact(handler, { body, address, hash }, key));
  }

  function transact(handler: Handler, request: Pick<Call, 'body' | 'address' | 'hash'>, key?: string) {
    const leaving: (() => void)[] = [];
    const effects: Effects = {
      send: message => leaving.push(() => outbox.send(message)),
      push: (person_id, data) => leaving.push(pushes.add(person_id, data)),
    };
    const result = db.transaction(() => {
      const session = checkSession(handler, request.body.token);
      const known = key && db.one`select answer from first_answers where key = ${fingerprint(key)}`;
      if (known) return JSON.parse(decrypt(known.answer, key));
      const result = handler.handle({ ...request, db, now: now(), settings: setup, ...effects, ...session });
      const response = result instanceof Refusal ? result.response : result;
      if (key) {
        const answer = encrypt(JSON.stringify(response), key);
        db.run`delete from first_answers where at < datetime(${now()}, '-1 day')`;
        db.insert('first_answers', { key: fingerprint(key), answer, at: now() });
      }
      return response;
    });
    for (const leave of leaving) leave();
    return result;
  }

  function checkSession({ session: needed, role, permission }: Handler, token: unknown) {
    if (needed === 'anyone') return {};
    const at = { db, now: now() };
    const gone = new Refusal(sessionEnded, { token_not_found: 1 });
    if (needed === 'person') return findPerson(at, token) ?? fail(gone);
    const session = findMember(at, token) ?? fail(gone);
    if (session.member.role !== role) throw new Refusal(notAllowed);
    checkRight({ db, ...session }, permission);
    return session;
  }

  for (const handler of handlers) {
    const path = pathFor(handler.endpoint, handler.role);
    if ('keys' in handler.endpoint) {
      app.get(path, async context => {
        const { name, bytes }: DownloadFile = await run(handler, context.req.query(), context.env);
        return context.body(new Uint8Array(await bytes), 200, {
          'content-type': typeOf(name),
          'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(name)}`,
        });
      });
    } else {
      app.post(path, async context => {
        const body = await readBody(context.req.raw);
        const key = context.req.header('idempotency-key');
        const response = await run(handler, body, context.env, key && `${key} ${path} ${body.token ?? ''}`);
        return context.body(toJsonBytes(response), 200, { 'content-type': mediaTypes.json });
      });
    }
  }

  app.post(PUSH_STREAM, async context => pushes.stream(await readBody(context.req.raw)));

  app.get('/uploads/*', serveUpload).get('/storage/*', serveUpload);
  async function serveUpload(context: any, next: () => Promise<void>) {
    const found = findFile(db, pathOf(context.req.url));
    if (!found) return next();
    return context.body(found.content, 200, { ...lasting, ...harmless, 'content-type': found.type });
  }
  app.get('/website/:page', context => context.text('This installation of Orvella names no web site.', 404));
  app.get('*', async (context, next) => {
    const path = pathOf(context.req.url);
    const picture = await readFile(join(import.meta.dirname, '../pictures', path)).catch(() => undefined);
    if (picture) return context.body(new Uint8Array(picture), 200, { 'content-type': typeOf(path), ...harmless });
    if (!web) return next();
    const page = /\.\w+$/.test(path) ? path : '/index.html';
    const content = await readFile(join(web, page)).catch(() => undefined);
    // Built files carry their content's hash in their name, the page does not.
    const caching =
      path.startsWith('/_expo/') || path.startsWith('/assets/') ? lasting : { 'cache-control': 'no-cache' };
    return content
      ? context.body(new Uint8Array(content), 200, { 'content-type': typeOf(page), ...caching })
      : context.notFound();
  });

  app.notFound(context => context.json({ error: true, message: 'There is nothing at this address.' }, 404));
  app.onError((failure, context) => {
    if (failure instanceof Refusal) return context.json(failure.response, context.req.method === 'GET' ? 403 : 200);
    // Queries hold tokens: the path alone is told.
    console.error(`${context.req.method} ${context.req.path}`, failure);
    return context.json({ error: true, message: 'Something went wrong on the server. Please try again later.' }, 500);
  });

  return { db, outbox, pushes, now, fetch: app.fetch, close: () => db.close() };
}

/** Who asks. A header could say anything: only a proxy on this machine is believed, which names its caller last. */
function addressOf({ incoming }: Connection = {}) {
  const peer = incoming?.socket.remoteAddress ?? '';
  const named = /^(::1$|(::ffff:)?127\.)/.test(peer) && incoming?.headers['x-forwarded-for'];
  return named ? String(named).split(',').at(-1)!.trim() : peer;
}

/** The decoded path of an address, which never leads above its root. */
function pathOf(url: string) {
  try {
    return normalize(decodeURIComponent(new URL(url).pathname));
  } catch {
    return '/';
  }
}

const fail = (failure: Error) => {
  throw failure;
};

const lasting = { 'cache-control': 'public, max-age=31536000, immutable' };
/** An upload is data: a browser must not run it as a page or guess another type. */
const harmless = { 'x-content-type-options': 'nosniff', 'content-security-policy': "default-src 'none'; sandbox" };

const mediaTypes: Record<string, string> = {
  html: 'text/html; charset=utf-8',
  js: 'text/javascript; charset=utf-8',
  json: 'application/json',
  css: 'text/css; charset=utf-8',
  png: 'image/png',
  jpg: 'image/jpeg',
  svg: 'image/svg+xml',
  ico: 'image/x-icon',
  ttf: 'font/ttf',
  woff2: 'font/woff2',
  pdf: 'application/pdf',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};
const typeOf = (path: string) => mediaTypes[path.split('.').pop()!] ?? 'application/octet-stream';

/** "2026-12-26 18:30:05" on the society's clock. */
const localTime = (at: Date) => `${serverDateTime(at)}:${String(at.getSeconds()).padStart(2, '0')}`;
