import assert from 'node:assert/strict';
import { test } from 'node:test';
import { begin } from './start.ts';

test('the app begins at the login unless somebody is signed in', () => {
  const cases: [stored: Record<string, string>, route: string, keep: object][] = [
    [{}, 'Login', {}],
    [{ primary_user: '{}', user: '{}' }, 'Login', {}],
    [{ primary_token: 'mine', token: 'inside', user: '{"id":7}' }, 'SocietyAction', {}],
    [{ token: 'old', user: '{"id":7}' }, 'SocietyAction', { primary_token: 'old', primary_user: '{"id":7}' }],
    [{ token: 'old' }, 'SocietyAction', { primary_token: 'old' }],
  ];
  for (const [stored, route, keep] of cases) {
    const kept = {};
    const first = begin({ read: key => stored[key] ?? null, write: values => Object.assign(kept, values) });
    assert.deepEqual([first, kept], [route, keep]);
  }
});
