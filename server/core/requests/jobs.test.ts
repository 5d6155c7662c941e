import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { testServer } from '../../testing.ts';
import { dailyJob, runPatiently } from './jobs.ts';

test('the time is that of the server’s zone, not the machine’s', () => {
  const at = (time: string, timeZone?: string) => testServer({ clock: () => new Date(time), timeZone }).now();
  assert.equal(at('2027-03-31T19:30:05Z'), '2027-04-01 01:00:05');
  assert.equal(at('2027-03-31T18:30:00Z'), '2027-04-01 00:00:00');
  assert.equal(at('2027-03-31T19:30:05Z', 'America/New_York'), '2027-03-31 15:30:05');
  assert.throws(() => at('2027-03-31', 'India'), /"India" is no time zone/);
});

test('a daily job runs once a day, again after a failure, and catches up after a restart', async t => {
  t.mock.method(console, 'error', () => {});
  const folder = mkdtempSync(join(tmpdir(), 'orvella-'));
  t.after(() => rmSync(folder, { recursive: true }));
  let [time, fails] = ['', false];
  const runs: string[] = [];
  dailyJob('test', async ({ today, transaction }) => {
    await Promise.resolve();
    transaction(({ send }) => {
      send({ to: 'the treasurer', subject: '', text: today });
      if (fails) throw new Error('Not today.');
    });
    runs.push(today);
  });
  const start = () => testServer({ file: join(folder, 'society.db'), clock: () => new Date(`${time}+05:30`) });

  let server = start();
  const tick = (at: string) => ((time = at), Promise.all([server.runJobs(), server.runJobs()]));
  await tick('2027-03-31T09:00');
  await tick('2027-03-31T23:59');
  fails = true;
  await tick('2027-04-01T00:00');
  fails = false;
  await tick('2027-04-01T00:01');
  assert.equal(server.outbox.messages.length, 2);

  server.close();
  server = start();
  await tick('2027-04-01T08:00');
  await tick('2027-06-15T08:00');
  assert.deepEqual(runs, ['2027-03-31', '2027-04-01', '2027-06-15']);
});

test('after a month without the jobs the operator is warned, and has ten minutes to set the clock', async t => {
  const warn = t.mock.method(console, 'warn', () => {});
  let day = '2027-03-01';
  const server = testServer({ clock: () => new Date(`${day}T06:00:00Z`) });
  const tick = runPatiently(server);
  const lastRun = () => server.db.value`select max(day) from job_runs`;
  for (day of ['2027-03-01', '2027-03-15']) {
    await tick();
    assert.equal(lastRun(), day);
  }
  day = '2028-03-15';
  await tick();
  day = '2027-03-16';
  await tick();
  assert.deepEqual([lastRun(), warn.mock.callCount()], [day, 1]);

  day = '2027-05-01';
  for (let minute = 0; minute < 10; minute++) await tick();
  assert.deepEqual([lastRun(), warn.mock.callCount()], ['2027-03-16', 2]);
  await tick();
  assert.equal(lastRun(), day);
});
