import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inWords } from './in-words.ts';

test('amounts are spelt out in lakhs and crores', () => {
  for (const [paise, words] of [
    [5, 'Five Paise Only'],
    [20_00, 'Rupees Twenty Only'],
    [1412_63, 'Rupees One Thousand Four Hundred Twelve and Sixty Three Paise Only'],
    [1_00_019_00, 'Rupees One Lakh Nineteen Only'],
    [100_90_00_000_00, 'Rupees One Hundred Crore Ninety Lakh Only'],
  ] as const)
    assert.equal(inWords(paise), words);
});
