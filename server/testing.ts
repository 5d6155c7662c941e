import { pathFor, type Answer, type Endpoint, type Role } from '../protocol/endpoint.ts';
import { openServer } from './core/server.ts';
import './features.ts';
import { builder } from './scenarios/build.ts';

/** A society server of a test's own, in memory, with a builder for its records. */
export function testServer(setup: Parameters<typeof openServer>[0] = {}) {
  const server = openServer(setup);

  /** Posts as the app does, and answers whatever the server told. */
  async function ask<Ask, Told extends Answer>(
    role: Role,
    endpoint: Endpoint<Ask, Told>,
    fields: { [Field in keyof Ask]?: unknown },
    { token, key, address }: { token?: string; key?: string; address?: string } = {},
  ): Promise<Told & Record<string, any>> {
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
    const request = new Request(`http://society.test${pathFor(endpoint, role)}`, { method: 'POST', headers, body });
    const response = await server.fetch(request, address && { incoming: { socket: { remoteAddress: address } } });
    return response.json() as Promise<Told & Record<string, any>>;
  }
  return { ...server, ask, ...builder(server) };
}

const texts = (fields: Record<string, unknown>) =>
  Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => [name, String(value)]);
