import assert from 'node:assert/strict';
import { test } from 'node:test';
import { GATE_KEEPER_USER_LIST_URL, GATE_KEEPER_USER_SAVE_URL } from '../../../protocol/security/gatekeepers.ts';
import { attempt, testServer } from '../../testing.ts';

test('two people keep their changes to different fields; the same field is replaced only knowingly', async () => {
  const { request, enter, admin, society } = testServer();
  const token = enter(admin(society()));
  const save = (fields: object) => request('admin', GATE_KEEPER_USER_SAVE_URL, fields, { token });
  const guard = async () => (await request('admin', GATE_KEEPER_USER_LIST_URL, {}, { token })).data.users[0];
  const stored = async () => {
    const { last_name, notes } = await guard();
    return `${last_name}, ${notes}`;
  };
  await save({ first_name: 'Ganesh', last_name: 'Mor', contact: '9700000001', notes: 'Nights' });

  // Both have opened the form before either saves.
  const opened = await guard();
  await save({ ...opened, last_name: 'More' });
  await save({ ...opened, notes: 'Days' });
  assert.equal(await stored(), 'More, Days');

  const refused = await attempt(save({ ...opened, last_name: 'Mohr' }));
  assert.match(refused.message!, /^This has been changed since/);
  assert.equal(await stored(), 'More, Days');
  const { version } = refused as { version?: string };
  await save({ ...opened, last_name: 'Mohr', version });
  assert.equal(await stored(), 'Mohr, Days');

  // A server or an app that knows no versions goes on as before.
  await save({ ...opened, version: undefined });
  assert.equal(await stored(), 'Mor, Nights');
});
