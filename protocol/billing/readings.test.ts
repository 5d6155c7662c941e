import assert from 'node:assert/strict';
import { test } from 'node:test';
import { calculate_unit, type MeteredLine } from './readings.ts';

test('metered amounts', () => {
  const cases: [line: Partial<MeteredLine>, amount: number][] = [
    [{}, 225],
    [{ is_minimum: 1, minimum_amount: 50 }, 375],
    [{ is_minimum: '1', minimum_amount: '20' }, 225],
    [{ is_free: 1, free_usage_amount: 10 }, 150],
    [{ is_free: '1', free_usage_amount: '40' }, 0],
    [{ is_minimum: 1, minimum_amount: 20, is_free: 1, free_usage_amount: 10 }, 225],
    [{ is_minimum: 0, minimum_amount: 50, is_free: 0, free_usage_amount: 10 }, 225],
    [{ previous_reading: '', current_reading: '9' }, 67.5],
    [{ previous_reading: 160 }, -75],
    [{ previous_reading: 147, unit_price: 1.125 }, 3.375],
    [{ previous_reading: 147, unit_price: 0.1 }, 0.3],
    [{ previous_reading: '100.1', current_reading: '100.3', unit_price: 1 }, 0.2],
  ];
  for (const [line, amount] of cases) {
    const whole = { previous_reading: 120, current_reading: 150, unit_price: 7.5, ...line };
    assert.equal(calculate_unit(whole), amount, JSON.stringify(line));
  }
});
