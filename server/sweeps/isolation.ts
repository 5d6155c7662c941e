import { isDeepStrictEqual } from 'node:util';
import { Notifications } from '../core/messages/notify.ts';
import { handlers, type Handler } from '../core/requests/answer.ts';
import type { Allowance, Party } from '../scenarios/access.ts';
import { attack } from './attacks.ts';
import { linesOf, probe, tokensOf, type Body, type Outcome } from './probe.ts';
import { idsFrom, openWorld } from './world.ts';

type Caller = keyof ReturnType<typeof tokensOf>;
type Attempt = { handler: Handler; token: string; body: Body; outcome: Outcome };

/**
 * Lets the callers try every endpoint on another party's records, and returns what they must not have achieved.
 *
 * No row of that party may change. And each request is sent twice, with and without that party in the database: whatever
 * differs between the responses, be it a name, a count, a sum or a refusal, has come from its records.
 */
export async function sweep(party: Party, callers: Caller[], allowedAs = party) {
  const world = openWorld();
  const { db } = world.server;
  const tokens = tokensOf(world);
  if (allowedAs === 'household') world.shareUnit(party === 'household');
  // A query that forgets its filter and takes the first row then finds the other party's.
  db.run`pragma reverse_unordered_selects = on`;

  const faults = new Map<string, string>();
  /** Only the first request that shows a fault is listed. */
  function report({ handler, body }: Attempt, fault: string, example = '') {
    const key = `${handler.path} ${fault}`;
    if (!faults.has(key)) faults.set(key, `${key}${example} for ${JSON.stringify(body)}`);
  }
  const { allowed, mayShow } = rulesFor(allowedAs, world.own.resident.contact);

  const attempts: Attempt[] = [];
  await world.temporarily(async () => {
    const other = world.seedOther(party);
    const before = other.rows();
    const writes = () => db.value`select total_changes()`;

    async function tryOut(handler: Handler, token: string, body: Body) {
      const writesBefore = writes();
      const outcome = await probe(world, handler, body, token);
      const attempt = { handler, token, body, outcome };
      attempts.push(attempt);
      if (outcome.status === 500) report(attempt, 'fails');
      const { received, response } = outcome;
      // What holds for all wings is denied to a limited admin before its handler.
      const isDenied = !received && /all wings/.test(response.message ?? '');
      if (!received && !isDenied) report(attempt, 'was not reached', `: ${response.message}`);
      if (received && Object.keys(body).some(field => body[field] !== undefined && !(field in received)))
        report(attempt, 'did not get all fields');
      if (outcome.pushedTo.some(id => id > idsFrom.other) && !allowed(handler, 'changes').has(Notifications))
        report(attempt, 'sends the other party a push');
      if (writes() !== writesBefore)
        for (const [table, rows] of other.rows())
          if (!isDeepStrictEqual(rows, before.get(table)) && !allowed(handler, 'changes').has(table))
            report(attempt, `changes ${table.name}`);
      return outcome;
    }

    for (const handler of handlers)
      for (const { role, member, person } of callers.map(caller => tokens[caller])) {
        if (handler.session === 'member' ? role !== handler.role : role !== 'admin' && role !== 'user') continue;
        const token = handler.session === 'member' || handler.endpoint.by === 'membership' ? member : person;
        const target = {
          lines: linesOf(handler),
          own: world.own,
          other: other.home,
          isDownload: handler.method === 'GET',
        };
        await attack(target, body => world.temporarily(() => tryOut(handler, token, body)));
      }
  });

  for (const attempt of attempts) {
    const { handler, token, body, outcome } = attempt;
    // Within a society it is no secret that a record exists.
    if (party !== 'otherSociety' && outcome.response.message?.startsWith('You are not allowed')) continue;
    const without = async () => (await world.temporarily(() => probe(world, handler, body, token))).response;
    const expected = await without();
    if (expected.error && !outcome.response.error && !allowed(handler, 'shows').size)
      report(attempt, 'accepts a foreign record');
    const isAllowed = mayShow(handler);
    const shown = valuesOnlyIn(outcome.response, expected).filter(value => !isAllowed(value));
    if (!shown.length) continue;
    // New tokens, codes and file names differ each time.
    const random = new Set(valuesOnlyIn(await without(), expected).map(({ path }) => path.join('.')));
    for (const { path, value } of shown)
      if (!random.has(path.join('.'))) report(attempt, `shows ${path.join('.')}`, ` = ${value}`);
  }
  return [...faults.values()];
}

/** What the access lines allow with the records of this party. `contact` is the caller's own number. */
function rulesFor(party: Party, contact: string) {
  const isHousehold = party === 'household';
  const allowedTo = (as: Party, handler: Handler, kind: keyof Allowance) =>
    linesOf(handler).flatMap((line): readonly unknown[] => line[as]?.[kind] ?? []);
  // Whatever a neighbour may see, those in the same unit may see too.
  const toAnybody = (handler: Handler, kind: keyof Allowance) =>
    isHousehold ? allowedTo('neighbour', handler, kind) : [];
  const allowed = (handler: Handler, kind: keyof Allowance) =>
    new Set([...allowedTo(party, handler, kind), ...toAnybody(handler, kind)]);

  /** People of one unit share its bills and its money, but not these, under whatever key the lines allow. */
  const isPersonal = ({ path, value }: Value) =>
    isHousehold &&
    (personal.test(path.at(-1)!) || value.includes('Other cheque')) &&
    !['""', `"${contact}"`].includes(value) &&
    !/Own/.test(value);

  /** Returns whether a handler may show a value: by one of the keys that lead to it. */
  function mayShow(handler: Handler) {
    const [open, shows] = [new Set(toAnybody(handler, 'shows')), allowed(handler, 'shows')];
    const blanks = allowed(handler, 'blanks');
    return (shown: Value) =>
      shown.path.some(
        key => open.has(key) || (shows.has(key) && !isPersonal(shown)) || (shown.value === '""' && blanks.has(key)),
      );
  }
  return { allowed, mayShow };
}

const personal = /^(billing_mobile|billing_email|bank_name|cheque_number|txn_ref_id|(receipt_|payment_)notes|.*image)$/;

type Value = { path: string[]; value: string };

/** The plain values inside a response, each with the keys that lead to it. Places in lists don't count. */
function valuesOf(data: unknown, path: string[] = []): Value[] {
  if (Array.isArray(data)) return data.flatMap(item => valuesOf(item, path));
  if (data && typeof data === 'object')
    return Object.entries(data).flatMap(([key, item]) => valuesOf(item, [...path, key]));
  return [{ path, value: JSON.stringify(data) }];
}

/** The values that `one` has and `other` lacks, or has less often. */
function valuesOnlyIn(one: unknown, other: unknown) {
  const keyOf = ({ path, value }: Value) => `${path} ${value}`;
  const others = Map.groupBy(valuesOf(other), keyOf);
  return valuesOf(one).filter(value => !others.get(keyOf(value))?.pop());
}
