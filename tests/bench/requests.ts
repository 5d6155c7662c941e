import { request as post } from 'node:http';
import type { Endpoint, Role } from '../../protocol/endpoint.ts';
import { httpRequest, startServer } from '../../server/testing.ts';
import { report, sorted } from './shared.ts';

/** A request is the committee's unless it names another role. A `token` among its fields holds over the role's. */
type Sent = [endpoint: Endpoint, fields: object, role?: Role];
/** Kinds of requests by name, each with the request of a turn from 0 to 99. */
export type Everyday = Record<string, (turn: number) => Sent>;
type Tokens = Partial<Record<Role, string>>;

export const requestBudget = 20;
/** The time within which 95 of 100 were done. */
export const mostWithin = (times: number[]) => sorted(times)[Math.ceil(times.length * 0.95) - 1];

/**
 * Reads a whole response, and keeps only its beginning. `fetch` copies a large one several times, and collecting those
 * copies paused the bench itself at every fourth request.
 */
const beginningOf = (url: string, headers: Headers, body: ArrayBuffer) =>
  new Promise<string>((resolve, reject) =>
    post(url, { method: 'POST', headers: Object.fromEntries(headers) }, response => {
      let beginning = '';
      response.on('data', (chunk: Buffer) => (beginning ||= chunk.toString('utf8', 0, 500)));
      response.on('end', () => resolve(beginning)).on('error', reject);
    })
      .on('error', reject)
      .end(Buffer.from(body)),
  );

function clientOf(origin: string, tokens: Tokens) {
  /** Returns the time until the whole response was there. Throws on a refusal, which would be quick for no good reason. */
  async function send(...[endpoint, fields, role = 'admin']: Sent) {
    const request = httpRequest(role, endpoint, { token: tokens[role], ...fields });
    const [{ headers }, { pathname }, body] = [request, new URL(request.url), await request.arrayBuffer()];
    const start = performance.now();
    const response = await beginningOf(origin + pathname, headers, body);
    const took = performance.now() - start;
    if (response.includes('"error":true')) throw new Error(`${pathname}: ${response}`);
    return took;
  }

  /** Times 100 requests, one at a time. Twenty go before them, since a server's first ones take about twice as long. */
  async function timesOf(requestFor: Everyday[string]) {
    const times: number[] = [];
    for (let turn = 80; turn < 200; turn++) times.push(await send(...requestFor(turn % 100)));
    return times.slice(-100);
  }

  /** Each kind is reported on its own, so that quick ones can't make up for slow ones. Returns the slowest time of all. */
  async function time(everyday: Everyday, circumstance = '') {
    let slowest = 0;
    for (const [what, requestFor] of Object.entries(everyday)) {
      const times = await timesOf(requestFor);
      report(`95 of 100 requests for ${what}${circumstance}`, mostWithin(times), requestBudget);
      slowest = Math.max(slowest, ...times);
    }
    return slowest;
  }
  return { origin, send, timesOf, time };
}
export type Client = ReturnType<typeof clientOf>;

/** Runs the server on a database file, in a process of its own, for as long as `work` sends it requests. */
export async function withServer<Result>(
  { file, tokens, script }: { file: string; tokens: Tokens; script?: string },
  work: (client: Client) => Promise<Result>,
) {
  const { origin, kill } = await startServer(file, { script });
  try {
    return await work(clientOf(origin, tokens));
  } finally {
    await kill();
  }
}

/** Reports each kind of request of the committee member with this token. */
export const timeEveryday = (file: string, token: string, everyday: Everyday) =>
  withServer({ file, tokens: { admin: token } }, ({ time }) => time(everyday));
