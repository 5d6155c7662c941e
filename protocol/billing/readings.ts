import { exact, same, toNumber } from '../values.ts';

type Quantity = number | string | null;

/** A bill line that is charged by meter readings. */
export type MeteredLine = {
  previous_reading: Quantity;
  current_reading: Quantity;
  unit_price: Quantity;
  /** 1: at least `minimum_amount` units are charged; free units then don't count. */
  is_minimum?: Quantity;
  minimum_amount?: Quantity;
  /** 1: `free_usage_amount` units are not charged. */
  is_free?: Quantity;
  free_usage_amount?: Quantity;
};

function unitsCharged(line: MeteredLine): number {
  const used = exact(toNumber(line.current_reading) - toNumber(line.previous_reading));
  if (same(line.is_minimum, 1)) return Math.max(used, toNumber(line.minimum_amount));
  if (same(line.is_free, 1)) return Math.max(exact(used - toNumber(line.free_usage_amount)), 0);
  return used;
}

/** The amount of a metered line, with all its decimals. */
export const calculate_unit = (line: MeteredLine) => exact(unitsCharged(line) * toNumber(line.unit_price));
