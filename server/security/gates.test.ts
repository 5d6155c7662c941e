import assert from 'node:assert/strict';
import { test } from 'node:test';
import { GATE_NUMBER_DELETE_URL, GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../../protocol/security/gates.ts';
import { testServer } from '../testing.ts';

const picture = new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 1, 2, 3])], 'gate.exe');

function setUp() {
  const server = testServer();
  const token = server.enter(server.admin(server.society()));
  const list = async () => (await server.request('admin', GATE_NUMBER_LIST_URL, {}, { token })).data;
  return { ...server, token, list };
}

test('a gate is added with its picture, renamed without losing it, and deleted', async () => {
  const { request, token, list, fetch } = setUp();
  assert.deepEqual(await list(), []);

  await request('admin', GATE_NUMBER_SAVE_URL, { name: 'Main gate', image: picture }, { token });
  const [gate] = await list();
  assert.equal(gate.name, 'Main gate');
  assert.match(gate.image, /^[0-9a-f]{32}\.jpg$/);
  const shown = await fetch(new Request(`http://society.test/uploads/gate/${gate.image}`));
  assert.deepEqual([shown.status, shown.headers.get('content-type')], [200, 'image/jpeg']);

  await request('admin', GATE_NUMBER_SAVE_URL, { id: gate.id, name: 'North gate (cars < 2 m) <A 101>' }, { token });
  const [renamed] = await list();
  assert.deepEqual([renamed.name, renamed.image], ['North gate (cars < 2 m) <A 101>', gate.image]);

  await request('admin', GATE_NUMBER_DELETE_URL, { id: gate.id }, { token });
  assert.deepEqual(await list(), []);
  assert.equal((await fetch(new Request(`http://society.test/uploads/gate/${gate.image}`))).status, 404);
});

test('a gate that cannot be saved is refused and changes nothing', async () => {
  const { request, token, list, society, admin, enter } = setUp();
  await request('admin', GATE_NUMBER_SAVE_URL, { name: 'Main gate' }, { token });
  const [gate] = await list();
  const stranger = enter(admin(society()));
  const cases = [
    [GATE_NUMBER_SAVE_URL, { name: ' ' }, token, 'Gate Number is required.'],
    [GATE_NUMBER_SAVE_URL, { name: 'x'.repeat(61) }, token, /too long/],
    [GATE_NUMBER_SAVE_URL, { name: 'Side', image: new File(['<script>'], 'a.png') }, token, 'Please choose a picture.'],
    [GATE_NUMBER_SAVE_URL, { name: 'Side', image: new File([picture], '../../a.jpg') }, token, 'must not be a path'],
    [GATE_NUMBER_SAVE_URL, { name: 'Side <img src=x onerror=alert(1)>' }, token, 'must not contain HTML'],
    [GATE_NUMBER_SAVE_URL, { id: gate.id, name: 'Taken over' }, stranger, /no longer exists/],
    [GATE_NUMBER_DELETE_URL, { id: gate.id }, stranger, /no longer exists/],
    [GATE_NUMBER_DELETE_URL, { id: '1 or 1=1' }, token, /must be a number/],
  ] as const;
  for (const [endpoint, fields, as, message] of cases)
    await assert.rejects(
      request('admin', endpoint as typeof GATE_NUMBER_SAVE_URL, fields, { token: as }),
      new RegExp(message),
    );
  assert.deepEqual(await list(), [gate]);
});
