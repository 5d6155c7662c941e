import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { enterSociety, openJourney, sees, settle, tap } from './browser.ts';

const { phone, phoneOf, close, ...make } = await openJourney();
after(close);

test("a double tap presses nothing new, a form goes on after a file chooser whose end is not reported, and an iPhone's calendar empties its date", async () => {
  const society = make.society({ name: 'Lake View' });
  make.wing(society, { name: 'A', floors: 1, units: 1 });
  const page = await phoneOf(make.admin(society), { hasTouch: true });
  // An older browser.
  await page.addInitScript(() => Reflect.deleteProperty(Array, 'fromAsync'));
  await page.reload();
  await enterSociety(page, /^Lake View/);
  // The second half of a double tap is not meant for the entry that has appeared there, nor for what a list has covered.
  await page.clock.setFixedTime(Date.now());
  const { x, y } = (await page.getByRole('button', { name: 'Interaction' }).boundingBox())!;
  for (const _half of [1, 2]) await page.touchscreen.tap(x + 20, y + 20);
  await tap(page, 'Tasks');
  // "Back" twice goes back twice, also in the corner.
  for (const _time of [1, 2]) {
    await page.touchscreen.tap(12, 14);
    await settle(page);
  }
  await tap(page, 'Interaction', 'Tasks', 'Add', /^Category:/);
  await page.getByRole('radio', { name: 'Office' }).dblclick();
  for (const press of ['tap', 'click'] as const) {
    const chooser = page.waitForEvent('filechooser');
    await tap(page, 'Choose Image');
    await chooser;
    await page.getByRole('textbox', { name: 'Task Name' })[press]();
  }

  const day = page.getByLabel('End Date');
  await day.fill('2099-04-05');
  await sees(page, '2099-04-05');
  // Its "Reset" does what a form's does.
  await day.evaluate(input => {
    const form = document.body.appendChild(document.createElement('form'));
    form.id = 'calendar';
    input.setAttribute('form', form.id);
    form.reset();
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await page.getByText('2099-04-05').waitFor({ state: 'detached' });
  await tap(page, 'Save');
  await sees(page, 'Name is required.');
  assert.deepEqual(page.faults, []);
});

test("a screen that slides in keeps its foot in the window, and a Marathi keyboard's digits stay where they are typed", async () => {
  const page = await phone({}, { isMobile: true, hasTouch: true, reducedMotion: 'no-preference' });
  await tap(page, 'Register');
  assert.equal(await page.locator('#root').evaluate(root => root.clientHeight), 800);
  const number = page.getByRole('textbox', { name: 'Mobile Number', exact: true });
  await number.fill('9822054321');
  for (const key of ['ArrowLeft', 'ArrowLeft', 'Backspace', 'Backspace']) await page.keyboard.press(key);
  await page.keyboard.type('७८');
  assert.equal(await number.inputValue(), '9822057821');
});
