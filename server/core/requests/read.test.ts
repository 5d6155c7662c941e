import assert from 'node:assert/strict';
import { test } from 'node:test';
import { text } from './read.ts';

test('what is typed loses the characters that no document can show, and keeps all others', () => {
  assert.equal(text('City\vBank\u0001 \ud83d'), 'City Bank');
  assert.equal(text('धन्यवाद 🙏🏽\nAsha'), 'धन्यवाद 🙏🏽\nAsha');
});
