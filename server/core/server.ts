import { readFile } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import type { HttpBindings } from '@hono/node-server';
import { Hono, type Context, type Next } from 'hono';
import { compress } from 'hono/compress';
import { cors } from 'hono/cors';
import { unlimitedRole } from '../../protocol/society/access.ts';
import { PUSH_STREAM } from '../../protocol/push.ts';
import { handlers, type DownloadFile } from './answer.ts';
import { readBody } from './body.ts';
import { zonedClock } from './clock.ts';
import { openDatabase } from './database.ts';
import { openDispatch } from './dispatch.ts';
import { findFile } from './files.ts';
import { openJobs } from './jobs.ts';
import { toJsonBytes } from './json.ts';
import { openOutbox } from './outbox.ts';
import { openPushes, type PushSender } from './push.ts';
import { Refusal } from './refusal.ts';
import type { Settings } from './settings.ts';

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
  const now = zonedClock(clock, setup.timeZone);
  const db = openDatabase(file);
  db.run`insert or ignore into admin_roles (id, name) values (${unlimitedRole}, 'Admin')`;
  const outbox = openOutbox(print);
  const pushes = openPushes(db, setup.sendPush);
  const { transaction, dispatch } = openDispatch({ db, now, settings: setup, outbox, pushes });
  const runJobs = openJobs(db, now, transaction);
  const app = new Hono<{ Bindings: Connection }>();
  if (allowedOrigin) app.use(cors({ origin: allowedOrigin }));
  app.use('/_expo/*', compress()).use('/assets/*', compress());

  for (const handler of handlers) {
    const { path } = handler;
    if (handler.method === 'GET') {
      app.get(path, async context => {
        const request = { body: context.req.query(), address: addressOf(context.env) };
        const { name, bytes } = (await dispatch(handler, request)) as DownloadFile;
        return context.body(new Uint8Array(await bytes), 200, {
          'content-type': typeOf(name),
          'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(name)}`,
        });
      });
    } else {
      app.post(path, async context => {
        const body = await readBody(context.req.raw);
        const sentKey = context.req.header('idempotency-key');
        const key = sentKey && `${sentKey} ${path} ${body.token ?? ''}`;
        const response = await dispatch(handler, { body, address: addressOf(context.env), key });
        return context.body(toJsonBytes(response), 200, { 'content-type': mediaTypes.json });
      });
    }
  }

  app.post(PUSH_STREAM, async context => pushes.stream(await readBody(context.req.raw)));

  app.get('/uploads/*', serveUpload).get('/storage/*', serveUpload);
  async function serveUpload(context: Context, next: Next) {
    const found = findFile(db, pathOf(context.req.url));
    if (!found) return next();
    return context.body(found.content as Uint8Array<ArrayBuffer>, 200, {
      ...lasting,
      ...harmless,
      'content-type': found.type,
    });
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

  return { db, outbox, pushes, now, transaction, runJobs, fetch: app.fetch, close: () => db.close() };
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
