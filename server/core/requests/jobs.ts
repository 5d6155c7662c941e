import type { Work } from './answer.ts';
import { dayOf } from '../clock.ts';
import type { Database, NotAwaited, ReadOnlyDatabase } from '../database/database.ts';
import { table, types } from '../database/schema.ts';

/** The last day on which each job ran to its end. */
const JobRuns = table('job_runs', { name: types.key, day: types.text });

export type Transact = <Result>(work: (work: Work) => Result & NotAwaited) => Result;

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
