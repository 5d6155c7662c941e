import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  displayOf,
  get_status_color,
  legendCounts,
  linesOf,
  type UnitEntry,
  type UnitShown,
  type View,
  type ViewData,
} from './unit-status.ts';
import type { UnitLegend } from './units.ts';

const waits = { receiptArr: { unit_1: {} } };
const advance = { advancedArr: { unit_1: { total_amount: 300 } } };
const overdue = { total_amount: 900, overdues: 5 };
const owing = { total_amount: 900, overdues: 0 };
const is_read = { is_read: 0 };
const notice = { notification: { unit_1: is_read } };

test('what a unit shows in each view', () => {
  type Shown = ReturnType<typeof displayOf> | { status: number };
  const cases: [view: View, stored: number, entry: UnitEntry | undefined, shown: Shown, data?: ViewData][] = [
    ['bills', 1, { status_id: 2, payment_type: 'Cash' }, { status: 11, payment_type: 'Cash' }, advance],
    ['bills', 1, { status_id: 1, ...overdue }, { status: 20, ...overdue, advanced_total_amount: 300 }, advance],
    ['bills', 1, { status_id: '1', ...owing, notification: is_read }, { status: 13, ...owing, notification: is_read }],
    ['bills', 1, { status_id: 3 }, { status: 12 }],
    ['bills', 1, { status_id: 4 }, { status: 18 }],
    ['bills', 1, { status_id: 7 }, { status: 28 }],
    ['bills', 1, { status_id: 9 }, { status: 1 }],
    ['bills', 1, { status_id: 1, ...overdue }, { status: 18 }, waits],
    ['bills', 1, undefined, { status: 28 }],
    ['bills', 2, undefined, { status: 2 }],
    ['bills_collections', 1, overdue, { status: 20, ...overdue }],
    ['bills_collections', 1, owing, { status: 13, ...owing }],
    ['bills_collections', 1, undefined, { status: 11, advanced_total_amount: 300 }, advance],
    ['bills_collections', 1, owing, { status: 18, advanced_total_amount: 300 }, { ...waits, ...advance }],
    ['bills_overdues', 1, overdue, { status: 13, ...overdue }, waits],
    ['bills_overdues', 1, undefined, { status: 11 }],
    ['members', 1, { user_id: 7 }, { status: 14 }],
    ['members', 3, { user_id: 7, rent_user_id: '0' }, { status: 3 }],
    ['members', 3, { user_id: 7, rent_user_id: 8 }, { status: 14 }],
    ['members', 2, undefined, { status: 2 }],
    ['members_multiple_owner', 3, { user_id: '7' }, { status: 18 }, { owner_id: 7 }],
    ['members_multiple_owner', 1, { user_id: 8 }, { status: 14 }, { owner_id: 7 }],
    ['members_multiple_owner', 1, undefined, { status: 1 }, { owner_id: 7 }],
    ['event', 1, { person_count: 3 }, { status: 16, person_count: 3, notification: is_read }, notice],
    ['event', 1, { person_count: '' }, { status: 17, person_count: '' }],
    ['event', 1, { person_count: null }, { status: 15 }],
    ['event', 1, undefined, { status: 15, notification: is_read }, notice],
    ['meeting_request', 1, { is_attend: 1 }, { status: 24, notification: is_read }, notice],
    ['meeting_request', 1, { is_attend: '2' }, { status: 25 }],
    ['meeting_request', 1, undefined, { status: 26 }],
    ['announcement_request', 1, { is_read: 1 }, { status: 29 }],
    ['announcement_request', 1, { is_read: 0 }, { status: 30 }],
    ['documents', 3, { document_count: 2, bg_color: '#222' }, { status: 3, document_count: 2, bg_color: '#222' }],
    ['poll', 1, {}, { status: 22, notification: is_read }, notice],
    ['poll', 1, undefined, { status: 23 }],
    ['gatekeeper_member_select', 1, 0 as UnitEntry, { status: 2 }],
    ['gatekeeper_member_select', 3, undefined, { status: 3 }],
  ];
  for (const [view, status, entry, shown, more] of cases) {
    const unit = Object.freeze({ id: 1, floor: 1, number: 101, status });
    const known: ViewData = { selected_unit: entry === undefined ? {} : { unit_1: entry }, ...more };
    const response = `${view}, status ${status}, ${JSON.stringify(entry)}`;
    assert.deepEqual(JSON.parse(JSON.stringify(displayOf(view, known, unit))), { ...unit, ...shown }, response);

    const closed = { ...unit, status: 4 };
    assert.deepEqual(displayOf(view, known, closed), closed, `${response}, closed`);
    assert.deepEqual(displayOf(view, {}, unit), unit, `${response}, without data`);
  }
});

test("the lines under a unit's number, in a building and in a row of houses", () => {
  const ahead = { advanced_total_amount: 300 };
  const cases: [shown: Omit<UnitShown, 'floor'>, building: string, row: string][] = [
    [{ status: 11, payment_type: 'Cash' }, 'Cash', 'No Dues'],
    [{ status: 11, ...ahead }, '₹ 300', 'No Dues, Rs 300'],
    [{ status: 20, ...overdue, ...ahead }, '5 days, ₹ 900, ₹ 300', '5 days, Rs 900, Rs 300'],
    [{ status: 13, total_amount: 0.1 + 0.2, overdues: 5 }, '₹ 0.30', 'Rs 0.30'],
    [{ status: 18, ...ahead }, '', ''],
    [{ status: 1, document_count: '2' }, 'Docs - 2', 'Doc - 2'],
    [{ status: 1, document_count: '0' }, '', ''],
  ];
  for (const [shown, ...expected] of cases) {
    const lines = [false, true].map(rows =>
      linesOf({ floor: 1, ...shown }, rows)
        .map(({ text }) => text)
        .join(', '),
    );
    assert.deepEqual(lines, expected);
  }
});

test('the legend counts units, and the persons who come to an event', () => {
  const persons = [2, '3', 0, undefined, undefined];
  const entries = persons.map((person_count, id) => [`unit_${id}`, { person_count }]);
  const data = { selected_unit: Object.fromEntries(entries) };
  const units = persons.map((_, id) => displayOf('event', data, { id, floor: 1, status: id === 4 ? 4 : 1 }));
  const floors = [units.slice(0, 2), units.slice(2)];
  assert.deepEqual(legendCounts(floors, 1), { 15: 1, 16: 5, 17: 1 });
  assert.deepEqual(legendCounts(floors, '2'), { 4: 1, 15: 1, 16: 5, 17: 1 });
});

test('a status finds its colours also when the legend was sent with texts', () => {
  const legend = [{ id: '13', name: 'Due' }] as unknown as UnitLegend[];
  assert.equal(get_status_color({ status: 13 }, legend)?.name, 'Due');
  assert.equal(get_status_color({ status: 1 }, legend), undefined);
});
