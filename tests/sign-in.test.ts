import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { SOCIETY_LISTS_URL } from '../protocol/account/memberships.ts';
import { People } from '../server/core/society/records.ts';
import { countOf, fill, openJourney, recordBodies, sees, stored, tap } from './browser.ts';

const { phone, codeFor, settings, close, ...make } = await openJourney();
after(close);

/** Letter by letter: it passes through a word that counts as empty, and has what a form has to encode. */
const password = 'null&=+% wörd';
const typePassword = (page: Page) => page.getByRole('textbox', { name: 'Password' }).pressSequentially(password);

test('a new person registers, proves their number, logs out, and finds the home that the committee has entered', async () => {
  const page = await phone();
  await tap(page, 'REGISTER');
  await fill(page, 'First Name', 'Meera');
  await fill(page, 'Last Name', 'Iyer');
  await fill(page, 'Mobile Number', '9811111111');
  await typePassword(page);
  await tap(page, 'Register');

  // The phone may close the app while its owner looks for the code.
  await sees(page, 'OTP sent successfully');
  const verifications = recordBodies(page, '/otp/verify');
  await tap(page, 'Verify', 'OK');
  const [{ first_name, last_name, email, contact, device_type, ...others }] = verifications;
  assert.deepEqual([first_name, last_name, email, contact, device_type], ['Meera', 'Iyer', '', '9811111111', 'web']);
  assert.equal('password' in others, false);
  const code = codeFor('9811111111');
  await page.reload();
  await fill(page, 'OTP', code);
  await tap(page, 'Verify');
  await page.getByRole('heading', { name: 'Welcome to Orvella' }).waitFor();

  await tap(page, 'Menu', 'Logout');
  await page.getByRole('button', { name: 'Login' }).waitFor();
  await page.reload();
  const person = make.db.find(People, { contact: '9811111111' })!;
  make.member(make.society({ name: 'Palm Row Houses' }), 'user', { person });
  await fill(page, 'Email or Mobile Number', '9811111111');
  await fill(page, 'Password', password);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: /Palm Row Houses/ }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('where the server asks for a code, nothing is stored before it is right; a new one comes after a minute', async () => {
  settings.codeAtLogin = true;
  make.person({ contact: '9822222222', password });
  const page = await phone();
  await page.clock.install();
  const logins = recordBodies(page, '/user/login');
  // Another server may send the contact as a number.
  await page.route(
    '**/user/login',
    async route => {
      const { data } = await (await route.fetch()).json();
      await route.fulfill({ json: { data: { ...data, contact: 9822222222 } } });
    },
    { times: 1 },
  );
  await fill(page, 'Email or Mobile Number', '9822222222');
  await typePassword(page);
  await tap(page, 'Login');

  await fill(page, 'OTP', '1');
  await tap(page, 'Submit');
  await sees(page, 'This code is wrong');
  await tap(page, 'OK');
  assert.equal(await stored(page, 'primary_token'), null);
  assert.equal(await countOf(page.getByText('Resend OTP?')), 0);
  const [login, verification] = logins;
  assert.deepEqual(Object.keys(login), ['email', 'password', 'app_token', 'device_type', 'otp_screen', 'otp_send']);
  assert.deepEqual([verification.contact, verification.token], ['9822222222', null]);

  await page.clock.fastForward(61_000);
  await tap(page, 'Resend OTP?', 'OK');
  await sees(page, /Resend OTP enable after (60|5\d) sec/);
  await fill(page, 'OTP', codeFor('9822222222'));
  await tap(page, 'Submit');
  await page.getByRole('heading', { name: 'My Properties' }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('whoever has used up the hour’s codes reads that none was sent, and when to try again', async () => {
  settings.codeAtLogin = false;
  const person = make.person({ contact: '9833333333', is_verified: 0, password });
  for (let count = 0; count < 5; count++)
    await make.request('user', SOCIETY_LISTS_URL, {}, { token: make.signIn(person), address: '127.0.0.1' });
  const page = await phone();
  await fill(page, 'Email or Mobile Number', '9833333333');
  await typePassword(page);
  await tap(page, 'Login');
  await sees(page, /No OTP was sent\..* try again in an hour/);
});
