import assert from 'node:assert/strict';
import { after, mock, test } from 'node:test';
import { beginSave } from './unanswered.ts';

mock.timers.enable({ apis: ['Date'] });
after(() => mock.timers.reset());

let presses = 0;
const save = (by: object, entered: object, address = 'wallet/add', session = 'home') =>
  beginSave({ key: `${++presses}`, by, session, address, entered });

test('what is saved again after a lost response has the same key, and what is meant anew has another one', () => {
  const advance = { unit_id: 101, amount: 5000 };
  const afterwards = (address: string, unit_id?: number) => (
    save({}, { id: 7, unit_id }, address).end(),
    save({}, advance)
  );
  const cases: [next: string, isRepeated: boolean, next: (form: object) => ReturnType<typeof beginSave>][] = [
    ['the same form, corrected', true, form => save(form, { ...advance, amount: 500 })],
    ['the same, in another form', true, () => save({}, advance)],
    ["the same, after another unit's", true, () => (save({}, { ...advance, unit_id: 102 }).end(), save({}, advance))],
    ["the same, after another unit's was deleted", true, () => afterwards('wallet/delete', 102)],
    ['another amount, in another form', false, () => save({}, { ...advance, amount: 500 })],
    ['the same, six minutes later', false, () => (mock.timers.tick(360_000), save({}, advance))],
    ['the same, once it was found and deleted', false, () => afterwards('wallet/delete', 101)],
    ['the same, once it was found and cancelled', false, () => afterwards('booking/update/status')],
  ];
  for (const [what, isRepeated, next] of cases) {
    const form = {};
    const first = save(form, advance);
    first.lose();
    const second = next(form);
    assert.equal(second.key === first.key, isRepeated, what);
    second.end();
    assert.notEqual(save({}, advance).key, second.key, `${what}, and once more after its response`);
    save({}, {}, 'delete all').end();
  }
});

test('whoever does not wait for a response, and saves something else there or the same, is not told of an older state', () => {
  const settings = (closed: number) => save({}, { version: 'of these values', closed }, 'settings');
  const slow = settings(0);
  settings(1).end();
  assert.equal(slow.lose(), false);
  assert.notEqual(settings(0).key, slow.key);

  const closed = { closed: 1 };
  assert.notEqual(save({}, closed, 'settings', 'one home').key, save({}, closed, 'settings', 'the other').key);

  const advance = { unit_id: 101, amount: 70 };
  const impatient = save({}, advance);
  const again = save({}, advance);
  assert.equal(again.key, impatient.key);
  again.end();
  assert.equal(impatient.lose(), true);
});
