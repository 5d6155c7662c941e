import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { gunzipSync } from 'node:zlib';
import { openServer } from './server.ts';

test('a built script is compressed only for those who accept that', async t => {
  const web = mkdtempSync(join(tmpdir(), 'web-'));
  t.after(() => rmSync(web, { recursive: true }));
  mkdirSync(join(web, '_expo'));
  writeFileSync(join(web, '_expo/a.js'), 'start()');
  const server = openServer({ web });
  const get = (name: string, accepted: string) =>
    server.fetch(new Request(`http://society.test/_expo/${name}`, { headers: { 'accept-encoding': accepted } }));

  const zipped = await get('a.js', 'gzip, br');
  assert.equal(zipped.headers.get('content-encoding'), 'gzip');
  assert.equal(String(gunzipSync(await zipped.arrayBuffer())), 'start()');
  assert.equal(await (await get('a.js', 'identity')).text(), 'start()');
  assert.equal((await get('b.js', 'gzip')).status, 404);
});
