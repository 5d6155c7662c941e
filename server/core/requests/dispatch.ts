import { dayOf } from '../clock.ts';
import type { Database } from '../database/database.ts';
import type { Outbox } from '../messages/outbox.ts';
import type { Pushes } from '../messages/push.ts';
import { Refusal } from '../refusal.ts';
import type { Settings } from '../settings.ts';
import type { Handler, Work } from './answer.ts';
import type { Body } from './body.ts';
import { openDiskShares } from './disk-shares.ts';
import { openHashing, type Hash } from './hashing.ts';
import { firstResponse, rememberResponse, type Idempotency } from './idempotency.ts';
import { openDayStarts, type Transact } from './jobs.ts';
import { checkRight, notAllowed } from './rights.ts';
import { callerOf, findMember, findPerson, noSession, type MemberSession } from './sessions.ts';
import { openTimeShares } from './time-shares.ts';

type Parts = { db: Database; now: () => string; settings: Settings; outbox: Outbox; pushes: Pushes };

export type Request = { body: Body; address: string; idempotency?: Idempotency };

/** The steps from a request's parsed body to its response: session, rights, repetition, preparation, transaction. */
export function openDispatch({ db, now, settings, outbox, pushes }: Parts) {
  const withHashes = openHashing();
  const withinShare = openDiskShares(db, settings.dailyShare);
  const timeShares = openTimeShares(settings.timeShare);
  const preparing = new Map<string, Promise<object>>();
  const startDay = openDayStarts(db);

  /** Runs work in a transaction. Its texts and pushes leave after the commit, and not at all after a failure. */
  const transaction: Transact = (run, society_id, app_token) => {
    const afterCommit: (() => void)[] = [];
    const time = now();
    if (society_id) startDay(society_id, time);
    const work: Work = {
      db,
      now: time,
      today: dayOf(time),
      settings,
      send: message => afterCommit.push(outbox.add(message)),
      push: (person_id, data) => afterCommit.push(pushes.add(person_id, data, app_token)),
    };
    const result = db.transaction(() => run(work));
    for (const send of afterCommit) send();
    return result;
  };

  function handle(handler: Handler, { idempotency, ...request }: Request, prepared?: unknown): Promise<object> {
    const { body, address } = request;
    const { person_id, society_id, app_token } = callerOf(db, body.token) ?? {};

    function respond(work: Work, hash: Hash) {
      const session = checkSession(work, handler, body.token);
      const known = idempotency && firstResponse(work, idempotency);
      if (known) return known;
      return withinShare(work, address, session.person, () => {
        // `answer` has checked the handler's types against its endpoint and its kind of session.
        const result = handler.handle({ ...work, ...request, ...session, hash } as never, prepared as never);
        const response = result instanceof Refusal ? result.response : result;
        if (idempotency) rememberResponse(work, idempotency, response);
        return response;
      });
    }

    // Only now that it is prepared: before, each of a thousand requests at once would find the share unused.
    return timeShares.inTurn(person_id, () =>
      withHashes(address, hash =>
        timeShares.measured(person_id, () => transaction(work => respond(work, hash), society_id, app_token)),
      ),
    );
  }

  async function prepareAndHandle(handler: Handler, request: Request): Promise<object> {
    const { body, address, idempotency } = request;
    const { call, known } = transaction(work => {
      const { send: _send, push: _push, ...readOnly } = work;
      const session = checkSession(work, handler, body.token);
      return {
        call: { ...readOnly, body, address, ...session },
        known: idempotency && firstResponse(work, idempotency),
      };
    }, callerOf(db, body.token)?.society_id);
    return known || handle(handler, request, await handler.prepare!(call as never));
  }

  async function dispatch(handler: Handler, request: Request): Promise<object> {
    if (!handler.prepare) return handle(handler, request);
    const key = request.idempotency?.key;
    if (!key) return prepareAndHandle(handler, request);
    // A retry that arrives while the first try still waits for its preparation must not start a second one.
    while (preparing.has(key)) await preparing.get(key)!.catch(() => {});
    const response = prepareAndHandle(handler, request).finally(() => preparing.delete(key));
    preparing.set(key, response);
    return response;
  }

  return { transaction, dispatch };
}

function checkSession(
  work: Work,
  { session: kind, role, permission }: Handler,
  token: unknown,
): Partial<MemberSession> {
  if (kind === 'anyone') return {};
  if (kind === 'person') return findPerson(work, token) ?? noSession();
  const session = findMember(work, token) ?? noSession();
  if (session.member.role !== role) throw new Refusal(notAllowed);
  checkRight({ db: work.db, member: session.member }, permission);
  return session;
}
