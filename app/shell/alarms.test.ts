import assert from 'node:assert/strict';
import { test } from 'node:test';
import { alertOf, ownAddress } from './alarms.ts';

test('each kind of item has its own title, lines and buttons', () => {
  const message = { id: '7', apartment_id: '2', title: 'Visitor Request', message: 'Ravi came in.' };
  const visitor = {
    title: 'Ravi is at the gate',
    flat_number: 'A 101',
    image: '/ravi.jpg',
    contact: '98',
    action_url: '/a',
  };
  const notice = { name: 'Water', desc: 'Off at 9', image: 'null', meeting_datetime: '2026-05-04 18:30' };
  const buttons = (request_type: string, item: object) =>
    alertOf({ ...message, request_type }, { ...item }).answers.map(({ event }) => event);
  const shown = (request_type: string, item: object) => {
    const { title, lines, image_url, isCall } = alertOf({ ...message, request_type }, { ...item });
    return [title, lines[0], image_url, isCall];
  };

  const request = { ...visitor, is_verify_unit: 1 };
  assert.deepEqual(shown('gatekeeperrequest', request), [
    'Ravi is at the gate',
    'For A 101',
    '/storage/ravi.jpg',
    true,
  ]);
  assert.deepEqual(buttons('gatekeeperrequest', request), ['accept', 'reject']);
  const admitted = { ...visitor, image: '', is_verify_unit: '0' };
  assert.deepEqual(shown('gatekeeperrequest', admitted), ['Ravi came in.', 'For A 101', '', false]);
  assert.deepEqual(buttons('gatekeeperrequest', admitted), ['seen']);

  assert.deepEqual(shown('announcement', notice), ['Water', '04 May 2026 6:30 PM', '', false]);
  assert.deepEqual(shown('announcement', { ...notice, meeting_datetime: 'null' })[1], 'Off at 9');
  assert.deepEqual(shown('fire', { title: 'Fire drill' }), ['Fire drill', 'Ravi came in.', '', false]);
});

test('only addresses of the society server are sent a token', () => {
  const own = 'https://society.test';
  for (const [url, address] of [
    ['https://society.test/api/user/visitor/alert', 'https://society.test/api/user/visitor/alert'],
    ['/api/user/visitor/alert', 'https://society.test/api/user/visitor/alert'],
    ['https://society.test.evil.test/api', undefined],
    ['https://society.test@evil.test/', undefined],
    ['https://evil.test/api', undefined],
    ['//evil.test/api', undefined],
    ['', undefined],
  ] as const)
    assert.equal(ownAddress(url, own), address, url);
});
