import assert from 'node:assert/strict';
import { test } from 'node:test';
import { LOGIN_URL } from '../../../protocol/account/login.ts';
import { GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../../../protocol/security/gates.ts';
import { attempt, testServer } from '../../testing.ts';

const key = 'one press';
const picture = (lastByte: number) => new File([new Uint8Array([0xff, 0xd8, 0xff, lastByte])], 'gate.jpg');

test('a key gets its first response again for the same fields, and a refusal for others', async () => {
  const { request, society, admin, enter } = testServer();
  const [token, other] = [enter(admin(society())), enter(admin(society()))];
  const save = async (fields: object, as = token) =>
    (await attempt(request('admin', GATE_NUMBER_SAVE_URL, fields, { token: as, key }))).message!;

  assert.equal(await save({ name: 'Main gate', image: picture(1) }), 'Gate added.');
  assert.match(await save({ name: 'Back gate', image: picture(1) }), /other values/);
  assert.match(await save({ name: 'Main gate', image: picture(2) }), /other values/);
  assert.equal(await save({ image: picture(1), name: 'Main gate' }), 'Gate added.');
  assert.equal(await save({ name: 'Back gate' }, other), 'Gate added.');
  for (const as of [token, other])
    assert.equal((await request('admin', GATE_NUMBER_LIST_URL, {}, { token: as })).total, 1);
});

test("a login's key neither gives its token away nor lets passwords be tried", async () => {
  const { request, person } = testServer();
  const email = person({ password: 'right' }).contact;
  const logIn = (password?: string) => request('admin', LOGIN_URL, { email, password }, { key });

  const first = await logIn('right');
  assert.ok(first.data);
  assert.deepEqual(await logIn('right'), first);
  for (const password of [undefined, 'a', 'b', 'c', 'd', 'right'])
    await assert.rejects(logIn(password), /other values/);
});
