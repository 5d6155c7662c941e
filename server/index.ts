import { createPrivateKey } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, readFileSync, statSync } from 'node:fs';
import type { Server as HttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname, join, resolve } from 'node:path';
import { serve } from '@hono/node-server';
import type { HelpVideo } from '../protocol/account/help.ts';
import { support_email, video_site_url } from '../protocol/settings.ts';
import { dayOf } from './core/clock.ts';
import { databaseFile, deleteDatabase, explain } from './core/database/database-file.ts';
import { SchemaMismatch } from './core/database/migrate.ts';
import { openFirebase } from './core/messages/firebase.ts';
import { runPatiently } from './core/requests/jobs.ts';
import { openServer, type Server } from './core/requests/server.ts';
import { SetupError, type GatewayAccount, type Settings } from './core/settings.ts';
import './features.ts';

const port = Number(process.env.PORT || 4700);
const hostname = process.env.HOST || '127.0.0.1';
const isDemo = process.argv.includes('--demo');
const print = (line: string) => console.log(line);

/** A mistyped value must not pass for a missing one: it may have asked for a code at every login. */
function setting(name: string, expected: RegExp, hint: string) {
  const value = process.env[name] || undefined;
  if (value && !expected.test(value)) throw new SetupError(`${name} must be ${hint}, not "${value}".`);
  return value;
}

function readVideos(file: string): HelpVideo[] {
  try {
    return JSON.parse(readFileSync(file, 'utf8')).map(({ name, image, video_id }: HelpVideo) => ({
      name,
      image,
      video_id,
    }));
  } catch (error) {
    throw new SetupError(`VIDEOS must name a JSON file with a list of videos: ${(error as Error).message}`);
  }
}

function readGatewayAccounts(file: string | undefined) {
  if (!file) return undefined;
  try {
    const accounts: Record<string, GatewayAccount> = JSON.parse(readFileSync(file, 'utf8'));
    if (Object.values(accounts).every(({ key_id, key_secret }) => key_id && key_secret)) return accounts;
  } catch {
    // The parser's message would quote the secrets.
  }
  throw new SetupError('GATEWAY_ACCOUNTS must name a JSON file like {"482913": {"key_id": "…", "key_secret": "…"}}.');
}

/** With a service account push messages reach phones, not only browsers. */
function readFirebase(file: string | undefined) {
  if (!file) return undefined;
  try {
    const account = JSON.parse(readFileSync(file, 'utf8'));
    // The file for the phones is easily taken for this one, and has no key.
    createPrivateKey(account.private_key);
    return openFirebase(account);
  } catch {
    // The parser's message would quote the private key.
    throw new SetupError('FIREBASE_ACCOUNT must name the JSON file of a Firebase service account.');
  }
}

/** Without this check our pages would stand in for the operator's terms, and nobody would know. */
function checkWebsiteFolder(folder: string | undefined) {
  if (folder && !statSync(folder, { throwIfNoEntry: false })?.isDirectory())
    throw new SetupError(`WEBSITE_FOLDER must name a folder, not "${folder}".`);
  return folder || undefined;
}

function open(file: string, gateway: Pick<Settings, 'gatewayAccounts' | 'practiceGateway'>) {
  mkdirSync(dirname(file), { recursive: true });
  return openServer({
    ...gateway,
    file,
    print,
    web: join(import.meta.dirname, '../dist/web'),
    sendPush: readFirebase(process.env.FIREBASE_ACCOUNT),
    allowedOrigin: setting('ALLOWED_ORIGIN', /^https?:\/\/[^\s/]+$/, 'an origin like https://app.example.org'),
    codeAtLogin: setting('CODE_AT_LOGIN', /^[01]$/, '1 or empty') === '1',
    maintenance: process.env.MAINTENANCE,
    minVersion: setting('MIN_APP_VERSION', /^\d+(\.\d+)*$/, 'a version like 4.7'),
    messageUrl: process.env.MESSAGE_URL || undefined,
    website: checkWebsiteFolder(process.env.WEBSITE_FOLDER),
    supportEmail: support_email,
    videos: process.env.VIDEOS ? readVideos(process.env.VIDEOS) : [],
    timeZone: process.env.TIME_ZONE || undefined,
  });
}

/** The demo's password is public, so its file is known by its name and, once copied or renamed, by its application id. */
const demoSuffix = '.demo.db';
const demoFile = databaseFile.replace(/\.db$/, '') + demoSuffix;

function openReal() {
  const refusal = new SetupError(
    `${databaseFile} is the demo's, whose password is public. Please name another DATABASE.`,
  );
  if (databaseFile.endsWith(demoSuffix)) throw refusal;
  const server = open(databaseFile, { gatewayAccounts: readGatewayAccounts(process.env.GATEWAY_ACCOUNTS) });
  if (server.db.value`pragma application_id`) {
    server.close();
    throw refusal;
  }
  warn(server);
  return server;
}

/** What goes wrong without a word, unless the operator hears of it now. */
function warn({ db, now }: Server) {
  if (!db.one`select id from societies`) console.warn(`There is no society in ${resolve(databaseFile)} yet.`);
  if (!process.env.FIREBASE_ACCOUNT) console.warn('Phones get no pushes: FIREBASE_ACCOUNT is not set.');
  if (!process.env.MESSAGE_URL)
    console.warn('Texts, mails and codes are not sent, but printed here: MESSAGE_URL is not set.');
  if (!support_email) console.warn('Feedback is mailed to nobody: EXPO_PUBLIC_SUPPORT_EMAIL is not set.');
  if (process.env.VIDEOS && !video_site_url)
    console.warn('The help desk shows no videos: EXPO_PUBLIC_VIDEO_SITE_URL is not set.');
  const lastUse = db.value<string | null>`select max(used_at) from sessions`;
  if (lastUse && dayOf(lastUse) > dayOf(now()))
    console.warn(
      `The clock of this machine says ${now()}, but the app was used on ${dayOf(lastUse)}. Please set it: whoever signs in meanwhile may be signed out once it is right.`,
    );
}

async function openDemo() {
  const { openPracticeGateway } = await import('./scenarios/practice-gateway.ts');
  const gateway = { practiceGateway: openPracticeGateway() };
  let server: Server;
  try {
    server = open(demoFile, gateway);
  } catch (error) {
    if (!(error instanceof SchemaMismatch)) throw error;
    console.warn('The demo is from another version of the server and is made anew.');
    deleteDatabase(demoFile);
    server = open(demoFile, gateway);
  }
  server.db.run`pragma application_id = 1`;
  return server;
}

async function listen(server: Server) {
  try {
    const http = serve({ fetch: server.fetch, port, hostname }) as HttpServer;
    await once(http, 'listening');
    // Longer than most proxies keep an idle connection: a request that meets the end of one fails there with 502.
    http.keepAliveTimeout = 10 * 60_000;
    // In Node's five minutes, a poor connection does not get a large document across.
    http.requestTimeout = 60 * 60_000;
    return http;
  } catch (error) {
    server.close();
    throw new SetupError(`Please choose another PORT or HOST: ${(error as Error).message}`);
  }
}

/** Requests that are under way get three seconds to finish. */
function stopOnSignals(http: HttpServer, server: Server) {
  function stop() {
    // Under npm, Ctrl-C arrives twice.
    if (!http.listening) return;
    http.close(() => {
      try {
        server.close();
        process.exit();
      } catch (error) {
        console.error(
          `What was saved last is still in ${databaseFile}-wal: ${(error as Error).message}. Please don't copy the file by itself, but run "npm run backup -- FILE" with a FILE on another disk.`,
        );
        process.exit(1);
      }
    });
    server.endStreams();
    setInterval(() => http.closeIdleConnections(), 20);
    setTimeout(() => http.closeAllConnections(), 3000);
  }
  process.on('SIGINT', stop).on('SIGTERM', stop);
}

// What nobody awaits any more must not end the server for everybody else.
process.on('unhandledRejection', failure => console.error('Something has failed in the background.', failure));
// Nor must a line that can't be logged: the log may be a file on a full disk.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

try {
  const demo = isDemo ? await import('./scenarios/demo.ts') : undefined;
  const server = demo ? await openDemo() : openReal();
  demo?.seedDemo(server);

  const http = await listen(server);
  stopOnSignals(http, server);
  print(`Orvella is ready: http://${hostname}:${(http.address() as AddressInfo).port}`);
  demo?.describeDemo(print);
  const runJobs = isDemo ? server.runJobs : runPatiently(server);
  void runJobs();
  setInterval(runJobs, 60_000);
} catch (error) {
  console.error(explain(error, isDemo ? demoFile : databaseFile));
  process.exit(1);
}
