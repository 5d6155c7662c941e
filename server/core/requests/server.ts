import { join, normalize } from 'node:path';
import { Hono, type Context, type Next } from 'hono';
import { cors } from 'hono/cors';
import { PUSH_STREAM } from '../../../protocol/push.ts';
import { unlimitedRole } from '../../../protocol/society/access.ts';
import { zonedClock } from '../clock.ts';
import { openDatabase } from '../database/database.ts';
import { openUpload } from '../documents/files.ts';
import { toJsonBytes } from '../json.ts';
import { openOutbox } from '../messages/outbox.ts';
import { openPushes, type PushSender } from '../messages/push.ts';
import { Refusal } from '../refusal.ts';
import type { Settings } from '../settings.ts';
import { addressOf, type Connection } from './address.ts';
import { handlers, type DownloadFile, type Handler } from './answer.ts';
import { openBodyReader, type Accepted } from './body.ts';
import { openDispatch } from './dispatch.ts';
import { idempotencyOf } from './idempotency.ts';
import { openJobs } from './jobs.ts';
import { openPushStreams } from './push-stream.ts';
import { openSender } from './send.ts';
import { callerOf } from './sessions.ts';
import { isWorthZipping, readShared } from './shared-files.ts';
import { Unanswered } from './time-shares.ts';
import { queues } from './turns.ts';
import { publishedAt, readPublished } from './website.ts';

type Setup = Settings & {
  /** The database file; without one everything is kept in memory. */
  file?: string;
  clock?: () => Date;
  print?: (line: string) => void;
  /** The folder of the browser app. */
  web?: string;
  /** Where texts and mails are posted to. Without it they are printed. */
  messageUrl?: string;
  /** The operator's folder of pages and the manual, which take the place of ours. */
  website?: string;
  /** Brings push messages to phones. Without it they reach browsers only. */
  sendPush?: PushSender;
  /** Another origin from which the browser app may send requests, during development. */
  allowedOrigin?: string;
  /** Refuses a body that is not in its endpoint's encoding. Tests set it, so that the app can't drift unnoticed. */
  strictEncoding?: boolean;
};

export type Server = ReturnType<typeof openServer>;

export function openServer(setup: Setup = {}) {
  const { file = ':memory:', clock = () => new Date(), print, web, allowedOrigin } = setup;
  const now = zonedClock(clock, setup.timeZone);
  const db = openDatabase(file);
  db.run`insert or ignore into admin_roles (id, name) values (${unlimitedRole}, 'Admin')`;
  const outbox = openOutbox(db, { url: setup.messageUrl, clock, print });
  const pushes = openPushes(db, now, setup.sendPush);
  const { transaction, dispatch } = openDispatch({ db, now, settings: setup, outbox, pushes });
  const runJobs = openJobs(db, now, transaction);
  const streams = openPushStreams(db, transaction, pushes);
  const readBody = openBodyReader(setup);
  const send = openSender();
  const ofPerson = queues();
  const bodyOf = ({ req, env }: Context, accepted: Accepted) => readBody(req.raw, addressOf(env), accepted);
  const app = new Hono<{ Bindings: Connection }>();
  if (allowedOrigin) app.use(cors({ origin: allowedOrigin }));
  /** A page inside a stranger's could be made to take taps that were meant for the other. */
  const framedByUs = { 'content-security-policy': `frame-ancestors 'self' ${allowedOrigin ?? ''}`.trim() };

  /** One file at a time for each person: whoever asks for many must not fill the queue in which all are written. */
  const writeInTurn = ({ req, env }: Context, handler: Handler) =>
    ofPerson(String(callerOf(db, req.query('token'))?.person_id), async () => {
      if (env.outgoing?.destroyed) throw new Refusal('Nobody waits for this file any more.');
      const file = (await dispatch(handler, { body: req.query(), address: addressOf(env) })) as DownloadFile;
      return { ...file, bytes: await file.bytes };
    });

  for (const handler of handlers) {
    const { path, endpoint } = handler;
    if ('keys' in endpoint) {
      app.get(path, async context => {
        const { name, bytes, isPage } = await writeInTurn(context, handler);
        return send.whole(context, bytes, {
          'content-type': typeOf(name),
          'cache-control': 'no-store',
          ...(isPage
            ? { ...framedByUs, 'referrer-policy': 'no-referrer' }
            : { 'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(name)}` }),
        });
      });
    } else {
      app.post(path, async context => {
        const body = await bodyOf(context, { ...endpoint, tiny: handler.session === 'anyone' });
        const key = context.req.header('idempotency-key');
        const idempotency = key ? idempotencyOf(key, handler, body) : undefined;
        const response = await dispatch(handler, { body, address: addressOf(context.env), idempotency });
        return send.whole(context, toJsonBytes(response), { 'content-type': mediaTypes.json });
      });
    }
  }

  app.post(PUSH_STREAM, async context => streams.open(await bodyOf(context, { as: 'json', tiny: true })));

  app.all('/practice-gateway/*', context => setup.practiceGateway?.fetch(context.req.raw) ?? context.notFound());

  app.get('/uploads/*', serveUpload).get('/storage/*', serveUpload);
  async function serveUpload(context: Context, next: Next) {
    const found = openUpload(db, pathOf(context.req.url));
    if (!found) return next();
    return send.inPieces(context, found.content, { ...keepPrivately, ...neverExecute, 'content-type': found.type });
  }

  app.get('*', servePublished, servePicture, serveApp);
  const pageHeaders = { ...framedByUs, 'cache-control': 'no-cache' };

  /** The website and the manual. */
  async function servePublished(context: Context, next: Next) {
    const name = publishedAt(pathOf(context.req.url));
    if (!name) return next();
    const content = await readPublished(name, setup.website);
    if (!content) return context.text('This installation of Orvella has no such page.', 404);
    return send.inPieces(context, content, { 'content-type': typeOf(name), ...pageHeaders });
  }

  async function servePicture(context: Context, next: Next) {
    const path = pathOf(context.req.url);
    const picture = await readShared(join(import.meta.dirname, '../../pictures', path)).catch(() => undefined);
    if (!picture) return next();
    return send.inPieces(context, picture, { 'content-type': typeOf(path), ...neverExecute });
  }

  /** The browser app. Its built files carry their content's hash in their name, the page does not. */
  async function serveApp(context: Context, next: Next) {
    if (!web) return next();
    const path = pathOf(context.req.url);
    const name = /\.\w+$/.test(path) ? path : '/index.html';
    const isBuilt = path.startsWith('/_expo/') || path.startsWith('/assets/');
    const isZipped = isBuilt && isWorthZipping(name) && /\bgzip\b/.test(context.req.header('accept-encoding') ?? '');
    const content = await readShared(join(web, name), isZipped).catch(() => undefined);
    if (!content) return context.notFound();
    return send.inPieces(context, content, {
      'content-type': typeOf(name),
      ...(isBuilt ? { ...cacheForever, vary: 'accept-encoding' } : pageHeaders),
      ...(isZipped && { 'content-encoding': 'gzip' }),
    });
  }

  app.notFound(context => context.json({ error: true, message: 'There is nothing at this address.' }, 404));
  app.onError((failure, context) => {
    if (failure instanceof Unanswered) return context.body(null, 503);
    if (failure instanceof Refusal) return context.json(failure.response, context.req.method === 'GET' ? 403 : 200);
    // Queries hold tokens, so only the path is logged.
    console.error(`${context.req.method} ${context.req.path}`, failure);
    return context.json({ error: true, message: 'Something went wrong on the server. Please try again later.' }, 500);
  });

  /** Afterwards the database file holds everything, and can be copied on its own. */
  function close() {
    streams.endAll();
    outbox.close();
    // Closing alone leaves the log unmerged while another process has the file open.
    db.one`pragma wal_checkpoint(truncate)`;
    db.close();
  }

  /** No browser, phone or proxy asks for more before it has read the last response. Others could pile thousands up. */
  const fetch: typeof app.fetch = (request, connection = {}) => {
    const { incoming, outgoing } = connection as Connection;
    if (!incoming || !outgoing || outgoing.socket) return app.fetch(request, connection);
    incoming.socket.destroy();
    return new Response();
  };

  return { db, outbox, pushes, now, transaction, runJobs, fetch, endStreams: streams.endAll, close };
}

/** The decoded path of a URL, which never leads above the root. */
function pathOf(url: string) {
  try {
    return normalize(decodeURIComponent(new URL(url).pathname));
  } catch {
    return '/';
  }
}

const cacheForever = { 'cache-control': 'public, max-age=31536000, immutable' };
/** Only on the phone that has asked for it, and in no proxy: it may be a proof of identity. */
const keepPrivately = { 'cache-control': 'private, max-age=31536000, immutable' };
/** An upload is data: a browser must not run it as a page or guess another type. */
const neverExecute = { 'x-content-type-options': 'nosniff', 'content-security-policy': "default-src 'none'; sandbox" };

const mediaTypes: Record<string, string> = {
  html: 'text/html; charset=utf-8',
  js: 'text/javascript; charset=utf-8',
  wasm: 'application/wasm',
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
