import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CHANGE_PASSWORD_URL, FORGET_PASSWORD_URL, LOGIN_URL } from '../../protocol/account/login.ts';
import { enterMembership, findMember, findPerson } from '../core/requests/sessions.ts';
import { attempt, testServer } from '../testing.ts';

const contact = '9811111111';
const chosen = { new_password: 'new &=+% word', confirm_password: 'new &=+% word' };

function setUp() {
  let time = Date.now();
  const server = testServer({ clock: () => new Date(time) });
  const { request, outbox, db, now } = server;
  const asha = server.person({ contact });
  const seat = server.admin(server.society(), { person: asha });
  const ask = (step: string, fields = {}) => {
    const code = /\d{6}/.exec(outbox.latest(`+91${contact}`)?.text ?? '000000')![0];
    return attempt(
      request('admin', FORGET_PASSWORD_URL, { contact, code, ...chosen, [`${step}_screen`]: true, ...fields }),
    );
  };
  const steps = {
    number: () => ask('email'),
    'number with +91': () => ask('email', { contact: `+91 ${contact}` }),
    code: () => ask('code'),
    password: () => ask('password'),
    'wrong code': () => ask('code', { code: '1' }),
    'password with a wrong code': () => ask('password', { code: '1' }),
    'password for another number': () => ask('password', { contact: server.person().contact }),
    'short password': () => ask('password', { new_password: 'short', confirm_password: 'short' }),
    'unconfirmed password': () => ask('password', { confirm_password: 'another word' }),
    'ten minutes': async () => void (time += 600_000),
    'two hours': async () => void (time += 7_200_000),
    'five guesses': async () => {
      await ask('email');
      for (let count = 0; count < 5; count++) await ask('code', { code: '1' });
    },
  };
  const logsIn = async (password: string) =>
    !(await attempt(request('admin', LOGIN_URL, { email: contact, password }))).error;
  /** Signs in on a phone and enters the membership. `alive` counts which of the two sessions still work. */
  const phone = () => {
    const token = server.signIn(asha);
    const inside = enterMembership(db, token, seat.id, now());
    const at = () => ({ db, now: now() });
    return { token, alive: () => [findPerson(at(), token), findMember(at(), inside)].filter(Boolean).length };
  };
  return { ...server, ask, steps, logsIn, phone };
}

type Step = keyof ReturnType<typeof setUp>['steps'];
/** The steps, the last one's message, and whether the password has changed by then. */
const cases: [Step[], RegExp, boolean][] = [
  [['number', 'code', 'password'], /has been changed/, true],
  [['number with +91', 'wrong code', 'short password', 'password'], /has been changed/, true],
  [['code'], /no longer valid/, false],
  [['password'], /no longer valid/, false],
  [['number', 'code', 'password with a wrong code'], /code is wrong/, false],
  [['number', 'code', 'password for another number'], /no longer valid/, false],
  [['number', 'code', 'ten minutes', 'password'], /no longer valid/, false],
  [['five guesses', 'password'], /no longer valid/, false],
  [['five guesses', 'five guesses', 'two hours', 'number', 'password'], /too many wrong codes/, false],
  [['number', 'password', 'password'], /no longer valid/, true],
  [['number', 'code', 'short password'], /at least 8/, false],
  [['number', 'code', 'unconfirmed password'], /differ/, false],
];
for (const [order, message, isChanged] of cases)
  test(`reset: ${order.join(', ')}`, async () => {
    const { steps, logsIn, phone } = setUp();
    const { alive } = phone();
    let last;
    for (const step of order) last = await steps[step]();
    assert.match(last!.message!, message);
    assert.deepEqual([await logsIn(chosen.new_password), alive()], [isChanged, isChanged ? 0 : 2]);
  });

test('a reset does not tell whether a number has an account', async () => {
  const { ask, outbox } = setUp();
  for (const step of ['code', 'email', 'code', 'password', ...Array(5).fill('email')])
    assert.deepEqual(await ask(step, { code: '1', contact: '9822222222' }), await ask(step, { code: '1' }));
  assert.equal(outbox.latest('+919822222222'), undefined);
});

test('a number is sent only so many codes, however it is typed', async () => {
  const { ask, person, outbox } = setUp();
  person({ country_code_1: '971', contact: '501234567' });
  for (let zeros = 0; zeros < 8; zeros++) await ask('email', { contact: `971${'0'.repeat(zeros)}501234567` });
  assert.equal(outbox.messages.length, 5);
});

test('a reset lets in somebody who has used up their tries', async () => {
  const { steps, logsIn } = setUp();
  for (let count = 0; count < 10; count++) await logsIn('forgotten');
  await steps.number();
  await steps.password();
  assert.ok(await logsIn(chosen.new_password));
});

test('a change needs the old password, and ends the sessions of all other phones', async () => {
  const { request, phone, logsIn } = setUp();
  const [own, other] = [phone(), phone()];
  const change = (old_password: string) => request('admin', CHANGE_PASSWORD_URL, { old_password, ...chosen }, own);
  await assert.rejects(change('guessed'), /not right/);
  assert.equal(other.alive(), 2);
  await change('secret');
  assert.deepEqual([own.alive(), other.alive(), await logsIn(chosen.new_password)], [2, 0, true]);
});
