import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { inflateRawSync } from 'node:zlib';
import { pathFor, type ApiResponse, type Endpoint, type Role } from '../protocol/endpoint.ts';
import { openServer } from './core/server.ts';
import './features.ts';
import { waitingVisitor } from './gatekeeper/visitors.fixture.ts';
import { builder } from './scenarios/build.ts';

/** A society server of a test's own, in memory, with a builder for its records. */
export function testServer(setup: Parameters<typeof openServer>[0] = {}) {
  const server = openServer(setup);

  /** Posts as the app does, and answers whatever the server told. */
  async function request<Body, Result extends ApiResponse>(
    role: Role,
    endpoint: Endpoint<Body, Result>,
    fields: { [Field in keyof Body]?: unknown },
    { token, key, address, forwarded }: { token?: string; key?: string; address?: string; forwarded?: string } = {},
  ): Promise<Result & Record<string, any>> {
    const headers: Record<string, string> = key ? { 'Idempotency-Key': key } : {};
    let body: BodyInit = JSON.stringify({ ...fields, token });
    if (endpoint.as === 'json') headers['Content-Type'] = 'application/json';
    else if (endpoint.as === 'form') body = new URLSearchParams(texts({ ...fields, token }));
    else {
      const form = new FormData();
      for (const [name, value] of Object.entries<unknown>({ ...fields, token }))
        if (value instanceof File) form.append(name, value as any);
        else if (value !== undefined) form.append(name, String(value));
      body = form as unknown as BodyInit;
    }
    const httpRequest = new Request(`http://society.test${pathFor(endpoint, role)}`, { method: 'POST', headers, body });
    const incoming = { socket: { remoteAddress: address }, headers: { 'x-forwarded-for': forwarded } };
    const response = await server.fetch(httpRequest, { incoming });
    return response.json() as Promise<Result & Record<string, any>>;
  }
  return { ...server, request, ...builder(server), visitor: waitingVisitor.bind(null, server) };
}

/** The server as a process of its own, on a database file and a free port. */
export async function startServer(DATABASE: string) {
  const env = { ...process.env, DATABASE, PORT: '0' };
  const child = spawn(process.execPath, [join(import.meta.dirname, 'index.ts')], { env });
  const ended = once(child, 'exit');
  const [said] = await Promise.race([once(child.stdout, 'data'), ended]);
  const [origin] = /http:\S+/.exec(String(said)) ?? [];
  if (!origin) throw new Error(`The server did not start: ${child.stderr.read()}`);
  return { origin, kill: () => (child.kill('SIGKILL'), ended) };
}

const texts = (fields: Record<string, unknown>) =>
  Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => [name, String(value)]);

/** The files inside a spreadsheet, by name. */
export function unzip(bytes: Uint8Array): Record<string, string> {
  const zip = Buffer.from(bytes);
  const files: Record<string, string> = {};
  for (let at = zip.indexOf('PK\x01\x02'); at >= 0; at = zip.indexOf('PK\x01\x02', at + 4)) {
    const name = zip.toString('utf8', at + 46, at + 46 + zip.readUInt16LE(at + 28));
    const start = zip.readUInt32LE(at + 42);
    const data = start + 30 + zip.readUInt16LE(start + 26) + zip.readUInt16LE(start + 28);
    files[name] = inflateRawSync(zip.subarray(data, data + zip.readUInt32LE(at + 20))).toString();
  }
  return files;
}
