import { noticeKinds } from '../../protocol/community/notifications.ts';
import { smsLength, smsParts } from '../../protocol/community/sms.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { shorten } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types } from '../core/database/schema.ts';
import { anyOf } from '../core/database/sql.ts';
import { deleteNotifications, Notifications, notify } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import type { Work } from '../core/requests/answer.ts';
import { countryCode } from '../core/requests/read.ts';
import { committeeOf } from '../core/requests/rights.ts';
import { canBeTexted } from '../core/society/people.ts';
import { Societies, type Membership, type Society } from '../core/society/records.ts';

const ofSociety = { id: types.id, society_id: types.of(Societies) };
const bySociety = { indexes: ['society_id, count'] };

/** The credits that the server's operator has given a society, or taken back. */
export const SmsCredits = table(
  'sms_credits',
  { ...ofSociety, count: types.integer, created_at: types.text },
  bySociety,
);

/** `count` is the credits that an entry has used; `wing_id` the wing that its sender was limited to, or 0. */
export const SmsHistory = table(
  'sms_history',
  {
    ...ofSociety,
    wing_id: types.integer,
    name: types.text,
    notes: types.text,
    count: types.integer,
    created_at: types.text,
  },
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
type SmsModule = keyof typeof smsModules;

export const remainingCredits = (db: ReadOnlyDatabase, society_id: number) =>
  db.value<number>`
    select (select coalesce(sum(count), 0) from sms_credits where society_id = ${society_id})
      - (select coalesce(sum(count), 0) from sms_history where society_id = ${society_id})`!;

const sendersOf = (db: ReadOnlyDatabase, society_id: number) =>
  committeeOf(db, society_id, adminMay.sendSms).map(({ id }) => id);

/** Gives a society credits, and tells the committee members who may use them. A negative `count` takes some back. */
export function addCredits(work: Work, { id: society_id }: Pick<Society, 'id'>, count: number) {
  const { db, now } = work;
  db.insert(SmsCredits, { society_id, count, created_at: now });
  if (count <= 0) return;
  deleteNotifications(db, noticeKinds.sms, society_id);
  notify(work, sendersOf(db, society_id), {
    kind: noticeKinds.sms,
    subject: 'SMS credits added',
    message: `You have ${remainingCredits(db, society_id)} SMS credits. Tap here to write to your members.`,
    route: 'SMSMessage',
  });
}

/** Tells the same members that an SMS was not sent: once, until there are new credits. */
function tellOfShortage(sender: Sender, message: string) {
  const { db, society } = sender;
  const notice = { kind: noticeKinds.sms, record_id: society.id };
  const untold = sendersOf(db, society.id).filter(
    membership_id => !db.find(Notifications, { ...notice, membership_id }),
  );
  notify(sender, untold, { ...notice, subject: 'SMS not sent: too few credits', message, route: 'ManageSMS' });
}

type Sender = Pick<Work, 'db' | 'now' | 'send' | 'push'> & {
  society: Pick<Society, 'id' | 'name'>;
  member?: Membership;
};

/** A membership's id, or the mobile number of somebody who is no member. */
export type Recipient = Membership['id'] | PhoneNumber;
type PhoneNumber = { contact: string; country_code_1?: string };
type Sms = { to: string; text: string };

/** Somebody with several memberships gets one SMS, and somebody without a number none. */
export function numbersOf(db: ReadOnlyDatabase, recipients: readonly Recipient[]) {
  const ids = recipients.filter(recipient => typeof recipient === 'number');
  const members = db.all<PhoneNumber>`select country_code_1, contact from memberships where id in ${anyOf(ids)}`;
  const others = recipients.filter(recipient => typeof recipient !== 'number');
  const numbers = [...members, ...others].filter(canBeTexted);
  return [...new Set(numbers.map(({ country_code_1, contact }) => `+${countryCode(country_code_1)}${contact}`))];
}

const costOf = (messages: Sms[]) => messages.reduce((total, { text }) => total + smsParts(text), 0);

function addToHistory({ db, now, society, member }: Sender, name: string, notes: string, count: number) {
  const wing_id = member?.permission_wing_id;
  db.insert(SmsHistory, { society_id: society.id, wing_id, name, notes, count, created_at: now });
}

function deliver(sender: Sender, name: string, messages: Sms[]) {
  const count = costOf(messages);
  addToHistory(sender, name, messages[0].text, count);
  for (const message of messages) sender.send({ ...message, subject: name });
  return count;
}

/**
 * Sends a text that somebody has written and returns the credits that it took. `name` is its title in the history.
 * Refuses an empty text, no recipient and too few credits.
 */
export function sendSms(sender: Sender, recipients: readonly Recipient[], name: string, text: string) {
  const messages = numbersOf(sender.db, recipients).map(to => ({ to, text }));
  if (!text) throw new Refusal('Message is required.');
  if (!messages.length) throw new Refusal('There is no mobile number to send this message to.');
  const cost = costOf(messages);
  const remaining = remainingCredits(sender.db, sender.society.id);
  if (cost > remaining) throw new Refusal(`Not enough SMS credits: this takes ${cost}, and ${remaining} are left.`);
  return deliver(sender, name, messages);
}

const isSwitchedOn = (db: ReadOnlyDatabase, society_id: number, module: SmsModule) =>
  !!db.find(SmsSwitches, { society_id, module: smsModules[module].id });

/**
 * Sends a module's automatic SMS if its switch is on: one text for all, or a function that gives each recipient's own.
 * A text is signed with the society's name and cut to one part. It never refuses: with too few credits nothing is sent,
 * and the history and a notification say so. Returns whether it was sent.
 */
export function sendAutomaticSms<To extends Recipient>(
  sender: Sender,
  module: SmsModule,
  recipients: readonly To[],
  text: string | ((recipient: To) => string),
): boolean {
  const { db, society } = sender;
  if (!isSwitchedOn(db, society.id, module)) return false;
  const { name } = smsModules[module];
  const messagesTo = (some: readonly To[], body: string) =>
    numbersOf(db, some).map(to => ({ to, text: shorten(`${society.name}: ${body}`, smsLength) }));
  const messages =
    typeof text === 'string' ? messagesTo(recipients, text) : recipients.flatMap(to => messagesTo([to], text(to)));
  if (!messages.length) return false;
  const cost = costOf(messages);
  const remaining = remainingCredits(db, society.id);
  const isPaid = cost <= remaining;
  if (isPaid) deliver(sender, name, messages);
  else {
    addToHistory(sender, name, `Not sent, too few credits: ${messages[0].text}`, 0);
    tellOfShortage(
      sender,
      `The SMS for "${name}" takes ${cost}, and ${remaining} are left. Until there are more, members without the app hear no such news.`,
    );
  }
  return isPaid;
}
