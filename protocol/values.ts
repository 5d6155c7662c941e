import { india, mobileNumber } from './mobile-numbers.ts';
import { PaymentMethodOptions } from './options.ts';

type Scalar = string | number | boolean | null | undefined;

/** Ids and flags arrive as numbers or as texts: 5 and "5" are the same. */
// oxlint-disable-next-line eqeqeq
export const same = (one: Scalar, other: Scalar) => one == other;

/** The records with one of these ids, in their own order. */
export const withIds = <Row extends { id: Scalar }>(rows: readonly Row[], ids: readonly Scalar[]) =>
  rows.filter(row => ids.some(id => same(row.id, id)));

/** The unread badge of a tile: the counts of the notification kinds that it stands for. */
export const search_count = (unread: readonly { id: Scalar; count: number | string }[], ids: readonly Scalar[]) =>
  withIds(unread, ids).reduce((total, { count }) => total + Number(count), 0);

/** Returns a copy in which numeric texts under these keys are numbers. */
export function withNumbers<Row extends object>(row: Row, keys: readonly (keyof Row)[]): Row {
  const read = { ...row };
  for (const key of keys) {
    const value = row[key];
    if (typeof value === 'string' && value.trim() !== '' && !Number.isNaN(Number(value)))
      read[key] = Number(value) as Row[typeof key];
  }
  return read;
}

/** A value as text. A server's ways to say "no value" (null, "null", a zero date) become the empty text. */
export function assign_empty(value: unknown): string {
  const text = String(value ?? '');
  return text === 'null' || text.startsWith('0000-00-00') ? '' : text;
}

export const pick = <Row extends object, Key extends keyof Row>(row: Row, keys: readonly Key[]) =>
  Object.fromEntries(keys.map(key => [key, row[key]])) as Pick<Row, Key>;

/** These fields of a record as texts, a missing value as the empty one. */
export const textsOf = <Key extends string>(record: Partial<Record<NoInfer<Key>, unknown>>, keys: readonly Key[]) =>
  Object.fromEntries(keys.map(key => [key, assign_empty(record[key])])) as Record<Key, string>;

export const fullName = ({ first_name, last_name }: { first_name?: string | null; last_name?: string | null }) =>
  `${assign_empty(first_name)} ${assign_empty(last_name)}`.trim();

export const check_not_empty = (value: unknown) => value !== 0 && value !== false && assign_empty(value) !== '';

/** The address of a stored file, of which records carry only the name; nothing where there is none. */
export const fileAt = (folder: string, name: unknown) => (check_not_empty(name) ? `${folder}${name}` : undefined);

/**
 * A phone number as it is shown, dialled and written to: with its country's code, unless that is India's. A record has the
 * code beside the number, and other servers may leave it out.
 */
export function phoneNumber(contact: unknown, country_code?: unknown) {
  if (!check_not_empty(contact)) return '';
  const number = assign_empty(contact);
  const code = assign_empty(country_code);
  return code && code !== india && !number.startsWith('+')
    ? `+${code} ${mobileNumber(number, code) || number}`
    : number;
}

const priceLabels = ['', 'Amount', 'Unit Price', 'SQ Price'];
export const Price_Label = (type: number | string) => priceLabels[Number(type)] ?? '';

export const payment_method_name = (id: Scalar) =>
  PaymentMethodOptions.find(method => same(method.id, id))?.name ?? 'Cash';

/** 1st, 2nd, 3rd, 4th … 11th … 21st */
export function number_suffix_of(number: number | string): string {
  const teen = Math.floor(Number(number) / 10) % 10 === 1;
  const suffix = teen ? 'th' : (['th', 'st', 'nd', 'rd'][Number(number) % 10] ?? 'th');
  return `${number}${suffix}`;
}

/** A number that was sent or typed, perhaps as text; nothing counts as 0. */
export const toNumber = (value: unknown) => Number(assign_empty(value));

/** For optional counts and sizes, which a server stores as 0 when they were left blank. */
export const blankIfZero = (value: unknown) => (toNumber(value) === 0 ? '' : assign_empty(value));

/** Without the noise of binary fractions (0.1 × 3 = 0.3); six decimals hold a reading times a price. */
export const exact = (value: number) => Math.round(value * 1e6) / 1e6;

export const paise = (rupees: unknown) => Math.round(exact(toNumber(rupees) * 100));

export const sum = (amounts: readonly unknown[]) =>
  exact(amounts.reduce<number>((total, amount) => total + toNumber(amount), 0));

/** For totals and differences: 649.5 is "649.50", nothing is "0.00". A text that is no number stays as it is. */
export function twoDecimals(amount: unknown): string {
  const count = paise(amount);
  return Number.isNaN(count) ? assign_empty(amount) : (count / 100).toFixed(2);
}

/** For single amounts: a text as the server wrote it, a number without decimals when it is whole. */
export const amountText = (amount: unknown) =>
  typeof amount === 'number' ? twoDecimals(amount).replace('.00', '') : assign_empty(amount);

/** "Rs 75", "Rs 12.50"; a total is `rupees(twoDecimals(total))`. */
export const rupees = (amount: unknown) => `Rs ${amountText(amount)}`;

/** Cuts a text to at most `max` characters, the last three of which are then dots. */
export const shorten = (text: string, max: number) =>
  text.length > max ? `${text.slice(0, max - 3).replace(/[\uD800-\uDBFF]$/, '')}...` : text;
