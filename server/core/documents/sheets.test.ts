import assert from 'node:assert/strict';
import { test } from 'node:test';
import { UploadedFile } from './files.ts';
import { readSheetFile } from './sheets.ts';

test('one person has one sheet read at a time, and keeps nobody else out', async () => {
  const sheet = new UploadedFile('readings.csv', Buffer.from('Unit,Current Reading'));
  const first = readSheetFile(sheet, 1);
  await assert.rejects(readSheetFile(sheet, 1), /still being read/);
  assert.deepEqual(await readSheetFile(sheet, 2), [['Unit', 'Current Reading']]);
  await first;
  await readSheetFile(sheet, 1);
});
