import { randomUUID } from 'node:crypto';
import type { Database } from '../database/database.ts';
import { table, types, type Row } from '../database/schema.ts';
import { SetupError } from '../settings.ts';

export type Message = {
  /** A mobile number or an email address. */
  to: string;
  subject: string;
  text: string;
  /** For a code: it goes before all other messages, and is dropped when it has expired. */
  validMinutes?: number;
};

/**
 * Anybody can found a society and enter anybody's number or address there, so a name reaches strangers. Phones and mail
 * programs make no link of "http: //example. org" or "203. 0. 113.5".
 */
export const withoutLinks = (text: string) => text.replace(/:(?=\/\/)|\.(?=\p{L}|\d+\.\d)/gu, '$& ');

/** The messages that the provider has not taken yet. Times are in milliseconds. */
const Unsent = table(
  'outbox',
  {
    id: types.key,
    recipient: types.text,
    subject: types.text,
    text: types.text,
    tries: types.integer,
    due_at: types.integer,
    expires_at: types.integer,
  },
  { indexes: ['expires_at'] },
);
type Stored = Row<typeof Unsent>;

const minute = 60_000;
const threeDays = 3 * 24 * 60;
/** How many are posted at a time. */
const batchSize = 10;
/** 2, 4, 8 … seconds, and at most a quarter of an hour. */
const pauseAfter = (tries: number) => Math.min(1000 * 2 ** tries, 15 * minute);

type Setup = { url?: string; clock: () => Date; print?: (line: string) => void };

/**
 * All texts and mails go through here. With a `url` they are stored until the provider there has taken them. Without one
 * they are printed on the terminal, and the latest are kept for tests.
 */
export function openOutbox(db: Database, { url, clock, print }: Setup) {
  const messages: Message[] = [];
  const provider = url ? openProvider(db, url, clock) : undefined;

  function show(message: Message) {
    messages.push(message);
    if (messages.length > 200) messages.shift();
    print?.(`To ${message.to}: ${message.text}`);
  }

  return {
    messages,
    latest: (to: string) => messages.findLast(message => message.to === to),
    /** Takes a message in the current transaction. Call the returned function after the commit to send it. */
    add({ subject, ...message }: Message) {
      // A line break in a mail's subject would begin another header.
      const sent = { ...message, subject: subject.replace(/\s+/g, ' ') };
      return provider?.store(sent) ?? (() => show(sent));
    },
    /** Resolves once every message that is due has been tried. */
    deliver: async () => provider?.deliver(),
    close: () => provider?.close(),
  };
}
export type Outbox = ReturnType<typeof openOutbox>;

function openProvider(db: Database, url: string, clock: () => Date) {
  const address = URL.parse(url);
  if (!address || !/^https?:$/.test(address.protocol) || address.username)
    throw new SetupError('MESSAGE_URL must be an http:// or https:// address without a user name.');
  // A deleted message must not stay behind in the file's free space.
  db.one`pragma secure_delete = on`;
  const now = () => clock().getTime();
  const timer = setInterval(deliver, 2000).unref();
  let running: Promise<void> | undefined;
  let isClosed = false;

  function store({ to, subject, text, validMinutes = threeDays }: Message) {
    db.insert(Unsent, { id: randomUUID(), recipient: to, subject, text, expires_at: now() + validMinutes * minute });
    return () => void deliver();
  }

  function deliver() {
    return (running ??= postDue()
      .catch(error => console.error('The outbox has failed and will try again.', error))
      .finally(() => (running = undefined)));
  }

  async function postDue() {
    for (let batch = nextBatch(); batch.length; batch = nextBatch()) {
      const failures = await Promise.all(batch.map(post));
      if (isClosed) return;
      db.transaction(() => {
        for (const [at, { id }] of batch.entries()) if (!failures[at]) db.run`delete from outbox where id = ${id}`;
      });
      const failure = failures.find(Boolean);
      if (failure) console.error(`MESSAGE_URL has not taken a message (${failure}). It will be tried again.`);
      // A provider that is down is not flooded with all that waits.
      if (failures.every(Boolean)) return;
    }
  }

  /**
   * What expires first goes first, so a code never waits behind a society's thousands of reminders. When to try again is
   * stored before anything is sent. Else people would get the same message every two seconds while the disk is full.
   */
  function nextBatch() {
    if (isClosed) return [];
    const expired = db.run`delete from outbox where expires_at <= ${now()}`;
    if (expired) console.error(`Messages that expired before they could be sent: ${expired}.`);
    return db.transaction(() => {
      const batch = db.all<Stored>`
        select * from outbox where due_at <= ${now()} order by expires_at, rowid limit ${batchSize}`;
      for (const { id, tries } of batch)
        db.run`update outbox set tries = tries + 1, due_at = ${now() + pauseAfter(tries + 1)} where id = ${id}`;
      return batch;
    });
  }

  /** Resolves to the reason of a failure. The reason never holds the address, which may hold a key. */
  async function post({ id, recipient: to, subject, text }: Stored) {
    try {
      const response = await fetch(url, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', 'Idempotency-Key': id },
        body: JSON.stringify({ id, channel: to.includes('@') ? 'email' : 'sms', to, subject, text }),
        redirect: 'manual',
        signal: AbortSignal.timeout(10_000),
      });
      await response.body?.cancel();
      return response.ok ? undefined : `status ${response.status}`;
    } catch {
      return 'no response';
    }
  }

  function close() {
    isClosed = true;
    clearInterval(timer);
  }

  return { store, deliver, close };
}
