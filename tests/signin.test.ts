import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { openJourney, tap } from './browser.ts';

const journey = await openJourney();
after(journey.close);

test('a new person registers, proves their number, finds their home there, and logs out', async () => {
  const { phone, outbox, society, member } = journey;
  member(society({ name: 'Palm Row Houses' }), 'user', { contact: '9811111111' });
  const page = await phone();
  const fill = (label: string, text: string) => page.getByRole('textbox', { name: label, exact: true }).fill(text);

  await tap(page, 'REGISTER');
  await fill('First Name', 'Meera');
  await fill('Last Name', 'Iyer');
  await fill('Mobile Number', '9811111111');
  await fill('Password', 'p&ss wörd');
  await tap(page, 'Register');

  await page.getByText('OTP sent successfully').waitFor();
  await fill('OTP', /\d{6}/.exec(outbox.latest('+919811111111')!.text)![0]);
  await tap(page, 'Verify');
  await page.getByRole('button', { name: /Palm Row Houses/ }).waitFor();

  await tap(page, 'Menu');
  await tap(page, 'Logout');
  await page.getByRole('button', { name: 'Login' }).waitFor();
  await page.reload();
  await fill('Email or Mobile Number', '9811111111');
  await fill('Password', 'p&ss wörd');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: /Palm Row Houses/ }).waitFor();
  assert.deepEqual(page.faults, []);
});
