import { number_suffix_of } from './values.ts';

type Text = string | null | undefined;
type Time = { year: number; month: number; day: number; hour: number; minute: number };

const months = 'January February March April May June July August September October November December'.split(' ');
const two = (number: number) => String(number).padStart(2, '0');
const half = ({ hour }: Time) => (hour < 12 ? 'am' : 'pm');
const twelve = ({ hour }: Time) => hour % 12 || 12;

/** The tokens of a pattern. Longer ones come first, so that "MMM" is not read as "MM". */
const tokens: Record<string, (time: Time) => string | number> = {
  YYYY: ({ year }) => year,
  MMMM: ({ month }) => months[month - 1],
  MMM: ({ month }) => months[month - 1].slice(0, 3),
  MM: ({ month }) => two(month),
  M: ({ month }) => month,
  DD: ({ day }) => two(day),
  Do: ({ day }) => number_suffix_of(day),
  D: ({ day }) => day,
  HH: ({ hour }) => two(hour),
  hh: time => two(twelve(time)),
  h: twelve,
  mm: ({ minute }) => two(minute),
  a: half,
  LT: time => `${twelve(time)}:${two(time.minute)} ${half(time).toUpperCase()}`,
};
const token = new RegExp(Object.keys(tokens).join('|'), 'g');

function read(text: Text): Time | undefined {
  const parts = /^(\d{4})-(\d\d)-(\d\d)(?:[ T](\d\d):(\d\d)(?::\d\d)?)?$/.exec(text ?? '');
  if (!parts) return;
  const [year, month, day, hour, minute] = parts.slice(1).map(part => Number(part ?? 0));
  const lastDay = new Date(Date.UTC(year, month, 0)).getUTCDate();
  if (month < 1 || month > 12 || day < 1 || day > lastDay || hour > 23 || minute > 59) return;
  return { year, month, day, hour, minute };
}

/** Formats a date of the server ("YYYY-MM-DD", with or without a time). Returns the empty text for an invalid one. */
export function format(text: Text, pattern: string): string {
  const time = read(text);
  return time ? pattern.replace(token, name => String(tokens[name](time))) : '';
}

export const format_date = (text: Text) => format(text, 'DD MMM YYYY');
export const format_date_time = (text: Text) => format(text, 'DD MMM YYYY LT');
export const format_visitor_date_time = (text: Text) => format(text, 'DD MMM LT');

/** What a picker has chosen, in the server's format. The society's own day is `today` in app/common/requests/today.ts. */
export const serverDate = (date: Date) => `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
export const serverDateTime = (date: Date) => `${serverDate(date)} ${two(date.getHours())}:${two(date.getMinutes())}`;

/** Formats a moment as it is on the clocks of `timeZone`: "2027-04-01 01:00:05". Throws for an unknown zone. */
export function timeIn(timeZone: string): (moment: Date) => string {
  const digits = '2-digit';
  const parts = { year: 'numeric', month: digits, day: digits, hour: digits, minute: digits, second: digits } as const;
  const zoned = new Intl.DateTimeFormat('en', { timeZone, hourCycle: 'h23', ...parts });
  return moment => {
    const part = Object.fromEntries(zoned.formatToParts(moment).map(({ type, value }) => [type, value]));
    return `${part.year}-${part.month}-${part.day} ${part.hour}:${part.minute}:${part.second}`;
  };
}

/** Parses a date of the server, for pickers. Undefined when the text is no date. */
export function localDate(text: Text): Date | undefined {
  const time = read(text);
  return time && new Date(time.year, time.month - 1, time.day, time.hour, time.minute);
}

/** The day that is `days` later, or earlier for a negative number. */
export const addDays = (day: string, days: number) =>
  new Date(Date.parse(day) + days * 86_400_000).toISOString().slice(0, 10);

/** How many days `later` is after `day`; negative if it is earlier. */
export const daysBetween = (day: string, later: string) => (Date.parse(later) - Date.parse(day)) / 86_400_000;

export type Period = { start_date: string; end_date: string };

/** From the first of the month to `today`. */
export const monthSoFar = (today: string): Period => ({ start_date: `${today.slice(0, 8)}01`, end_date: today });

/** The financial year that `today` lies in: 1 April to 31 March. */
export function financialYear(today: string): Period {
  const first = Number(today.slice(0, 4)) - (today.slice(5) < '04-01' ? 1 : 0);
  return { start_date: `${first}-04-01`, end_date: `${first + 1}-03-31` };
}

/** From that many days ago to `today`. */
export const lastDays = (days: number, today: string): Period => ({
  start_date: addDays(today, -days),
  end_date: today,
});
