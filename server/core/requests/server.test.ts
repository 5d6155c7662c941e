import assert from 'node:assert/strict';
import { test } from 'node:test';
import { testServer } from '../../testing.ts';

test('an address that does not exist or leads out of its folder is not found', async () => {
  const { fetch } = testServer();
  const cases = [
    ['POST', '/api/admin/nothing'],
    ['GET', '/uploads/gate/%E0%A4%A'],
    ['GET', '/uploads/%2e%2e/%2e%2e/%2e%2e/package.json'],
  ];
  for (const [method, path] of cases) {
    const response = await fetch(new Request(`http://society.test${path}`, { method }));
    assert.deepEqual(await response.json(), { error: true, message: 'There is nothing at this address.' }, path);
  }
});
