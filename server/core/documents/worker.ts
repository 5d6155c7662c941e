import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { Refusal } from '../refusal.ts';

/** What a worker posts back for each job. */
export type Outcome<Result> = { result: Result } | { error: unknown };

const ignore = () => {};

/**
 * Returns a function that runs jobs on another thread, one at a time. The thread starts with the first job and does not
 * keep the process alive. A job that crashes it or takes too long fails alone: the next one gets a new thread.
 */
export function openWorker<Job, Result>(file: URL, { maxJobs = 20, timeout = 120_000, maxMegabytes = 1024 } = {}) {
  let current: Worker | undefined;
  let last: Promise<unknown> = Promise.resolve();
  let jobs = 0;

  function start() {
    // Without the second limit each thread takes 130 MB more, and without the third it reserves half a gigabyte for its code.
    const resourceLimits = { maxOldGenerationSizeMb: maxMegabytes, maxYoungGenerationSizeMb: 16, codeRangeSizeMb: 32 };
    const worker = new Worker(file, { resourceLimits });
    const forget = () => {
      if (current === worker) current = undefined;
    };
    return worker.on('error', forget).on('exit', forget);
  }

  async function run(job: Job): Promise<Result> {
    const worker = (current ??= start());
    const exited = new AbortController();
    const abort = () => exited.abort('The worker has exited.');
    const timer = setTimeout(() => {
      current = undefined;
      exited.abort('The job took too long.');
      void worker.terminate();
    }, timeout);
    worker.once('exit', abort);
    try {
      worker.postMessage(job);
      const [outcome] = (await once(worker, 'message', { signal: exited.signal })) as [Outcome<Result>];
      if ('error' in outcome) throw outcome.error;
      return outcome.result;
    } finally {
      clearTimeout(timer);
      worker.off('exit', abort).unref();
    }
  }

  return (job: Job): Promise<Result> => {
    if (jobs >= maxJobs) throw new Refusal('The server is busy. Please try again in a moment.');
    jobs++;
    const result = last.then(() => run(job)).finally(() => jobs--);
    // This also handles the failure of a job that nobody awaits any more, which would end the process.
    last = result.then(ignore, ignore);
    return result;
  };
}
