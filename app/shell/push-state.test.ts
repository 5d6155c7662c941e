/*
 * Checks the push reducer with a table of event sequences. Each row is folded from the empty state
 * through nextPushes, and a short text of what would be on show is compared with the expected one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nextPushes, noPushes, type Push } from './push-state.ts';

/**
 * Type and id are all the reducer looks at, so the other fields of a message are left out.
 */
const message = (type: string, id: string) => ({ type, id });
const arrived = (type: string, id: string): Push => ({ event: 'arrived', message: message(type, id) });
const decided = (id: string): Push => ({ event: 'decided', id });
/**
 * The type is fixed at 21, that of a decision, because removal compares the type as well as the
 * id.
 */
const removed = (id: string): Push => ({ event: 'removed', message: message('21', id) });
const closed: Push = { event: 'closed' };

/** What shows after these events: "request 7", "list 7 8", or nothing. */
function shown(pushes: Push[]) {
  const { front, requests, messages } = pushes.reduce(nextPushes, noPushes);
  // Of the requests only the first is on show, however many wait behind it, whereas the other
  // messages are listed together.
  if (front === 'requests') return `request ${requests[0].id}`;
  return front ? `list ${messages.map(({ id }) => id).join(' ')}` : '';
}

test('which message shows after what has happened', () => {
  const request = (id: string) => arrived('20', id);
  const decision = (id: string) => arrived('21', id);
  const notice = (id: string) => arrived('notification', id);
  // Each row is the expected text followed by its events. In the row expecting "list 3", decision
  // 1 is listed and request 2 comes to the front; closing empties the messages and drops the
  // request, so decision 3 stands alone. Deciding request 2 instead of closing keeps decision 1,
  // hence "list 1 3" in the row before.
  for (const [expected, ...pushes] of [
    ['request 1', request('1')],
    ['list 1', decision('1')],
    ['', notice('1')],
    ['list 1 2', notice('1'), decision('2')],
    ['list 5 5', notice('5'), decision('5')],
    ['list 1', decision('1'), decision('1')],
    // The newest kind comes to the front, and nobody who waits is lost behind it.
    ['request 2', decision('1'), request('2')],
    ['list 2', request('1'), decision('2')],
    ['request 1', request('1'), decision('2'), closed],
    ['request 1', request('1'), decision('2'), removed('2')],
    ['request 1', request('1'), notice('2')],
    ['request 1', request('1'), request('2')],
    ['request 2', request('1'), request('2'), decided('1')],
    ['request 2', request('1'), request('2'), closed],
    ['request 1', request('1'), request('1')],
    ['', request('1'), request('1'), decided('1')],
    ['list 9', request('1'), decision('9'), decided('1')],
    // Another phone of the family was quicker.
    ['request 2', request('1'), request('2'), arrived('26', '1')],
    ['', arrived('26', '1')],
    // Listed messages stay for the next time, unless the list was closed.
    ['list 1 3', decision('1'), request('2'), decided('2'), decision('3')],
    ['list 3', decision('1'), request('2'), closed, decision('3')],
    ['list 2', decision('1'), closed, decision('2')],
    ['list 2', decision('1'), decision('2'), removed('1')],
    ['', decision('1'), removed('1')],
  ] as [string, ...Push[]][])
    assert.equal(shown(pushes), expected, JSON.stringify(pushes));
});
