import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { Memberships } from '../server/core/society/records.ts';
import { openJourney, sees, settle } from './browser.ts';

const { db, phone, close, ...make } = await openJourney();
after(close);

/** The name of what has the focus. It fails if that is hidden behind something else. */
async function focusOf(page: Page) {
  const { name, isOnTop } = await page.evaluate(() => {
    const focused = document.activeElement!;
    if (focused === document.body) return { name: '', isOnTop: true };
    const { x, y, width, height } = focused.getClientRects()[0];
    const onTop = document.elementFromPoint(x + width / 2, y + Math.min(height / 2, 8));
    return { name: focused.ariaLabel ?? focused.textContent, isOnTop: focused.contains(onTop) };
  });
  assert.ok(isOnTop, `"${name}" has the focus but can't be seen`);
  return name;
}

const focusIsOn = (page: Page, name: RegExp) =>
  page.waitForFunction(
    pattern =>
      document.activeElement !== document.body &&
      pattern.test(document.activeElement!.ariaLabel ?? document.activeElement!.textContent),
    name,
  );

async function press(page: Page, ...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key);
}

/** Tabs to a control, once it is there, and presses the keys on it. */
async function tabTo(page: Page, name: RegExp, ...keys: string[]) {
  await settle(page);
  await page.getByLabel(name).or(page.getByText(name)).filter({ visible: true }).first().waitFor();
  for (let stops = 0; !name.test(await focusOf(page)); stops++) {
    assert.ok(stops < 60, `Tab never reaches ${name}`);
    await press(page, 'Tab');
  }
  await press(page, ...keys);
}

test('by keyboard alone, a secretary signs in, adds a member from a pasted number, and moves them out', async () => {
  const society = make.society({ name: 'Green Meadows' });
  make.wing(society, { name: 'A', floors: 2, units: 3 });
  make.admin(society, { person: make.person({ contact: '9811111111', password: 'open sesame' }) });
  const page = await phone({}, { viewport: { width: 1280, height: 720 }, permissions: ['clipboard-write'] });
  const { keyboard } = page;
  const paste = async (text: string) => {
    await page.evaluate(copied => navigator.clipboard.writeText(copied), text);
    await press(page, 'ControlOrMeta+A', 'ControlOrMeta+V');
  };

  await tabTo(page, /^Email or Mobile/);
  await keyboard.type('9811111111\nopen sesame\n');
  await tabTo(page, /Green Meadows/, 'Enter');
  await focusIsOn(page, /my properties/);

  // The drawer keeps the focus while it is open, and gives it back.
  await tabTo(page, /^Menu$/, 'Enter');
  await focusIsOn(page, /My profile/);
  await press(page, 'Shift+Tab');
  await focusIsOn(page, /Privacy Policy/);
  await press(page, 'Escape');
  await focusIsOn(page, /^Menu$/);

  await tabTo(page, /Members/, 'Enter');
  await tabTo(page, /^Add$/, 'Enter');
  await focusIsOn(page, /^Add Member$/);
  await tabTo(page, /^201/, 'ArrowRight', 'ArrowDown', 'Space');
  await tabTo(page, /^First Name/);
  await keyboard.type('Nisha\nRao\n\n');
  await paste('98220 54321 9');
  await sees(page, 'Check this number');
  await paste('919822054321');
  await tabTo(page, /^Copy as Above/, 'Space');
  await tabTo(page, /^Work$/, 'Enter');
  await focusIsOn(page, /^OK$/);
  const { id, contact, billing_name } = db.find(Memberships, { first_name: 'Nisha' })!;
  assert.deepEqual([contact, billing_name], ['9822054321', 'Nisha Rao']);
  await press(page, 'Escape');

  // Escape and a hasty Enter both answer "NO".
  await tabTo(page, /Nisha.*A 102/, 'Enter');
  for (const key of ['Escape', 'Enter']) {
    await tabTo(page, /^Menu$/, 'Enter');
    await tabTo(page, /^Delete/, 'Space');
    await focusIsOn(page, /^NO$/);
    await press(page, key);
    await focusIsOn(page, /^Menu$/);
  }
  assert.ok(db.find(Memberships, { id }));

  // Whoever is refused goes on where they were.
  await press(page, 'Enter');
  await tabTo(page, /^Edit/, 'Enter');
  await tabTo(page, /^First Name$/, 'ControlOrMeta+A', 'Backspace');
  await tabTo(page, /^Work$/, 'Enter');
  await focusIsOn(page, /^OK$/);
  await press(page, 'Enter');
  await focusIsOn(page, /^Work$/);
  await tabTo(page, /^Back$/, 'Enter');
  await focusIsOn(page, /^Menu$/);

  await press(page, 'Enter');
  await tabTo(page, /^Member History/, 'Enter');
  await tabTo(page, /^Add$/, 'Enter');
  await tabTo(page, /^Type:/, 'Enter');
  await focusIsOn(page, /^Owner$/);
  await press(page, 'ArrowDown', 'Space');
  await focusIsOn(page, /^Type: Tenant/);
  await tabTo(page, /^From$/);
  await keyboard.type('04052021');
  await tabTo(page, /^Family Members Count/);
  await sees(page, '2021-04-05');
  // Its day and month alone make a date that nobody has meant.
  await page.getByRole('button', { name: /^Type: Tenant/ }).focus();
  await tabTo(page, /^From$/);
  await keyboard.type('06071800');
  await tabTo(page, /^Family Members Count/);
  await sees(page, '2021-04-05');
  await page.getByLabel(/^From$/).focus();
  await press(page, 'Backspace', 'ArrowRight', 'Backspace', 'ArrowRight', 'Backspace');
  await tabTo(page, /^Family Members Count/);
  assert.equal(await page.getByLabel(/^From$/).inputValue(), '');
  await page.getByLabel(/^From$/).focus();
  await keyboard.type('040522');
  await tabTo(page, /^Family Members Count/);
  await sees(page, '2022-04-05');
  await keyboard.type('1');
  // As after a look at another window.
  await page.evaluate(() => {
    for (const type of ['focusout', 'focusin'])
      document.activeElement!.dispatchEvent(new FocusEvent(type, { bubbles: true }));
  });
  await keyboard.type('2');
  assert.equal(await page.getByLabel(/^Family Members Count/).inputValue(), '12');
  // A slow computer has the first digits before it has drawn the field's focus.
  await press(page, 'Shift+Tab');
  await page.evaluate(() => {
    const waste = (end: number) => {
      while (performance.now() < end);
    };
    addEventListener('focusin', () => waste(performance.now() + 500), { once: true });
  });
  await Promise.all(['Tab', '3', '4'].map(key => keyboard.press(key)));
  await keyboard.type('5');
  assert.equal(await page.getByLabel(/^Family Members Count/).inputValue(), '345');

  await tabTo(page, /^Back$/, 'Enter');
  await focusIsOn(page, /^Add$/);
  await tabTo(page, /^Back$/, 'Enter');
  await focusIsOn(page, /^Menu$/);
  await press(page, 'Enter');
  await tabTo(page, /^Delete/, 'Enter');
  await tabTo(page, /^YES$/, 'Enter');
  await focusIsOn(page, /^OK$/);
  assert.equal(db.find(Memberships, { id }), undefined);
  assert.deepEqual(page.faults, []);
});

test('the wheel scrolls a form from the margin of a wide window, and the page keys from its header', async () => {
  const page = await phone({}, { viewport: { width: 1280, height: 300 } });
  await page.getByRole('link', { name: 'REGISTER' }).press('Enter');
  const field = await page.getByRole('textbox', { name: 'First Name' }).elementHandle();
  await page.mouse.move(40, 150);
  await page.mouse.wheel(0, 200);
  await page.waitForFunction(scrolled => scrolled!.getBoundingClientRect().top < 0, field);
  await page.getByRole('button', { name: 'Back' }).press('PageUp');
  await page.waitForFunction(scrolled => scrolled!.getBoundingClientRect().top > 0, field);
});
