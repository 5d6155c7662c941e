import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  editAmount,
  editDigits,
  editMobile,
  editPhone,
  fitsMobile,
  plainDigits,
  type MobileRules,
} from './number-entry.ts';

type Case = [entered: string, held: string, fits: boolean, rules?: MobileRules];

const pasted: Case[] = [
  ['919822054321', '9822054321', true],
  ['+91 98220-54321', '9822054321', true],
  ['0091 (98220) 54321', '9822054321', true],
  ['098220 54321', '9822054321', true],
  ['+91 (0) 98220 54321', '9822054321', true],
  ['Mob: \u202a+91\u00a098220\u00a054321\u202c\n', '9822054321', true],
  ['91982 20543', '9198220543', true],
  ['+91 91982 20543', '9198220543', true],
  ['919198220543', '9198220543', true],
  // A digit is missing: the country code must not make up for it.
  ['+91 9822 0543', '98220543', true],
  ['91982205432', '91982205432', false],
  ['98220543219', '98220543219', false],
  ['9822054321, 9822054322', '98220543219822054322', false],
  // Without its "+" this would pass for an Indian number.
  ['+65 9123 4567', '+6591234567', false],
  ['0065 9123 4567', '006591234567', false],
  ['+65 9123 4567', '91234567', true, { countryCode: '65' }],
  ['447911123456', '7911123456', true, { countryCode: '44' }],
  ['+91 98220 54321', '+919822054321', false, { countryCode: '44' }],
  ['919822054321', '9822054321', true, { max: 15 }],
  ['44 7911 123456', '447911123456', true, { max: 15 }],
];

const typed: Case[] = [
  ['98220543219', '9822054321', true],
  ['919822054321', '9822054321', true],
  ['+91 91982 20543', '9198220543', true],
  ['09822054321', '9822054321', true],
  ['91982205432', '91982205432', false],
  // German numbers may have a digit more.
  ['15112345678', '15112345678', false, { countryCode: '49' }],
];

const outcome = (held: string, rules?: MobileRules) => [held, fitsMobile(held, rules?.max)];

test('a pasted number loses its marks and its prefix, and never a digit of its own', () => {
  for (const [text, held, fits, rules] of pasted)
    for (const replaced of ['', '9000000000'])
      assert.deepEqual(outcome(editMobile(replaced, text, rules), rules), [held, fits], text);
});

test('keys beyond the tenth digit never leave another number that looks valid', () => {
  for (const [keys, held, fits, rules] of typed)
    assert.deepEqual(
      outcome([...keys].reduce((before, key) => editMobile(before, before + key, rules), '')),
      [held, fits],
      keys,
    );
});

test('where a landline may stand, a 0 in front stays', () => {
  const cases = [
    ['022 2765-4321', '02227654321'],
    ['09822054321', '09822054321'],
    ['+91 98220 54321', '9822054321'],
    ['1800 123 4567', '18001234567'],
  ];
  for (const [entered, held] of cases) {
    const typed = [...entered].reduce((before, key) => editPhone(before, before + key, { max: 15 }), '');
    assert.deepEqual([editPhone('', entered, { max: 15 }), typed], [held, held]);
  }
});

test('a code or a count loses what surrounds it, and is never cut to fit', () => {
  const cases: [before: string, text: string, max: number, held: string][] = [
    ['91', '+971', 3, '971'],
    ['', 'Code : 482 913\n', 10, '482913'],
    ['', '1000', 3, '1000'],
    ['', '2.5', 3, '2.5'],
    ['100', '1000', 3, '100'],
    ['12', '12a', 3, '12'],
  ];
  for (const [before, text, max, held] of cases) assert.equal(editDigits(before, text, { max }), held, text);
});

test('a pasted amount loses its currency and grouping, and never changes its value', () => {
  const cases = [
    ['Rs. 1,25,000/-', '125000'],
    ['Rs.500', '500'],
    ['\u202a₹\u00a01,250.50\n', '1250.50'],
    ['-₹1,000', '-1000'],
    ['12.', '12.'],
    ['12,50', '12,50'],
    ['1.250,500', '1.250,500'],
    ['2 lakh', '2lakh'],
  ];
  for (const [entered, held] of cases) assert.equal(editAmount('', entered), held);
});

test('the digits of a keyboard in Marathi, Bengali or Urdu count as ours', () => {
  assert.equal(plainDigits('०१२३४५६७८९ ০১২৩৪৫৬৭৮৯ ۰۱۲۳۴۵۶۷۸۹ 5.5'), '0123456789 0123456789 0123456789 5.5');
});
