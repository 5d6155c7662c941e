import { handlers, type Call, type Handler } from '../core/requests/answer.ts';
import { accessLines, type AccessLine } from '../scenarios/access.ts';
import { cachedHash } from '../scenarios/build.ts';
import { httpRequest, readDocument } from '../testing.ts';
import type { World } from './world.ts';

export type Body = Record<string, unknown>;

export type Outcome = {
  status: number;
  /** `document` holds a download's text, and `sent` the texts and mails that were sent. */
  response: { error?: boolean; message?: string; [key: string]: unknown };
  /** The body as the handler got it. Undefined when the request was refused before. */
  received?: Body;
  /** The fields that the handler has read, in the order of their last use. */
  read: string[];
  /** The ids of the people who were sent a push. */
  pushedTo: number[];
};

let seen: { received?: Body; read: Set<string>; pushedTo: number[] } = { read: new Set(), pushedTo: [] };

/** Wraps a handler's step so that it records what it is given, what it reads and whom it sends a push. */
function watched<Result>(step: (call: never, prepared: never) => Result) {
  return (call: Call<Body>, prepared?: unknown) => {
    seen.received = call.body;
    const body = new Proxy(call.body, {
      get(fields, name: string) {
        seen.read.delete(name);
        if (typeof name === 'string' && name !== 'token') seen.read.add(name);
        return fields[name];
      },
    });
    const push: Call['push'] = (person_id, data) => {
      seen.pushedTo.push(person_id);
      call.push(person_id, data);
    };
    return step({ ...call, body, push, hash: cachedHash } as never, prepared as never);
  };
}
for (const handler of handlers) {
  handler.handle = watched(handler.handle);
  if (handler.prepare) handler.prepare = watched(handler.prepare);
}

/** Sends one request in the endpoint's own encoding. Send one at a time. */
export async function probe({ server }: World, handler: Handler, body: Body, token?: string): Promise<Outcome> {
  seen = { read: new Set(), pushedTo: [] };
  server.outbox.messages.length = 0;
  const answer = await server.fetch(httpRequest(handler.role, handler.endpoint, { ...body, token }));
  const response = answer.headers.get('content-type')?.includes('json')
    ? await answer.json()
    : { document: readDocument(new Uint8Array(await answer.arrayBuffer())) };
  const sent = [...server.outbox.messages];
  return { status: answer.status, response: { ...response, sent }, ...seen, read: [...seen.read] };
}

export const isLineOf = ({ session, role, endpoint }: Handler, line: AccessLine) =>
  line.endpoint === endpoint && line.caller === (session === 'member' ? role : session);

export const linesOf = (handler: Handler) => accessLines.filter(line => isLineOf(handler, line));

/** The session's token of the own home's member of each role, of its wing's admin, and of two of them as persons. */
export function tokensOf({ server, own }: World) {
  const { admin, resident, guard, worker, vendor, wingAdmin } = own;
  const both = (member: typeof admin) => ({
    role: member.role,
    member: server.enter(member),
    person: server.signIn({ id: member.person_id! }),
  });
  return {
    admin: both(admin),
    user: both(resident),
    visitor: both(guard),
    worker: both(worker),
    vendor: both(vendor),
    wingAdmin: both(wingAdmin),
  };
}

/** The sessions that a handler may be called with: that of its role's member, or those of two persons. */
export const callersOf = ({ session, role }: Handler, tokens: ReturnType<typeof tokensOf>) =>
  session === 'member' ? [tokens[role].member] : [tokens.user.person, tokens.admin.person];
