import assert from 'node:assert/strict';
import { test } from 'node:test';
import { text } from './read.ts';

test('what is typed loses the characters that no document can show, and keeps all others', () => {
  assert.equal(text('City\vBank\u0001 \ud83d'), 'City Bank');
  assert.equal(text('धन्यवाद 🙏🏽\nAsha'), 'धन्यवाद 🙏🏽\nAsha');
});

test('a text must not contain HTML, but may name a unit or an address in angle brackets', () => {
  for (const given of ['3 < 5 > 2', '<ravi@example.com>', 'Flat <A 101> leak', '<A101>', '<Wing A>'])
    assert.equal(text(given), given);
  for (const given of ['<b>', '</script x>', '<br />', '<H1>', '<img src=x>', '<svg/onload=run()>'])
    assert.throws(() => text(given), /HTML/, given);
});
