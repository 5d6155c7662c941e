import { mkdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { serve } from '@hono/node-server';
import { openFirebase } from './core/firebase.ts';
import { openServer } from './core/server.ts';
import './features.ts';

const port = Number(process.env.PORT ?? 4700);
const hostname = process.env.HOST ?? '127.0.0.1';
const file = process.env.DATABASE ?? join(import.meta.dirname, '../data/society.db');
/** The file of a Firebase service account: with it push messages reach phones, not only browsers. */
const firebase = process.env.FIREBASE_ACCOUNT;
const print = (line: string) => console.log(line);

mkdirSync(dirname(file), { recursive: true });
const server = openServer({
  file,
  print,
  web: join(import.meta.dirname, '../dist/web'),
  sendPush: firebase ? openFirebase(JSON.parse(readFileSync(firebase, 'utf8'))) : undefined,
  allowedOrigin: process.env.ALLOWED_ORIGIN,
  codeAtLogin: process.env.CODE_AT_LOGIN === '1',
  maintenance: process.env.MAINTENANCE,
  minVersion: process.env.MIN_APP_VERSION,
  timeZone: process.env.TIME_ZONE || undefined,
});
void server.runJobs();
setInterval(server.runJobs, 60_000).unref();

serve({ fetch: server.fetch, port, hostname }, async ({ port }) => {
  print(`Orvella is ready: http://${hostname}:${port}`);
  if (!process.argv.includes('--demo')) return;
  const { describeDemo, seedDemo } = await import('./scenarios/demo.ts');
  seedDemo(server);
  describeDemo(print);
});
