import assert from 'node:assert/strict';
import { test } from 'node:test';
import { changesOf, nextStatus, numberUnits, readWing } from './units.ts';

const drawn = (wing: ReturnType<typeof readWing>) =>
  wing.floor_info
    .map(floor => floor.map(({ number }) => number).join(' '))
    .reverse()
    .join(', ');

test('unit numbers, from the top floor down', () => {
  const cases: [kind: Parameters<typeof numberUnits>[1], format: number, floors: number, numbers: string][] = [
    ['building', 1, 3, '301 302, 201 202, 101 102'],
    ['building', 2, 3, '1 2, 3 4, 5 6'],
    ['building', 3, 3, '201 202, 101 102, G1 G2'],
    ['building', 4, 3, '1 2, 3 4, G1 G2'],
    ['building', 5, 3, '103 203, 102 202, 101 201'],
    ['row', 1, 1, '101 102'],
    ['row', 2, 1, '1 2'],
    ['row', 4, 1, '1 2'],
    ['commercial', 1, 2, '201 202, 101 102'],
    ['commercial', 2, 2, '3 4, 1 2'],
  ];
  for (const [kind, number_format, total_floor, numbers] of cases) {
    const wing = readWing({ total_floor, max_unit_per_floor: 2, number_format, is_custom: 0 });
    assert.equal(drawn(numberUnits(wing, kind)), numbers, `${kind}, format ${number_format}`);
    assert.equal(wing.floor_info[0][0].number, undefined, 'the given wing is left as it was');
  }
});

test('numbers given by hand stay', () => {
  const floor_info = [[{ number: 'Shop' }, { number: 7 }]];
  for (const is_custom of [1, '1', undefined]) {
    const wing = readWing({ total_floor: 1, max_unit_per_floor: 2, number_format: 1, is_custom, floor_info });
    assert.equal(drawn(numberUnits(wing, 'building')), 'Shop 7');
  }
});

test('a wing has one form, however it was sent', () => {
  const floor_info = [[{ id: '8', number: 'G1', status: '4' }], null, [null, { id: 9, number: 202, status: 3 }]];
  const sent = { id: '2', name: 'A', total_floor: '3', max_unit_per_floor: '2', is_custom: '0' };
  const read = { id: 2, name: 'A', total_floor: 3, max_unit_per_floor: 2, is_custom: 0 };
  const expected = [
    [
      { id: 8, number: 'G1', status: 4, floor: 1 },
      { status: 1, floor: 1 },
    ],
    [
      { status: 1, floor: 2 },
      { status: 1, floor: 2 },
    ],
    [
      { status: 1, floor: 3 },
      { id: 9, number: 202, status: 3, floor: 3 },
    ],
  ];
  for (const info of [floor_info, JSON.stringify(floor_info)])
    assert.deepEqual(readWing({ ...sent, floor_info: info }), { ...read, floor_info: expected });
  assert.deepEqual(readWing({ id: 'Custom', name: 'Committee' }).floor_info, []);
});

test('taps lead round the legend; the change list has the tapped units that are stored, by id', () => {
  const colours = { box_bg_color: '', box_depth_color: '' };
  const legend = ['New', 'Sold', 'Rented', 'Closed'].map((name, index) => ({ id: index + 1, name, ...colours }));
  assert.deepEqual(
    [1, 2, 3, 4, 9].map(status => nextStatus(status, legend)),
    [2, 3, 4, 1, 1],
  );
  const units = [
    { id: 40, number: 101, status: 4 },
    { id: 12, number: 102, status: 1 },
    { id: 25, number: 103, status: 3 },
    { id: 7, number: 104, status: 2 },
    { number: 105, status: 2 },
  ];
  const wing = readWing({ name: 'A', total_floor: 1, max_unit_per_floor: 5, floor_info: [units] });
  assert.deepEqual(Object.values(changesOf(wing, { 40: 1, 12: 9, 25: 3 }, legend)), [
    ['A 102', '', 'New'],
    ['A 103', 'Rented', 'Rented'],
    ['A 101', 'New', 'Closed'],
  ]);
});
