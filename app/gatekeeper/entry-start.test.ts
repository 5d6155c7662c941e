import assert from 'node:assert/strict';
import { test } from 'node:test';
import { vehicleFields, type VehicleRow } from './entry-start.ts';

test('vehicle rows: empty ones are skipped but counted, half-filled ones stop the save', () => {
  const [blank, car] = [{ number: ' ' }, { number: 'KA 5', type_id: 1 }];
  const cases: [VehicleRow[], unknown][] = [
    [[blank, { number: '', type_id: 2 }, blank], 'Enter number for vehicle 2'],
    [[car, blank, { number: 'MH 1' }], 'Select type for vehicle 3'],
    [
      [car, blank, { number: 'MH 1', type_id: 3 }],
      { 'vehicle_numbers[]': ['KA 5', 'MH 1'], 'vehicle_type_id[]': [1, 3] },
    ],
  ];
  for (const [rows, expected] of cases) assert.deepEqual(vehicleFields(rows), expected);
});
