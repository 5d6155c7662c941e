import { timeIn } from '../../protocol/dates.ts';
import { SetupError } from './settings.ts';

/** The time zone of a server that is told none. */
export const defaultZone = 'Asia/Kolkata';

/** Returns a function that gives the time of `clock` as it is stored: "2027-04-01 01:00:05" in the time zone. */
export function zonedClock(clock: () => Date, timeZone = defaultZone): () => string {
  const format = formatIn(timeZone);
  return () => format(clock());
}

function formatIn(timeZone: string) {
  try {
    return timeIn(timeZone);
  } catch {
    throw new SetupError(`"${timeZone}" is no time zone. Please name one like Asia/Kolkata.`);
  }
}

/** The date of a stored time. */
export const dayOf = (time: string) => time.slice(0, 10);
