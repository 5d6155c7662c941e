import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openWorker } from './worker.ts';

const source = `
  import { parentPort, threadId } from 'node:worker_threads';
  parentPort.on('message', job => {
    if (job === 'crash') throw new Error('crashed');
    if (job === 'exit') process.exit();
    while (job === 'hang');
    parentPort.postMessage(job === 'fail' ? { error: new Error('failed') } : { result: threadId });
  });`;
const file = new URL(`data:text/javascript,${encodeURIComponent(source)}`);

test('a job that fails, crashes or hangs does not harm the jobs behind it', async () => {
  const run = openWorker<unknown, number>(file, { timeout: 3000 });
  for (const job of ['fail', 'crash', 'exit', 'hang', () => "can't be posted"]) {
    const [bad, next] = await Promise.allSettled([run(job), run('work')]);
    assert.deepEqual([bad.status, next.status], ['rejected', 'fulfilled'], String(job));
  }
  // As after a handler that is rolled back: nobody awaits the failure.
  void run('fail');
  assert.equal(await run('work'), await run('work'));
});

test('a full queue refuses jobs until there is room again', async () => {
  const run = openWorker<string, number>(file, { maxJobs: 2 });
  const queued = [run('work'), run('work')];
  assert.throws(() => run('work'), /busy/);
  await Promise.all(queued);
  await run('work');
});
