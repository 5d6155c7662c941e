import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isWhole, mobileNumber } from './mobile-numbers.ts';

test('a number has one form, however it is written in its country', () => {
  const cases: [typed: string, code: string | undefined, stored: string | undefined][] = [
    ['98111 11111', undefined, '9811111111'],
    ['098111 11111', '91', '9811111111'],
    ['\u202a+91\u00a0(0) 98111-11111\u202c', '91', '9811111111'],
    ['0091 98111 11111', '91', '9811111111'],
    ['0919811111111', '91', '9811111111'],
    ['91982 20543', '91', '9198220543'],
    ['+91 91982 20543', '91', '9198220543'],
    ['0000000000', '91', '0000000000'],
    ['98111 1111', '91', undefined],
    ['91 98111 1111', '91', undefined],
    ['98111 11111 1', '91', undefined],
    ['+65 9123 4567', '91', undefined],
    ['0065 9123 4567', '91', undefined],
    ['0501234567', '971', '501234567'],
    ['971 50 123 4567', '971', '501234567'],
    ['+971 050 123 4567', '971', '501234567'],
    ['+91 98111 11111', '971', undefined],
    ['9123 4567', '65', '91234567'],
    ['65 9123 4567', '65', '91234567'],
    ['65123', '65', undefined],
    ['55 99999 1234', '55', undefined],
    ['1 202 555 0123', '1', '2025550123'],
    // Benin's numbers begin with a 0 abroad, too.
    ['01 97 12 34 56', '229', '0197123456'],
    ['+229 01 97 12 34 56', '229', '0197123456'],
    ['06 1234 5678', '39', '0612345678'],
  ];
  for (const [typed, code, stored] of cases) {
    const number = mobileNumber(typed, code);
    const isStored = number !== undefined && isWhole(number, code ?? '91');
    assert.equal(isStored ? number : undefined, stored, `${typed} in ${code}`);
    assert.equal(number && mobileNumber(number, code), number, `${typed} once more`);
  }
});
