/*
 * Plays rows of back key presses through `pressed`, each result feeding the next.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Role } from '../../../protocol/endpoint.ts';
import { pressed, type Presses } from './back-key.ts';

/**
 * Each letter is a screen's key; "!" marks a press that closes the app.
 */
const exits = (role: Role, keys: string) => {
  let presses: Presses = { count: 0 };
  return [...keys].map(key => ((presses = pressed(presses, key, role)).exit ? '!' : '.')).join('');
};

test('the app closes when the back key is pressed often enough on one screen, counted anew after any other', () => {
  assert.equal(exits('admin', 'aaaaaaaaaa'), '....!....!');
  assert.equal(exits('user', 'aaaaaaaaaa'), '...!...!..');
  // The b ends a run of three, so four more a's are needed.
  assert.equal(exits('user', 'aaabaaaa'), '.......!');
});
