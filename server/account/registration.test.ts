import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  REGISTER_OTP_RESEND_URL,
  REGISTER_OTP_VERIFY_URL,
  USER_REGISTER_URL,
  type Registration,
} from '../../protocol/account/login.ts';
import { SOCIETY_LISTS_URL } from '../../protocol/account/memberships.ts';
import { testServer } from '../testing.ts';

const form = { first_name: 'Meera', last_name: 'Iyer', email: '', country_code_1: '91', password: 'long enough' };

function setUp() {
  const server = testServer();
  const register = (fields: Partial<Registration>) => server.request('user', USER_REGISTER_URL, { ...form, ...fields });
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
  const { register, code, verify, resend, homes, member, society } = setUp();
  member(society(), 'user', { contact: '9811111111' });
  const stranger = (await register({ contact: '9811111111' })).data.token;
  const owner = (await register({ contact: '9822222222' })).data.token;
  assert.equal(await homes(owner), 'RegisterOTP');
  // The number was mistyped: it is corrected on the code screen.
  assert.match((await verify(owner, '9811111111', code('9822222222'))).message!, /no longer valid/);
  await resend(owner, '9811111111');
  assert.equal((await verify(owner, '9811111111', code('9811111111'))).error, undefined);
  assert.equal(await homes(owner), 1);

  assert.match((await verify(stranger, '9811111111', code('9811111111'))).message!, /wrong/);
  assert.match((await resend(stranger, '9811111111')).message!, /has an account already/);
  assert.equal(await homes(stranger), 'RegisterOTP');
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
  for (const [fields, message] of cases) assert.deepEqual(await register(fields), { error: true, message });
  assert.equal(db.value`select count(*) from people`, 1);
});
