import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Upload } from '../../../protocol/endpoint.ts';
import { attachmentOf, withoutHeic } from './attachments.ts';

async function shrink({ name }: Upload) {
  if (name === 'broken.jpg') throw new Error('Not a picture');
  return { uri: 'shrunk', name: 'small.jpg', type: 'image/jpeg' };
}

test('an attachment is announced by its picked name, and counts as a picture only once it is shrunk', async () => {
  for (const [name, type, uri, is_image] of [
    ['report.pdf', 'application/pdf', 'picked', false],
    ['photo.png', 'image/png', 'shrunk', true],
    ['party.gif', 'image/gif', 'picked', false],
    ['broken.jpg', 'image/jpeg', 'picked', false],
  ] as const) {
    const { image, ...shown } = await attachmentOf({ uri: 'picked', name, type }, shrink);
    assert.deepEqual([image.uri, shown], [uri, { uri, is_image, attachmentMsg: `${name} is attached.` }]);
  }
});

test('an iPhone’s photo becomes a JPEG, whatever the system calls it; other files stay as they are', async () => {
  for (const [name, type, uri] of [
    ['IMG_1.HEIC', 'application/octet-stream', 'shrunk'],
    ['photo', 'image/heif', 'shrunk'],
    ['report.pdf', 'application/pdf', 'picked'],
  ] as const)
    assert.equal((await withoutHeic({ uri: 'picked', name, type }, shrink)).uri, uri, name);
});
