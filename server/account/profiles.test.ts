import assert from 'node:assert/strict';
import { test } from 'node:test';
import { FEEDBACK_SAVE_URL } from '../../protocol/account/help.ts';
import { REGISTER_OTP_RESEND_URL, REGISTER_OTP_VERIFY_URL } from '../../protocol/account/login.ts';
import {
  PERSONAL_PROFILE_SAVE_URL,
  PERSONAL_PROFILE_URL,
  PROFILE_SAVE_URL,
  PROFILE_URL,
} from '../../protocol/account/profiles.ts';
import { Files } from '../core/documents/files.ts';
import { Memberships } from '../core/society/records.ts';
import { attempt, testServer } from '../testing.ts';
import { Feedback } from './help.ts';

const numbered = (contact: string) => ({ first_name: 'Asha', country_code_1: '91', contact });

test('a new number counts after its code: the memberships follow, and the old number is told', async () => {
  const { request, db, outbox, person, member, society, signIn } = testServer();
  const asha = person({ contact: '9811111111' });
  const billing_mobile = asha.contact;
  const homes = [
    member(society(), 'user', { person: asha, billing_mobile }),
    member(society(), 'user', { contact: '9822222222', billing_mobile: '9822222222' }),
  ];
  const neighbour = member(society(), 'user', { person: person() });
  const session = { token: signIn(asha) };
  const save = (contact: string) => request('user', PERSONAL_PROFILE_SAVE_URL, numbered(contact), session);
  const profile = async () => (await request('user', PERSONAL_PROFILE_URL, {}, session)).data;
  const verify = (code: string) =>
    request('user', REGISTER_OTP_VERIFY_URL, { ...numbered('9822222222'), code }, session);

  await assert.rejects(save(person().contact), /another account/);
  assert.equal((await save('9822222222')).otp_verify, 1);
  await assert.rejects(request('user', REGISTER_OTP_RESEND_URL, numbered('9833333333'), session), /go back/);
  await assert.rejects(verify('1'), /wrong/);
  assert.equal((await profile()).contact, '9811111111');
  assert.equal('password' in (await profile()), false);

  await verify(/\d{6}/.exec(outbox.latest('+919822222222')!.text)![0]);
  assert.equal((await profile()).contact, '9822222222');
  for (const { person_id, contact, billing_mobile } of homes.map(({ id }) => db.get(Memberships, id)))
    assert.deepEqual([person_id, contact, billing_mobile], [asha.id, '9822222222', '9822222222']);
  assert.deepEqual(db.get(Memberships, neighbour.id), neighbour);
  assert.match(outbox.latest('+919811111111')!.text, /ends in 2222/);
});

test('a member’s form changes only what it shows, and never the number', async () => {
  const { request, db, person, member, society, enter } = testServer();
  const image = new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], 'me.jpg');
  const posted = {
    first_name: 'Meera',
    work: 'Doctor',
    member_count: 4,
    permission_id: 9,
    blood_group: [7, 1, 7],
    image,
  };
  for (const [role, type, changes] of [
    ['user', 1, { work: 'Doctor', member_count: 4 }],
    ['user', 3, { work: 'Doctor' }],
    ['admin', 1, {}],
  ] as const) {
    const before = member(society({ type }), role, { person: person(), member_count: 2, address: 'Lake Road' });
    const session = { token: enter(before) };
    const save = (fields: object) => request(role, PROFILE_SAVE_URL, { ...posted, ...fields }, session);
    await assert.rejects(save({ contact: '9822222222' }), /number that you log in with/);
    await assert.rejects(save({ blood_group: [99] }), /Blood Group/);
    assert.deepEqual(db.get(Memberships, before.id), before);

    const first = await save({ contact: before.contact });
    const { image, data } = await save({});
    assert.deepEqual(
      { ...db.get(Memberships, before.id) },
      { ...before, first_name: 'Meera', image: data!.image, ...changes },
    );
    const isStored = (name?: string) => !!db.find(Files, { path: `/storage/user/${name}` });
    assert.deepEqual([isStored(first.image), isStored(image)], [false, true]);
    assert.deepEqual((await request(role, PROFILE_URL, {}, session)).data.blood_group, [7, 1]);
  }
});

test('feedback takes either token, and is stored and mailed', async () => {
  const { request, db, outbox, person, admin, society, enter, signIn } = testServer({
    supportEmail: 'maker@example.com',
  });
  const send = (token: string) => request('user', FEEDBACK_SAVE_URL, { name: 'Dark\nmode', desc: 'Please' }, { token });
  assert.equal((await attempt(send('unknown'))).token_not_found, 1);
  await send(signIn(person()));
  await send(enter(admin(society())));
  assert.equal(db.findAll(Feedback, { message: 'Please' }).length, 2);
  assert.deepEqual(
    outbox.messages.map(({ to, subject }) => `${to} ${subject}`),
    Array(2).fill('maker@example.com Feedback: Dark mode'),
  );
});
