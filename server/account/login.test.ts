import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import {
  LOGIN_URL,
  LOGOUT_URL,
  TOKEN_UPDATE_URL,
  type CodeSent,
  type Login,
  type SignedIn,
} from '../../protocol/account/login.ts';
import { SOCIETY_LISTS_URL, SOCIETY_MAKE_ACTIVE_URL } from '../../protocol/account/memberships.ts';
import { GATE_NUMBER_LIST_URL } from '../../protocol/security/gates.ts';
import { countAttempt } from '../core/requests/attempts.ts';
import { wrongLogins } from '../core/requests/passwords.ts';
import { Sessions } from '../core/requests/sessions.ts';
import { attempt, testServer } from '../testing.ts';

/** Asha's password is "p&ss wörd ". */
function setUp(codeAtLogin = false) {
  let time = Date.parse('2026-03-01T10:00:00+05:30');
  const server = testServer({ codeAtLogin, clock: () => new Date(time) });
  const wait = (minutes: number) => void (time += minutes * 60_000);
  const asha = server.person({ contact: '9800000001', email: 'asha@example.org', password: 'p&ss wörd ' });
  const post = (fields: Partial<Login>, as: 'form' | 'json', address = '10.0.0.1') =>
    server.request('admin', { ...LOGIN_URL, as }, fields, { address });
  /** As the login form does. */
  const login = (email: string, password = 'p&ss wörd ', address = '10.0.0.1') =>
    post({ email, password, app_token: 'phone', otp_screen: 'false', otp_send: 'true' }, 'form', address);
  /** As the code screen does. */
  const resend = (data: object) => post({ ...data, otp_screen: false, otp_send: true }, 'json');
  const verify = (data: object, code?: string) => post({ ...data, code, otp_screen: true, otp_send: false }, 'json');
  const code = () => /\d{6}/.exec(server.outbox.latest('+919800000001')!.text)![0];
  return { ...server, asha, wait, login, resend, verify, code };
}

test('only somebody’s own name and password open a session', async () => {
  const { login, person, asha, request } = setUp();
  person({ contact: '9800000002', email: 'asha@example.org', password: 'another of the family' });
  person({ contact: '9800000001', is_verified: 0, password: 'claims her number' });
  for (const name of ['9800000001', '+91 98000-00001', 'Asha@Example.org ']) {
    const { data } = await login(name);
    const { id, token, password, is_otp } = data as SignedIn & { password?: string };
    assert.deepEqual([id, is_otp, password], [asha.id, 0, undefined], name);
    await request('user', SOCIETY_LISTS_URL, {}, { token });
  }
  const wrong = 'The email, the mobile number or the password is wrong.';
  const cases = [
    ['9800000001', 'p&ss wörd', wrong],
    ['9800000001', '', wrong],
    ['9800000009', 'p&ss wörd ', wrong],
    ['nobody@example.org', 'p&ss wörd ', wrong],
    ['', '', 'Email or Mobile Number is required.'],
  ];
  for (const [name, password, message] of cases)
    assert.deepEqual(await attempt(login(name, password)), { error: true, message }, name);
});

test('a member abroad logs in with their number, with or without its country’s code', async () => {
  const { login, person } = setUp();
  for (const [country_code_1, contact] of [
    ['971', '501234567'],
    ['65', '81234567'],
    ['1', '2025550123'],
  ]) {
    const { id } = person({ country_code_1, contact, password: contact });
    for (const name of [contact, `+${country_code_1} ${contact}`])
      assert.equal(((await login(name, contact)).data as SignedIn).id, id, name);
  }
});

test('an address or a number that several accounts name opens each of them, as far as it can be theirs', async () => {
  const { login, person, asha } = setUp();
  const accounts = [
    { ...asha, opens: 'p&ss wörd ' },
    ...[2, 3, 4, 5].map(at => ({
      ...person({ contact: `980000000${at}`, email: asha.email, password: `family ${at}` }),
      opens: `family ${at}`,
    })),
  ];
  const opened = async (name: string, password: string) => ((await login(name, password)).data as SignedIn).id;
  for (const { id, opens } of accounts) assert.equal(await opened(asha.email, opens), id, opens);

  const claims = [1, 2, 3, 4].map(at => person({ contact: '9800000009', is_verified: 0, password: `claim ${at}` }));
  assert.equal(await opened('9800000009', 'claim 4'), claims[3].id);
  assert.match((await attempt(login('9800000009', 'claim 1'))).message!, /password is wrong/);
});

test('wrong passwords close the login tightly for their sender, and only loosely for the account or the address', async () => {
  const { login, request, wait, person, asha, db, now } = setUp();
  const isClosed = async (...tried: Parameters<typeof login>) =>
    /too many/.test((await attempt(login(...tried))).message ?? '');
  const fail = (account: number | string, address: string) =>
    countAttempt({ db, now: now(), address }, wrongLogins, account);
  const right = 'p&ss wörd ';

  // The address is her son's too, and each guess counts against both. One IPv6 line has many networks.
  person({ contact: '9800000002', email: 'asha@example.org' });
  for (let count = 0; count < 10; count++)
    assert.equal(await isClosed('asha@example.org', 'guess', `2001:db8::${count}`), false);
  assert.equal(await isClosed('9800000001', right, '2001:db8:0:ff:1:2:3:4'), true);
  assert.equal(await isClosed('9800000002', 'secret', '2001:db8::1'), true);
  await login('9800000001', right, '2001:db8:0:100::1');

  for (let count = 10; count < 100; count++) fail(asha.id, `10.0.1.${count}`);
  assert.equal(await isClosed('9800000001'), true);
  wait(16);
  assert.equal(await isClosed('9800000001'), false);

  for (let count = 1; count < 300; count++) fail(`neighbour ${count}`, '10.0.0.9');
  assert.equal(await isClosed('9800000002', 'guess', '10.0.0.9'), false);
  assert.equal(await isClosed('9800000002', 'secret', '10.0.0.9'), true);
  assert.equal(await isClosed('9800000002', 'secret'), false);

  const cases = [
    ['127.0.0.1', '10.0.0.9', true],
    ['127.0.0.1', '10.0.0.9, 10.0.0.1', false],
    ['10.0.0.9', '10.0.0.1', true],
  ] as const;
  for (const [address, forwarded, closed] of cases) {
    const response = await attempt(
      request('admin', LOGIN_URL, { email: '9800000002', password: 'secret' }, { address, forwarded }),
    );
    assert.equal(Boolean(response.error), closed, `${forwarded} through ${address}`);
  }
});

test('a closed login does not reveal whether its number is registered', async () => {
  const { login } = setUp();
  const isClosed = async (name: string) => /too many/.test((await attempt(login(name, 'guess'))).message!);
  for (const number of ['9800000001', '9800000009']) {
    for (let count = 0; count < 10; count++) await attempt(login(number, 'guess'));
    assert.deepEqual(
      await Promise.all(['91', '0', '+91 0', '44'].map(code => isClosed(code + number))),
      [true, true, true, false],
      number,
    );
  }
});

test('a flood of logins holds up nobody else, and gets no more guesses than one after the other', async () => {
  const { login, request, signIn, asha } = setUp();
  const token = signIn(asha);
  const answers: string[] = [];
  const flood = Array.from({ length: 30 }, async (_, at) =>
    answers.push((await attempt(login('nobody@example.org', 'guess', `2001:db8::${at}`))).message!),
  );
  await setImmediate();
  await request('user', SOCIETY_LISTS_URL, {}, { token });
  await login('9800000001');
  assert.ok(answers.length < 5, `${answers.length} of the flood came first`);
  await Promise.all(flood);
  assert.equal(answers.filter(message => /password is wrong/.test(message)).length, 10);
});

test('with codes at login a right password is answered with a code to the phone, which opens one session', async () => {
  const { login, verify, resend, code, wait, outbox, db } = setUp(true);
  const begin = async () => {
    const { data, message } = await login('9800000001');
    assert.deepEqual([data.is_otp, data.contact, message], [1, '******0001', 'OTP sent successfully!']);
    return data as CodeSent;
  };
  const data = await begin();
  assert.ok(!JSON.stringify(data).includes(code()));
  const wrong = code() === '123456' ? '654321' : '123456';
  const mistaken = 'This code is wrong. Please check it and try again.';
  const useless = 'This code is no longer valid. Please ask for a new one.';
  const over = 'This took too long. Please go back and log in again.';
  const refused = async (message: string, typed: string | undefined, as: object = data) =>
    assert.deepEqual(await attempt(verify(as, typed)), { error: true, message });

  await refused('Please enter the code that we have sent you.', undefined);
  await refused(over, code(), { ...data, otp_id: undefined });
  await refused(over, code(), { contact: '9800000001', otp_id: 'guessed' });
  for (let count = 0; count < 5; count++) await refused(mistaken, wrong);
  await refused(useless, code());

  const before = code();
  await resend(data);
  if (before !== code()) await refused(mistaken, before);
  wait(11);
  await refused(useless, code());
  await resend(data);
  const { token } = (await verify(data, code())).data as SignedIn;
  assert.ok(token);
  await refused(over, code());
  assert.equal(db.value`select count(*) from sessions`, 1);

  const late = await begin();
  await begin();
  await assert.rejects(resend(late), /several codes/);
  assert.equal(outbox.messages.length, 5);
  wait(61);
  await refused(over, code(), late);
});

test('logging out ends the session with what was entered from it, and no other', async () => {
  const { login, request, asha, admin, society } = setUp();
  const { id } = admin(society(), { person: asha });
  const phones = await Promise.all(
    [1, 2].map(async () => {
      const { token } = (await login('9800000001')).data as SignedIn;
      const entered = await request('user', SOCIETY_MAKE_ACTIVE_URL, { id }, { token });
      return { token, inside: entered.data.token };
    }),
  );
  const works = async ({ token, inside }: (typeof phones)[number]) => [
    !(await attempt(request('user', SOCIETY_LISTS_URL, {}, { token }))).error,
    !(await attempt(request('admin', GATE_NUMBER_LIST_URL, {}, { token: inside }))).error,
  ];
  for (const token of [phones[0].token, phones[0].token, undefined])
    await request('admin', LOGOUT_URL, { app_token: 'phone' }, { token });
  assert.deepEqual(await Promise.all(phones.map(works)), [
    [false, false],
    [true, true],
  ]);
});

test('a new push token replaces that of the caller’s session alone, and a phone stays with who signed in last', async () => {
  const { request, signIn, asha, person, admin, society, wait, db } = setUp();
  const ravi = person();
  const update = (token: string, app_token: string) => request('admin', TOKEN_UPDATE_URL, { app_token }, { token });
  const phonesOf = ({ id }: { id: number }) =>
    db.findAll(Sessions, { person_id: id }).map(({ app_token }) => app_token);

  const token = signIn(asha, 'old');
  await request('user', SOCIETY_MAKE_ACTIVE_URL, { id: admin(society(), { person: asha }).id }, { token });
  signIn(asha, 'tablet');
  wait(1);
  signIn(person(), 'of a neighbour');
  await update(token, 'new');
  assert.equal((await attempt(update(token, ''))).error, true);
  assert.deepEqual(phonesOf(asha), ['new', 'new', 'tablet']);

  // Ravi signs in on her phone before the push service has given it a token.
  wait(1);
  await update(signIn(ravi), 'new');
  await update(token, 'new');
  assert.deepEqual([phonesOf(asha), phonesOf(ravi)], [['', '', 'tablet'], ['new']]);
});

test('the first request of a day is answered also when the disk is full', async () => {
  const { db, request, asha, signIn, wait } = setUp();
  const token = signIn(asha);
  wait(24 * 60);
  db.run`create trigger disk_full before update on sessions begin select raise(rollback, 'disk is full'); end`;
  await request('user', SOCIETY_LISTS_URL, {}, { token });
});

test('a session expires after half a year without use, and work inside a membership counts as use', async () => {
  const { login, request, asha, admin, society, wait, runJobs } = setUp();
  const { token } = (await login('9800000001')).data as SignedIn;
  const { id } = admin(society(), { person: asha });
  const inside = (await request('user', SOCIETY_MAKE_ACTIVE_URL, { id }, { token })).data.token;
  const after = async (days: number, role: 'admin' | 'user') => {
    wait(days * 24 * 60);
    await runJobs();
    const { found, token_not_found }: { found?: string; token_not_found?: unknown } = await (role === 'admin'
      ? attempt(request(role, GATE_NUMBER_LIST_URL, {}, { token: inside }))
      : attempt(request(role, SOCIETY_LISTS_URL, {}, { token })));
    return found ?? token_not_found ?? 'lives';
  };
  assert.deepEqual(
    [await after(179, 'admin'), await after(179, 'user'), await after(2, 'admin'), await after(179, 'user')],
    ['lives', 'lives', 1, 'no'],
  );

  // A clock that was behind for a while ends no session of those who used the app then, nor one that was ahead of others'.
  const again = (await login('9800000001')).data as SignedIn;
  for (const days of [-200, 200]) {
    wait(days * 24 * 60);
    await request('user', SOCIETY_LISTS_URL, {}, { token: again.token });
  }
  wait(365 * 24 * 60);
  await request('user', SOCIETY_LISTS_URL, {}, { token: ((await login('9800000001')).data as SignedIn).token });
  wait(-365 * 24 * 60);
  await request('user', SOCIETY_LISTS_URL, {}, { token: again.token });
});
