import { mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { serve } from '@hono/node-server';
import { openServer } from './core/server.ts';
import './features.ts';

const port = Number(process.env.PORT ?? 4700);
const hostname = process.env.HOST ?? '127.0.0.1';
const file = process.env.DATABASE ?? join(import.meta.dirname, '../data/society.db');
const print = (line: string) => console.log(line);

mkdirSync(dirname(file), { recursive: true });
const server = openServer({
  file,
  print,
  web: join(import.meta.dirname, '../dist/web'),
  allowedOrigin: process.env.ALLOWED_ORIGIN,
});

serve({ fetch: server.fetch, port, hostname }, async () => {
  print(`Orvella is ready: http://${hostname}:${port}`);
  if (!process.argv.includes('--demo')) return;
  const { describeDemo, seedDemo } = await import('./scenarios/demo.ts');
  seedDemo(server);
  describeDemo(print);
});
