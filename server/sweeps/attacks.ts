import { isDeepStrictEqual } from 'node:util';
import type { AccessLine } from '../scenarios/access.ts';
import type { HomeScope } from '../scenarios/fixtures.ts';
import type { Body, Outcome } from './probe.ts';
import { idsFrom } from './world.ts';

type Send = (body: Body) => Promise<Outcome>;

const holdsIds = (field: string) => /(^|_)ids?(_|$)|_arr$|^selected/.test(field);
const firstIds = (from: number, count: number) => Array.from({ length: count }, (_, at) => from + at + 1);

/** Enough for every kind of member that a party has. */
const idsToTry = 9;
/** A download with a foreign filter often succeeds, and writing a document takes a while. */
const idsToTryForDownloads = 2;

type Target = { lines: AccessLine[]; own: HomeScope; other: HomeScope; isDownload: boolean };

/**
 * Sends what a caller could try on another party's records: that party's samples, whole and field by field, and its ids
 * in every field of ids that the handler turns out to read.
 */
export async function attack({ lines, own, other, isDownload }: Target, sendOnce: Send) {
  const read = new Set<string>();
  const outcomes = new Map<string, Outcome>();
  async function send(body: Body) {
    const key = JSON.stringify(body);
    if (!outcomes.has(key)) outcomes.set(key, await sendOnce(body));
    for (const field of outcomes.get(key)!.read) read.add(field);
    return outcomes.get(key)!;
  }

  const samples = lines.flatMap(({ sample }) => (sample ? [{ mine: sample(own), theirs: sample(other) }] : []));
  const bodies = await bodiesOf(lines, own, send);
  for (const { mine, theirs } of samples) {
    await send(theirs);
    for (const field in theirs)
      if (!isDeepStrictEqual(mine[field], theirs[field])) await send({ ...mine, [field]: theirs[field] });
  }

  const ids = firstIds(idsFrom.other, isDownload ? idsToTryForDownloads : idsToTry);
  for (const body of [{}, ...bodies]) {
    read.clear();
    await send(body);
    // The set grows while it is walked: a foreign id can lead the handler to further fields.
    for (const field of read) {
      if (/search|keyword/.test(field)) await send({ ...body, [field]: other.tag });
      if (/type|status|kind|mode/.test(field)) for (const value of [1, 2, 3]) await send({ ...body, [field]: value });
      if (!holdsIds(field)) {
        // An id can have any name: forms send an account as `payment_method`.
        await send({ ...body, [field]: ids[0] });
        continue;
      }
      const isList = Array.isArray(body[field]) || isUnreadable(await send({ ...body, [field]: ids[0] }));
      for (const id of ids) await send({ ...body, [field]: isList ? [id] : id });
    }
    // The other party's records are today's, and a list without a period may be empty.
    const dates = [...read].filter(field => /date/.test(field));
    await send({ ...body, ...Object.fromEntries(dates.map(field => [field, own.today])) });
  }
}

const isUnreadable = ({ response }: Outcome) => /can't be read/.test(response.message ?? '');

/** The samples of an endpoint's lines, or else one body that is found by trial. */
export async function bodiesOf(lines: AccessLine[], own: HomeScope, send: Send) {
  const samples = lines.flatMap(({ sample }): Body[] => (sample ? [sample(own)] : []));
  return samples.length ? samples : [await guessBody(send, own.today)];
}

/** The field that a refusing handler has read last gets other values until it reads on. */
async function guessBody(send: Send, today: string) {
  const ownIds = firstIds(idsFrom.own, idsToTry);
  const values = [1, 2, 3, today, '9876543210', 'secret', 'guess@example.com', [1]];
  const body: Body = {};
  for (let outcome = await send({}); outcome.response.error;) {
    const field = outcome.read.at(-1);
    if (!field || field in body) break;
    for (const value of holdsIds(field) ? [...ownIds, 1, [ownIds[0]]] : values) {
      body[field] = value;
      outcome = await send({ ...body });
      if (!outcome.response.error || outcome.read.at(-1) !== field) break;
    }
  }
  return body;
}
