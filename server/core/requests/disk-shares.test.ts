import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PERSONAL_PROFILE_SAVE_URL } from '../../../protocol/account/profiles.ts';
import { GATE_NUMBER_DELETE_URL, GATE_NUMBER_SAVE_URL } from '../../../protocol/security/gates.ts';
import { attempt, testServer } from '../../testing.ts';
import { Files, MB } from '../documents/files.ts';

const photo = new Uint8Array(MB);
photo.set([0xff, 0xd8, 0xff]);
const image = new File([photo], 'gate.jpg');
const tooMuch = /as much as one person can in a day/;

test('nobody fills the disk: a person stores so much in a day, and what was deleted is free again', async () => {
  let today = '2027-03-31';
  const { db, society, admin, enter, request } = testServer({
    dailyShare: 3.5 * MB,
    clock: () => new Date(`${today}T12:00+05:30`),
  });
  const home = society();
  const [one, other] = [enter(admin(home)), enter(admin(home))];
  const add = async (token: string, fields: object) =>
    (
      await attempt(
        request('admin', GATE_NUMBER_SAVE_URL, { name: 'Gate', ...fields }, { token, key: `${Math.random()}` }),
      )
    ).message;

  for (let count = 0; count < 3; count++) assert.equal(await add(one, { image }), 'Gate added.');
  assert.match((await add(one, { image }))!, tooMuch);
  assert.equal(db.findAll(Files, {}).length, 3);
  assert.equal(await add(one, {}), 'Gate added.');
  assert.equal(await add(other, { image }), 'Gate added.');
  await request('admin', GATE_NUMBER_DELETE_URL, { id: db.value`select min(id) from gates` }, { token: one });
  assert.equal(await add(one, { image }), 'Gate added.');
  assert.match((await add(one, { image }))!, tooMuch);
  today = '2027-04-01';
  assert.equal(await add(one, { image }), 'Gate added.');
});

test('accounts that cost nothing share what is stored from their address', async () => {
  const { person, signIn, request } = testServer({ dailyShare: 2.5 * MB });
  const save = (address: string) => {
    const stranger = person({ is_verified: 0 });
    const token = signIn(stranger);
    return request('user', PERSONAL_PROFILE_SAVE_URL, { ...stranger, image }, { token, address });
  };
  await save('10.0.0.1');
  await save('10.0.0.1');
  await assert.rejects(save('10.0.0.1'), tooMuch);
  await save('10.0.0.2');
});
