import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  FORGET_PASSWORD_URL,
  LOGIN_URL,
  REGISTER_OTP_RESEND_URL,
  REGISTER_OTP_VERIFY_URL,
  USER_REGISTER_URL,
  type Registration,
} from '../../protocol/account/login.ts';
import { SOCIETY_LISTS_URL } from '../../protocol/account/memberships.ts';
import { MEMBER_SAVE_URL } from '../../protocol/society/members.ts';
import { schema } from '../core/database/schema.ts';
import { Memberships, People } from '../core/society/records.ts';
import { attempt, testServer } from '../testing.ts';

const form = { first_name: 'Meera', last_name: 'Iyer', email: '', country_code_1: '91', password: 'long enough' };

function setUp() {
  const server = testServer();
  const register = (fields: Partial<Registration>, address?: string) =>
    server.request('user', USER_REGISTER_URL, { ...form, ...fields }, { address });
  const code = (contact: string) => /\d{6}/.exec(server.outbox.latest(`+91${contact}`)!.text)![0];
  const numberRequest =
    (endpoint: typeof REGISTER_OTP_VERIFY_URL) =>
    (token: string, contact: string, typed = '') =>
      server.request('user', endpoint, { country_code_1: '91', contact, code: typed }, { token });
  const verify = numberRequest(REGISTER_OTP_VERIFY_URL);
  const resend = numberRequest(REGISTER_OTP_RESEND_URL);
  const homes = async (token: string) => {
    const { route, data } = await server.request('user', SOCIETY_LISTS_URL, {}, { token });
    return route ?? (data as object[]).length;
  };
  return { ...server, register, code, verify, resend, homes };
}

test('a number’s memberships go to whoever proves the number, not to whoever registers it', async () => {
  const { register, code, verify, resend, homes, member, society, db } = setUp();
  member(society(), 'user', { contact: '9811111111' });
  // Another number, and the same one in another country.
  member(society(), 'user', { contact: '9822222222' });
  member(society(), 'user', { country_code_1: '971', contact: '9811111111' });
  const stranger = (await register({ contact: '9811111111' })).data.token;
  const strangersCode = code('9811111111');
  const owner = (await register({ contact: '9811111111' })).data.token;
  assert.equal(await homes(owner), 'RegisterOTP');
  if (strangersCode !== code('9811111111'))
    await assert.rejects(verify(stranger, '9811111111', code('9811111111')), /wrong/);
  await verify(owner, '9811111111', code('9811111111'));
  assert.equal(await homes(owner), 1);

  await assert.rejects(verify(stranger, '9811111111', strangersCode), /has an account already/);
  await assert.rejects(resend(stranger, '9811111111'), /has an account already/);
  assert.equal(await homes(stranger), 'RegisterOTP');

  // Committees type it for "not known".
  const unknown = member(society(), 'user', { contact: '9999999999' });
  const { token } = (await register({ contact: '9999999999' })).data;
  await verify(token, '9999999999', code('9999999999'));
  assert.equal(db.get(Memberships, unknown.id).person_id, null);
});

test('people of three countries are entered, register, log in and reset with their number as each writes it', async () => {
  const { request, db, register, homes, admin, enter, society, wing, unitsOf, outbox } = setUp();
  const home = society();
  const units = unitsOf(wing(home, { name: 'A', floors: 1, units: 3 }));
  const committee = { token: enter(admin(home)) };
  const cases = [
    ['91', '9811111111', '+91 98111 11111', '098111 11111'],
    ['971', '501234567', '0501234567', '+971 50 123 4567'],
    ['229', '0197123456', '01 97 12 34 56', '00229 01 97 12 34 56'],
  ];
  for (const [at, [country_code_1, dialled, ...writings]] of cases.entries()) {
    const member = { first_name: 'Meera', country_code_1, unit_id: units[at].id, unit_status_id: 1 };
    const [first, second] = at % 2 ? writings : writings.toReversed();
    await request('admin', MEMBER_SAVE_URL, { ...member, contact: first }, committee);
    const { token } = (await register({ country_code_1, contact: second })).data;
    const newCode = () => /\d{6}/.exec(outbox.latest(`+${country_code_1}${dialled}`)!.text)![0];
    await request('user', REGISTER_OTP_VERIFY_URL, { country_code_1, contact: first, code: newCode() }, { token });
    assert.equal(await homes(token), 1, dialled);
    for (const email of [dialled, country_code_1 + dialled, ...writings]) {
      await request('admin', LOGIN_URL, { email, password: form.password });
      await request('admin', FORGET_PASSWORD_URL, { contact: email, email_screen: true });
      await request('admin', FORGET_PASSWORD_URL, { contact: email, code: newCode(), code_screen: true });
    }
  }
  // What no handler may store.
  assert.throws(() => db.insert(People, { contact: '09811111111' }), /CHECK/);
});

test('an upgrade brings old numbers into their form, and gives people the homes that they had missed', () => {
  const { db, member, person, society } = setUp();
  const omar = person({ country_code_1: '971', contact: '501234567' });
  db.run`pragma ignore_check_constraints = on`;
  const cases = [
    ['971', '0501234567', '501234567', omar.id],
    ['91', '0501234567', '501234567', null],
    ['91', '0000000000', '0000000000', null],
  ] as const;
  const homes = cases.map(([country_code_1, contact]) => member(society(), 'user', { country_code_1, contact }).id);
  schema.migrations.get('2026-12-27 numbers as they are dialled')!.run!(db);
  assert.deepEqual(
    homes.map(id => db.get(Memberships, id)).map(({ contact, person_id }) => [contact, person_id]),
    cases.map(([, , contact, person_id]) => [contact, person_id]),
  );
});

test('whoever mistyped their number corrects it on the code screen, and finds it there when the app opens again', async () => {
  const { register, code, verify, resend, homes, member, society, outbox, request } = setUp();
  member(society(), 'user', { contact: '9811111111' });
  const { token } = (await register({ contact: '9822222222' })).data;
  await assert.rejects(verify(token, '9811111111', code('9822222222')), /no longer valid/);
  await resend(token, '9811111111');
  const sent = outbox.latest('+919822222222');
  const { route, data } = await request('user', SOCIETY_LISTS_URL, {}, { token });
  assert.deepEqual([route, data], ['RegisterOTP', { country_code_1: '91', contact: '9811111111' }]);
  assert.equal(outbox.latest('+919822222222'), sent);
  await verify(token, '9811111111', code('9811111111'));
  assert.equal(await homes(token), 1);
  await assert.rejects(resend(token, '9844444444'), /verified already/);
  await assert.rejects(verify(token, '9844444444', code('9811111111')), /verified already/);
});

test('a number with an account that is tried on the code screen counts as a try', async () => {
  const { register, resend, verify, person, outbox } = setUp();
  person({ contact: '9833333333' });
  const { token } = (await register({ contact: '9822222222' })).data;
  await assert.rejects(resend(token, '98444'), /must have 10 digits/);
  for (let count = 0; count < 10; count++)
    await assert.rejects((count % 2 ? resend : verify)(token, '9833333333'), /has an account already/);
  await assert.rejects(resend(token, '9833333333'), /too many tries/);
  assert.equal(outbox.latest('+919833333333'), undefined);
});

test('strangers who register a number don’t block it for its owner', async () => {
  const { register, code, verify } = setUp();
  for (let count = 0; count < 5; count++) await register({ contact: '9811111111' }, '10.0.0.9');
  await assert.rejects(register({ contact: '9811111111' }, '10.0.0.9'), /several codes/);
  const { token } = (await register({ contact: '9811111111' }, '10.0.0.1')).data;
  const stranger = (await register({ contact: '9822222222' }, '10.0.0.9')).data.token;
  for (let count = 0; count < 5; count++) await assert.rejects(verify(stranger, '9822222222', '1'), /wrong/);
  await verify(token, '9811111111', code('9811111111'));
});

test('one address gets only so many codes and guesses, however many accounts it has', async () => {
  const { verify, homes, signIn, db, outbox } = setUp();
  let [sent, guesses] = [0, 0];
  for (let count = 0; count < 610; count++) {
    const contact = String(9_700_000_000 + count);
    const token = signIn(db.get(People, db.insert(People, { contact })));
    await homes(token);
    if (outbox.latest(`+91${contact}`)) sent++;
    if (/code is wrong/.test((await attempt(verify(token, contact, '1'))).message!)) guesses++;
  }
  assert.deepEqual({ sent, guesses }, { sent: 600, guesses: 100 });
});

test('what cannot be registered is refused and stores nobody', async () => {
  const { register, person, db } = setUp();
  person({ contact: '9833333333' });
  const cases: [Partial<Registration>, string][] = [
    [{ contact: '9833333333' }, 'This mobile number has an account already. Please log in with it.'],
    [{ contact: '' }, 'Mobile Number is required.'],
    [{ contact: '98444' }, 'Mobile Number must have 10 digits.'],
    [{ contact: '9844444444', first_name: ' ' }, 'First Name is required.'],
    [{ contact: '9844444444', password: 'short' }, 'Password must have at least 8 characters.'],
  ];
  for (const [fields, message] of cases) assert.deepEqual(await attempt(register(fields)), { error: true, message });
  assert.equal(db.value`select count(*) from people`, 1);
});
