import { smsLength, smsParts } from '../../protocol/community/sms.ts';
import type { Work } from '../core/answer.ts';
import type { ReadOnlyDatabase } from '../core/database.ts';
import { Societies, type Membership, type Society } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { table, types } from '../core/schema.ts';
import { listOf } from '../core/sql.ts';

const ofSociety = { id: types.id, society_id: types.of(Societies) };
const bySociety = { indexes: ['society_id, count'] };

/** The credits that the server's operator has given a society, or taken back. */
export const SmsCredits = table(
  'sms_credits',
  { ...ofSociety, count: types.integer, created_at: types.text },
  bySociety,
);

/** `count` is the credits that an entry has used. */
export const SmsHistory = table(
  'sms_history',
  { ...ofSociety, name: types.text, notes: types.text, count: types.integer, created_at: types.text },
  bySociety,
);

/** A row for each module whose automatic SMS is switched on. */
export const SmsSwitches = table(
  'sms_switches',
  { society_id: types.of(Societies), module: types.integer },
  { unique: ['society_id, module'] },
);

/** What a committee can switch automatic SMS on for. The ids are stored. */
export const smsModules = {
  bill: { id: 1, name: 'Bills and reminders' },
  payment: { id: 2, name: 'Payments' },
  announcement: { id: 3, name: 'Announcements' },
  meeting: { id: 4, name: 'Meetings' },
  event: { id: 5, name: 'Events' },
  poll: { id: 6, name: 'Voting' },
  complaint: { id: 7, name: 'Complaints' },
};
export type SmsModule = keyof typeof smsModules;

export const remainingCredits = (db: ReadOnlyDatabase, society_id: number) =>
  db.value<number>`
    select (select coalesce(sum(count), 0) from sms_credits where society_id = ${society_id})
      - (select coalesce(sum(count), 0) from sms_history where society_id = ${society_id})`!;

type Sender = Pick<Work, 'db' | 'now' | 'send'> & { society: Pick<Society, 'id' | 'name'> };

/** A membership's id, or the mobile number of somebody who is no member. */
export type Recipient = Membership['id'] | { contact: string };
type Sms = { contact: string; text: string };

/** Somebody with several memberships gets one SMS, and somebody without a number none. */
export function numbersOf(db: ReadOnlyDatabase, recipients: readonly Recipient[]) {
  const ids = recipients.filter(recipient => typeof recipient === 'number');
  const members = db.all<{ contact: string }>`select contact from memberships where id in ${listOf(ids)}`;
  const others = recipients.filter(recipient => typeof recipient !== 'number');
  return [...new Set([...members, ...others].map(({ contact }) => contact))].filter(Boolean);
}

const costOf = (messages: Sms[]) => messages.reduce((total, { text }) => total + smsParts(text), 0);

function deliver({ db, now, send, society }: Sender, name: string, messages: Sms[]) {
  const count = costOf(messages);
  db.insert(SmsHistory, { society_id: society.id, name, notes: messages[0].text, count, created_at: now });
  for (const { contact, text } of messages) send({ to: contact, subject: name, text });
  return count;
}

/**
 * Sends a text that somebody has written and returns the credits that it took. `name` is its title in the history.
 * Refuses an empty text, no recipient and too few credits.
 */
export function sendSms(sender: Sender, recipients: readonly Recipient[], name: string, text: string) {
  const messages = numbersOf(sender.db, recipients).map(contact => ({ contact, text }));
  if (!text) throw new Refusal('Message is required.');
  if (!messages.length) throw new Refusal('There is no mobile number to send this message to.');
  const [cost, remaining] = [costOf(messages), remainingCredits(sender.db, sender.society.id)];
  if (cost > remaining) throw new Refusal(`Not enough SMS credits: this takes ${cost}, and ${remaining} are left.`);
  return deliver(sender, name, messages);
}

/**
 * Sends a module's automatic SMS if its switch is on: one text for all, or a function that gives each recipient's own.
 * A text is signed with the society's name and cut to one part. It never refuses: with too few credits nothing is sent,
 * and the history says so.
 */
export function sendAutomaticSms<To extends Recipient>(
  sender: Sender,
  module: SmsModule,
  recipients: readonly To[],
  text: string | ((recipient: To) => string),
) {
  const { db, now, society } = sender;
  const { id, name } = smsModules[module];
  if (!db.find(SmsSwitches, { society_id: society.id, module: id })) return;
  const messagesTo = (some: readonly To[], body: string) =>
    numbersOf(db, some).map(contact => ({ contact, text: onePart(`${society.name}: ${body}`) }));
  const messages =
    typeof text === 'string' ? messagesTo(recipients, text) : recipients.flatMap(to => messagesTo([to], text(to)));
  if (!messages.length) return;
  if (costOf(messages) <= remainingCredits(db, society.id)) deliver(sender, name, messages);
  else {
    const notes = `Not sent, too few credits: ${messages[0].text}`;
    db.insert(SmsHistory, { society_id: society.id, name, notes, created_at: now });
  }
}

const onePart = (text: string) =>
  text.length > smsLength ? `${text.slice(0, smsLength - 3).toWellFormed()}...` : text;
