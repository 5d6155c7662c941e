import { exact } from '../../protocol/values.ts';
import { Refusal } from '../core/refusal.ts';
import type { Work } from '../core/requests/answer.ts';
import { text } from '../core/requests/read.ts';

export type MoneyWork = Pick<Work, 'db' | 'now' | 'today'>;

/** 100 crore rupees. Sums of such amounts stay far below the largest whole number that is exact. */
export const maxAmount = 1e11;

/** Reads rupees from a request and returns paise; nothing counts as 0. Percentages are read the same way. */
export function amount(value: unknown, label = 'Amount', { isSigned = false, decimals = 2 } = {}): number {
  const typed = text(typeof value === 'number' ? exact(value) : value, label);
  if (!typed) return 0;
  const parts = /^(-?)(\d*)(?:\.(\d*))?$/.exec(typed);
  if (!parts || !/\d/.test(typed)) throw new Refusal(`${label} must be a plain number, such as 1200 or 1200.50.`);
  const [, minus, whole, fraction = ''] = parts;
  if (/[1-9]/.test(fraction.slice(decimals)))
    throw new Refusal(`${label} can have at most ${decimals === 2 ? 'two' : 'four'} decimals.`);
  const read = Number(`${whole}${fraction.slice(0, 2).padEnd(2, '0')}.${fraction.slice(2, decimals)}`);
  if (read > maxAmount) throw new Refusal(`${label} is too large.`);
  if (!minus || !read) return read;
  if (!isSigned) throw new Refusal(`${label} must not be negative.`);
  return -read;
}

/** The same for the price of a square foot or a metered unit, which may have parts of a paisa. */
export const price = (value: unknown, label: string) => amount(value, label, { decimals: 4 });

export function checkPositive(paise: number, label = 'Amount') {
  if (paise <= 0) throw new Refusal(`${label} must be more than 0.`);
  return paise;
}

export const positiveAmount = (value: unknown, label = 'Amount') => checkPositive(amount(value, label), label);

/** Paise as responses carry them: "1200.50". */
export const money = (paise: number) => (paise / 100).toFixed(2);

/** The same for a price: "12.50", "0.1667". */
export const priceText = (paise: number) => (paise / 100).toFixed(4).replace(/0{1,2}$/, '');

/** Rounds half up, without the noise of binary fractions. */
export const rounded = (paise: number) => Math.round(exact(paise));

/** `rate` is in hundredths of a percent. */
export const percentOf = (paise: number, rate: number) => Number((BigInt(paise) * BigInt(rate) + 5000n) / 10_000n);

export const totalOf = (rows: readonly { amount: number }[]) => rows.reduce((total, row) => total + row.amount, 0);

export const latest = (...dates: string[]) => dates.reduce((one, other) => (other > one ? other : one));
export const earliest = (...dates: string[]) => dates.reduce((one, other) => (other < one ? other : one));

export const nextNumber = ({ db }: MoneyWork, society_id: number, series: string) =>
  db.value<number>`
    insert into counters (society_id, series, last) values (${society_id}, ${series}, 1)
    on conflict do update set last = last + 1 returning last`!;
