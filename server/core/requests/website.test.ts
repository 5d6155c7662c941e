import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { readDocument } from '../../testing-documents.ts';
import { openServer } from './server.ts';

test('the operator’s pages and manual take the place of ours, and nothing outside the folders is served', async t => {
  const website = mkdtempSync(join(tmpdir(), 'website-'));
  t.after(() => rmSync(website, { recursive: true }));
  writeFileSync(join(website, 'terms-and-conditions.html'), 'Our own terms');
  writeFileSync(join(website, 'admin.pdf'), '%PDF of our own');
  const server = openServer({ website });
  for (const [path, status, text] of [
    ['/website/terms-and-conditions?app=true', 200, /^Our own terms$/],
    ['/website/privacy-policy', 200, /What Orvella stores/],
    ['/website', 200, /About Orvella/],
    ['//admin.pdf', 200, /^%PDF of our own$/],
    ['/website/unknown', 404, /no such page/],
    ['/website/..%2findex.ts', 404, /nothing at this address/],
  ] as const) {
    const response = await server.fetch(new Request(`http://society.test${path}`));
    assert.equal(response.status, status, path);
    assert.match(await response.text(), text);
  }
});

test('without a manual of the operator’s, ours is written from its first chapter to its last', async () => {
  const response = await openServer({}).fetch(new Request('http://society.test//admin.pdf'));
  assert.equal(response.headers.get('content-type'), 'application/pdf');
  const text = readDocument(new Uint8Array(await response.arrayBuffer())).join(' ');
  assert.match(text, /first month.*1\. Found the society\s+Tap "REGISTER".*stay with the unit/s);
});
