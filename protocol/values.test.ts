import assert from 'node:assert/strict';
import { test } from 'node:test';
import { YearOptions } from './options.ts';
import {
  amountText,
  assign_empty,
  check_not_empty,
  number_suffix_of,
  paise,
  payment_method_name,
  phoneNumber,
  search_count,
  sum,
  twoDecimals,
} from './values.ts';

test('what stands for no value is shown as nothing', () => {
  const cases: [value: unknown, text: string, notEmpty: boolean][] = [
    [undefined, '', false],
    [null, '', false],
    ['null', '', false],
    ['', '', false],
    ['0000-00-00', '', false],
    ['0000-00-00 00:00:00', '', false],
    [0, '0', false],
    ['0', '0', true],
    [false, 'false', false],
    [2.5, '2.5', true],
    ['2019-03-05', '2019-03-05', true],
  ];
  for (const [value, text, notEmpty] of cases)
    assert.deepEqual([assign_empty(value), check_not_empty(value)], [text, notEmpty], JSON.stringify(value));
});

test("a number has its country's code unless that is India's or unknown", () => {
  const cases: [contact: unknown, country_code: unknown, shown: string][] = [
    ['9822054321', '91', '9822054321'],
    ['501234567', '971', '+971 501234567'],
    [501234567, 971, '+971 501234567'],
    ['+971 501234567', '971', '+971 501234567'],
    ['0501234567', '971', '+971 501234567'],
    ['02025550100', undefined, '02025550100'],
    ['', '971', ''],
    [null, 'null', ''],
  ];
  for (const [contact, country_code, shown] of cases) assert.equal(phoneNumber(contact, country_code), shown);
});

test('amounts keep every paisa and gain none', () => {
  const cases: [amount: unknown, total: string, single: string, paise: number][] = [
    [0.1 + 0.2, '0.30', '0.30', 30],
    [9.99, '9.99', '9.99', 999],
    [1.005, '1.01', '1.01', 101],
    [75, '75.00', '75', 7500],
    [100 - 250.5, '-150.50', '-150.50', -15050],
    ['980.00', '980.00', '980.00', 98000],
    ['150.5', '150.50', '150.5', 15050],
    ['', '0.00', '', 0],
    [null, '0.00', '', 0],
  ];
  for (const [amount, total, single, count] of cases)
    assert.deepEqual([twoDecimals(amount), amountText(amount), paise(amount)], [total, single, count], `${amount}`);
  assert.equal(twoDecimals('1,200.00'), '1,200.00');
  assert.equal(sum([0.1, '0.2', null, 3.375, 3.375]), 7.05);
});

test('ordinals', () => {
  const ordinals = '1st 2nd 3rd 4th 10th 11th 12th 13th 21st 22nd 23rd 101st 111th 112th';
  assert.equal(
    ordinals.replace(/\d+\w+/g, ordinal => number_suffix_of(parseInt(ordinal))),
    ordinals,
  );
});

test('ids match as numbers and as texts', () => {
  const unread = [
    { id: 5, count: 2 },
    { id: '20', count: '3' },
    { id: 7, count: 9 },
  ];
  assert.equal(search_count(unread, ['5', 20]), 5);
  const names = [0, '2', 7, '', undefined].map(payment_method_name);
  assert.deepEqual(names, ['Select', 'Cheque', 'Cash', 'Cash', 'Cash']);
});

test('the year filter reaches the current year', () => {
  assert.deepEqual(
    YearOptions('2021-01-01').map(({ id }) => id),
    ['0', '2018', '2019', '2020', '2021'],
  );
});
