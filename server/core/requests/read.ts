import { fewestDigits, india, isWhole, mobileDigits, mobileNumber } from '../../../protocol/mobile-numbers.ts';
import { printable } from '../documents/document-content.ts';
import { parseJson } from '../json.ts';
import { Refusal } from '../refusal.ts';

/**
 * Readers for the values of a request. The app sends numbers and flags as numbers or as texts, depending on the body's
 * encoding; a reader returns them in one form. An invalid value is refused, named by the label that the form shows.
 */

const empty = (value: unknown) =>
  value === undefined || value === null || value === '' || value === 'null' || value === '0000-00-00';

/** "<b>", "</b>" and "<img src=x>", but neither "3 < 5" nor "<ravi@example.com>", nor "<A 101>", "<A101>" and "<Wing A>". */
const tag = /<(\/[a-z][^<>]*|([a-z]+|h[1-6])(\s*\/?|[\s/][^<>=]*=[^<>]*))>/i;

export function text(value: unknown, label = 'Text', max = 2000): string {
  if (empty(value)) return '';
  if (typeof value !== 'string' && typeof value !== 'number') throw new Refusal(`${label} can't be read.`);
  const read = printable(String(value)).trim();
  if (read.length > max) throw new Refusal(`${label} is too long: at most ${max} characters.`);
  if (tag.test(read)) throw new Refusal(`${label} must not contain HTML.`);
  return read;
}

export function required(value: unknown, label: string, max = 200): string {
  const read = text(value, label, max);
  if (!read) throw new Refusal(`${label} is required.`);
  return read;
}

export function number(value: unknown, label = 'Number', min = 0, max = 1e12): number {
  let read = empty(value) ? 0 : value;
  if (typeof read === 'string' && read.trim()) read = Number(read);
  if (typeof read !== 'number' || !Number.isFinite(read)) throw new Refusal(`${label} must be a number.`);
  if (read < min || read > max) throw new Refusal(`${label} must be between ${min} and ${max}.`);
  return read;
}

export function integer(value: unknown, label = 'Number', min = 0, max = Number.MAX_SAFE_INTEGER): number {
  const read = number(value, label, min, max);
  if (!Number.isInteger(read)) throw new Refusal(`${label} must be a whole number.`);
  return read;
}

/** The id of a record, or 0 where none was sent. */
export const id = (value: unknown) => integer(value, 'The record');

export const flag = (value: unknown) => value === true || value === 1 || value === '1' || value === 'true';

/** One of the values, or the id of one of the entries. */
export function choice<Option extends string | number>(
  value: unknown,
  options: readonly (Option | { id: Option })[],
  label: string,
): Option {
  const found = options
    .map(option => (typeof option === 'object' ? option.id : option))
    .find(option => typeof value !== 'object' && String(option) === String(value));
  if (found === undefined) throw new Refusal(`${label}: please choose one of the list.`);
  return found;
}

/** A date "YYYY-MM-DD", or the empty text. */
export function date(value: unknown, label: string): string {
  const read = text(value, label);
  if (!read) return '';
  const day = new Date(`${read}T00:00:00Z`);
  if (!/^\d{4}-\d\d-\d\d$/.test(read) || Number.isNaN(day.getTime()) || day.toISOString().slice(0, 10) !== read)
    throw new Refusal(`${label} is not a date.`);
  return read;
}

/** A date and time "YYYY-MM-DD HH:mm", or the empty text. Seconds are dropped. */
export function dateTime(value: unknown, label: string): string {
  const read = text(value, label);
  if (!read) return '';
  const parts = /^(\S{10}) ((?:[01]\d|2[0-3]):[0-5]\d)(?::\d\d)?$/.exec(read);
  if (!parts || !date(parts[1], label)) throw new Refusal(`${label} is not a date and time.`);
  return `${parts[1]} ${parts[2]}`;
}

/** The digits of a phone number without spaces and punctuation, or the empty text. */
export function phone(value: unknown, label = 'Mobile Number', max = 15): string {
  const read = text(value, label).replace(/[\s()-]/g, '');
  if (read && !/^\d+$/.test(read)) throw new Refusal(`${label} must have digits only.`);
  if (read.length > max) throw new Refusal(`${label} is too long: at most ${max} digits.`);
  return read;
}

/** India's unless another is given. */
export const countryCode = (value: unknown) =>
  phone(text(value, 'The country code').replace(/^[+0]+/, ''), 'The country code', 3) || india;

/** A number as somebody has typed it, with its "+". */
export function typedNumber(value: unknown, label: string): string {
  const typed = text(value, label);
  if (/\p{L}/u.test(typed)) throw new Refusal(`${label} must have digits only.`);
  return typed;
}

/**
 * A mobile number in the one form of its country, or the empty text. One that is stored too short or too long comes back
 * with the rest of its record, so only new ones pass `checkWhole`.
 */
export function mobile(value: unknown, country_code: string, label = 'Mobile Number'): string {
  const number = mobileNumber(typedNumber(value, label), country_code);
  if (number === undefined) throw new Refusal(`${label} has another country's code than +${country_code}.`);
  return phone(number, label);
}

/** Somebody's number with their country, India's where the form asks for none. */
export function personalNumber(posted: { country_code_1?: unknown; contact?: unknown }) {
  const country_code_1 = countryCode(posted.country_code_1);
  return { country_code_1, contact: required(mobile(posted.contact, country_code_1), 'Mobile Number') };
}

/** Refuses a mobile number that nobody could verify. Without a country's code it may be any country's. */
export function checkWhole({ country_code_1, contact }: { country_code_1?: string; contact: string }) {
  const fewest = fewestDigits(country_code_1);
  if (!isWhole(contact, country_code_1))
    throw new Refusal(`Mobile Number must have ${[...new Set([fewest, mobileDigits])].join(' to ')} digits.`);
}

/** A number that may be a landline's: unless it is a whole mobile number, it stays as it was typed. */
export function otherNumber(value: unknown, country_code: string, label: string): string {
  const number = mobileNumber(typedNumber(value, label), country_code);
  return number && isWhole(number, country_code) ? number : phone(value, label, mobileDigits);
}

export function email(value: unknown, label = 'Email'): string {
  const read = text(value, label, 200);
  if (read && !/^[^\s@]+@[^\s@]+$/.test(read)) throw new Refusal(`${label} is not an e-mail address.`);
  return read.toLowerCase();
}

/** A list, which multipart bodies carry as JSON text. */
export function list<Item>(value: unknown, each: (item: unknown) => Item, label = 'The list'): Item[] {
  const read = json(value, label) ?? [];
  if (!Array.isArray(read)) throw new Refusal(`${label} can't be read.`);
  return read.map(each);
}

export function record(value: unknown, label = 'The record'): Record<string, unknown> {
  const read = json(value, label) ?? {};
  if (typeof read !== 'object' || Array.isArray(read)) throw new Refusal(`${label} can't be read.`);
  return read as Record<string, unknown>;
}

function json(value: unknown, label: string): unknown {
  if (empty(value)) return undefined;
  return typeof value === 'string' ? parseJson(value, label) : value;
}
