import { addDays } from '../../../protocol/dates.ts';
import { dayOf } from '../clock.ts';
import type { Database, NotAwaited, ReadOnlyDatabase } from '../database/database.ts';
import { table, types } from '../database/schema.ts';
import type { Work } from './answer.ts';

/** The last day on which each job ran to its end. */
const JobRuns = table('job_runs', { name: types.key, day: types.text });

/**
 * Runs work in a transaction. Whoever reads or changes a society's records names it, so that its day has begun. The device
 * that asks for the work, if any, hears nothing of it by a push.
 */
export type Transact = <Result>(
  work: (work: Work) => Result & NotAwaited,
  society_id?: number | null,
  app_token?: string,
) => Result;

type Job = (job: { db: ReadOnlyDatabase; today: string; transaction: Transact }) => void | Promise<void>;
const jobs = new Map<string, Job>();

/**
 * Declares work that is done once a day, and at start if that day's is still open. After days without a server it runs
 * once, so it must do whatever is due up to `today`. It may await between its transactions. A job that fails or is cut
 * off runs again, so each transaction must record what it has done.
 */
export function dailyJob(name: string, job: Job) {
  if (jobs.has(name)) throw new Error(`The job "${name}" is declared twice.`);
  jobs.set(name, job);
}

type DayStart = (work: Pick<Work, 'db' | 'now' | 'today'>, society_id: number) => void;
const dayStarts: DayStart[] = [];

/** Declares what is brought up to date in a society before anything else is done there on a day. */
export const onNewDay = (start: DayStart) => void dayStarts.push(start);

/** Returns the function that does so once a day, and after a start: for each society by itself, so that none waits for all. */
export function openDayStarts(db: Database) {
  const days = new Map<number, string>();
  return (society_id: number, now: string) => {
    const today = dayOf(now);
    if (days.get(society_id) === today) return;
    days.set(society_id, today);
    try {
      db.transaction(() => dayStarts.forEach(start => start({ db, now, today }, society_id)));
    } catch (error) {
      // The society goes on with yesterday's figures.
      console.error('What begins a day has failed.', error);
    }
  };
}

/** Returns the function that runs the jobs which are due. Call it as often as you like. */
export function openJobs(db: Database, now: () => string, transaction: Transact) {
  const running = new Set<string>();

  async function runIfDue([name, job]: [string, Job]) {
    if (running.has(name)) return;
    running.add(name);
    try {
      const today = dayOf(now());
      if (db.find(JobRuns, { name, day: today })) return;
      await job({ db, today, transaction });
      db.run`insert or replace into job_runs (name, day) values (${name}, ${today})`;
    } catch (error) {
      console.error(`The daily job "${name}" failed and will be tried again.`, error);
    } finally {
      running.delete(name);
    }
  }
  return async () => void (await Promise.all([...jobs].map(runIfDue)));
}

type Parts = { db: ReadOnlyDatabase; now: () => string; runJobs: () => Promise<void> };

/**
 * Returns the function that a server calls every minute. After a month without the jobs the clock may be wrong, and they
 * would bill far ahead and end all sessions, so the operator has ten minutes to set it.
 */
export function runPatiently({ db, now, runJobs }: Parts) {
  let minutes = 0;
  return async () => {
    const last = db.value<string | null>`select max(day) from job_runs`;
    const isLate = !!last && addDays(last, 31) < dayOf(now());
    minutes = isLate ? minutes + 1 : 0;
    if (minutes === 1)
      console.warn(
        `The daily jobs last ran on ${last}, and the clock of this machine says ${now()}. If it is wrong, please set it now: in ten minutes they catch up, and the bills that are due by then go out.`,
      );
    if (!isLate || minutes > 10) await runJobs();
  };
}
