import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fileName, typeOfFile } from './file-names.ts';

test('a record’s name becomes a file name that every system takes', () => {
  const pdf = 'application/pdf';
  for (const [name, type, expected] of [
    ['Voting Result', pdf, 'Voting Result.pdf'],
    ['INV/2024.25/7', pdf, 'INV-2024.25-7.pdf'],
    ['../../etc/pass\nwd\0', pdf, '-..-etc-pass-wd-.pdf'],
    ['bill.PDF', pdf, 'bill.pdf'],
    ['..', pdf, 'File.pdf'],
    ['आवास '.repeat(40), pdf, `${'आवास '.repeat(40).slice(0, 60)}.pdf`],
    ['photo.png', 'image/jpeg', 'photo.jpg'],
    ['minutes: may.docx', 'application/msword', 'minutes- may.docx'],
    ['Annual budget', typeOfFile('https://server/uploads/1f.pptx'), 'Annual budget.pptx'],
    ['minutes.odt', typeOfFile('https://server/uploads/1f.odt'), 'minutes.odt'],
  ])
    assert.equal(fileName(name, type), expected);
});
