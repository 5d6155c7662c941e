import { SetupError } from './settings.ts';

/** Returns a function that gives the time of `clock` as it is stored: "2027-04-01 01:00:05" in the time zone. */
export function zonedClock(clock: () => Date, timeZone = 'Asia/Kolkata'): () => string {
  const format = formatIn(timeZone);
  return () => {
    const part = Object.fromEntries(format.formatToParts(clock()).map(({ type, value }) => [type, value]));
    return `${part.year}-${part.month}-${part.day} ${part.hour}:${part.minute}:${part.second}`;
  };
}

function formatIn(timeZone: string) {
  const two = '2-digit';
  const parts = { year: 'numeric', month: two, day: two, hour: two, minute: two, second: two } as const;
  try {
    return new Intl.DateTimeFormat('en', { timeZone, hourCycle: 'h23', ...parts });
  } catch {
    throw new SetupError(`"${timeZone}" is no time zone. Please name one like Asia/Kolkata.`);
  }
}

/** The date of a stored time. */
export const dayOf = (time: string) => time.slice(0, 10);
