import assert from 'node:assert/strict';
import { randomBytes } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { test } from 'node:test';
import type { Context } from 'hono';
import { testServer } from '../../testing.ts';
import { Files, MB } from '../documents/files.ts';
import { openSender } from './send.ts';

test('an upload arrives whole, and one that is deleted meanwhile does not pass as whole', async () => {
  const { db, fetch } = testServer();
  const content = randomBytes(MB + 1);
  db.insert(Files, { path: '/uploads/gate/a.jpg', type: 'image/jpeg', content });
  const get = () => fetch(new Request('http://society.test/uploads/gate/thumbnail/a.jpg'));
  const response = await get();
  assert.equal(response.headers.get('content-length'), String(MB + 1));
  assert.ok(content.equals(await response.bytes()));
  const late = await get();
  db.run`delete from files`;
  await assert.rejects(late.bytes(), /was deleted/);
});

test('when too much waits unread, the largest response of the greediest sender goes', () => {
  const send = openSender();
  function request(remoteAddress: string, megabytes: number) {
    const outgoing = Object.assign(new EventEmitter(), { socket: {}, destroyed: false, destroy });
    function destroy() {
      outgoing.destroyed = true;
      outgoing.emit('close');
    }
    const env = { incoming: { socket: { remoteAddress }, headers: {} }, outgoing };
    send.whole({ env, body: () => {} } as unknown as Context, new Uint8Array(megabytes * MB), {});
    return outgoing;
  }
  const treasurer = request('10.0.0.1', 90);
  request('10.0.0.2', 200).emit('close');
  const greedy = [40, 60, 50].map(megabytes => request('10.0.0.3', megabytes));
  assert.deepEqual(greedy.filter(({ destroyed }) => destroyed).length, 0);
  request('10.0.0.4', 20);
  assert.deepEqual(
    [treasurer, ...greedy].map(({ destroyed }) => destroyed),
    [false, false, true, false],
  );
});
