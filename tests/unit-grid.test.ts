import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { fill, openJourney, sees, tap, tapOn } from './browser.ts';

const { phoneOf, close, ...make } = await openJourney();
after(close);

test('the farthest unit of a large wing is reached, in a building and in a row of houses', async () => {
  const cases = [
    { type: 1, code: '111111', floors: 50, units: 20, first: '5001', last: '120' },
    { type: 2, code: '222222', floors: 1, units: 99, first: '101', last: '199' },
  ];
  for (const { type, code, floors, units, first, last } of cases) {
    make.wing(make.society({ type, code }), { name: 'A', floors, units });
    const page = await phoneOf(make.person());
    await tap(page, 'Connect', 'Join your Building');
    await fill(page, 'Enter Code', code);
    await tap(page, 'Submit');
    await page.getByRole('button', { name: `${first} Owner` }).hover();
    await page.mouse.wheel(0, 10_000);
    await tapOn(page.getByRole('button', { name: `${last} Owner`, exact: true }));
    await sees(page, `Is A ${last} your house?`);
    assert.deepEqual(page.faults, []);
  }
});
