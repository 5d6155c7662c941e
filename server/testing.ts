import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { pathFor, type ApiResponse, type Download, type Endpoint, type Role } from '../protocol/endpoint.ts';
import { schema } from './core/database/schema.ts';
import { openServer } from './core/requests/server.ts';
import './features.ts';
import { builder } from './scenarios/build.ts';
import { testZone } from './testing-zone.ts';

export { readDocument, unzip } from './testing-documents.ts';

/** A society server for one test, in memory, with a builder for its records. */
export function testServer(setup: Parameters<typeof openServer>[0] = {}) {
  if (!setup.clock) setup.timeZone ??= testZone;
  const server = openServer(Object.assign(setup, { strictEncoding: setup.strictEncoding ?? true }));
  // Each table has ids of its own, so that a wing's is never right by chance where a member's type is meant.
  if (!setup.file)
    for (const [at, { name }] of [...schema.tables.values()].entries())
      server.db.run`insert into sqlite_sequence (name, seq) values (${name}, ${(at + 1) * 1000})`;

  /** Posts as the app does and returns the response. A refusal is thrown: `assert.rejects` checks it, `attempt` returns it. */
  async function request<Body, Result extends ApiResponse>(
    role: Role,
    endpoint: Endpoint<Body, Result>,
    fields: { [Field in keyof Body]?: unknown },
    { token, key, address, forwarded }: { token?: string; key?: string; address?: string; forwarded?: string } = {},
  ): Promise<Result> {
    const sent = httpRequest(role, endpoint, { ...fields, token });
    if (key) sent.headers.set('Idempotency-Key', key);
    const incoming = { socket: { remoteAddress: address }, headers: { 'x-forwarded-for': forwarded } };
    const response = await server.fetch(sent, { incoming });
    const result = (await response.json()) as Result;
    if (result.error) throw new Refused(pathFor(endpoint, role), result);
    return result;
  }
  return { ...server, request, ...builder(server) };
}

class Refused extends Error {
  readonly path: string;
  readonly response: ApiResponse;
  constructor(path: string, response: ApiResponse) {
    super(response.message);
    this.path = path;
    this.response = response;
  }
}

/** The response to a request that may be refused, also the refusal. */
export const attempt = <Result>(response: Promise<Result>) =>
  response.catch((failure: unknown) => {
    if (failure instanceof Refused) return failure.response as Result;
    throw failure;
  });

/**
 * The server as a process of its own, on a database file and a free port. `script` runs in place of index.ts. With
 * `memory`, in kB, it ends when it needs more. Its errors go to the open file `log`.
 */
export async function startServer(
  DATABASE: string,
  {
    script = join(import.meta.dirname, 'index.ts'),
    args = [] as string[],
    memory = 0,
    log = 'pipe' as 'pipe' | number,
  } = {},
) {
  const env = { ...process.env, DATABASE, PORT: '0', TIME_ZONE: testZone };
  const command = [process.execPath, script, ...args];
  if (memory) command.unshift('sh', '-c', `ulimit -d ${memory} && exec "$0" "$@"`);
  const child = spawn(command[0], command.slice(1), { env, stdio: ['pipe', 'pipe', log] });
  const ended = once(child, 'exit');
  const [output] = await Promise.race([once(child.stdout!, 'data'), ended]);
  const [origin] = /http:\S+/.exec(String(output)) ?? [];
  if (!origin) throw new Error(`The server did not start: ${child.stderr?.read()}`);
  return { origin, kill: (signal: NodeJS.Signals = 'SIGKILL') => (child.kill(signal), ended) };
}

/** A request in the endpoint's own encoding. Forms and queries carry lists and records as JSON text. */
export function httpRequest(role: Role, endpoint: Endpoint | Download, fields: Record<string, unknown>) {
  const url = `http://society.test${pathFor(endpoint, role)}`;
  const given = Object.entries(fields).filter(([, value]) => value !== undefined);
  const asText = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value));
  const query = new URLSearchParams(given.map(([name, value]) => [name, asText(value)]));
  if ('keys' in endpoint) return new Request(`${url}?${query}`);
  if (endpoint.as === 'form') return new Request(url, { method: 'POST', body: query });
  if (endpoint.as === 'json')
    return new Request(url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(fields),
    });
  const form = new FormData();
  for (const [name, field] of given)
    for (const value of name.endsWith('[]') && Array.isArray(field) ? field : [field])
      form.append(name, value instanceof File ? value : asText(value));
  return new Request(url, { method: 'POST', body: form });
}
