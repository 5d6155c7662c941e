import { sql, when } from '../core/database/sql.ts';
import type { MoneyWork } from './amounts.ts';
import { duesQuery, isUnspent } from './standing.ts';

/** By how much a correction has changed what a unit owes, and what lies in its wallet. */
export type Effect = { unit_id: number; due: number; balance: number };

/** Runs a correction, and returns with its result how it has changed the units, or the one that it is about. */
export function withEffects<Result>(
  work: MoneyWork,
  society_id: number,
  correct: () => Result,
  unit_id?: number | null,
) {
  const { db, today } = work;
  const ofUnit = when(unit_id, sql`and unit_id = ${unit_id ?? 0}`);
  const stand = () =>
    db.all<Effect>`
      select unit_id, due, 0 as balance from (${duesQuery(today, society_id, undefined, ofUnit)})
      union all select unit_id, 0, sum(amount - used) from vouchers
      where society_id = ${society_id} and ${isUnspent} and not is_deposit ${ofUnit} group by unit_id`;
  const before = stand().map(({ unit_id, due, balance }) => ({ unit_id, due: -due, balance: -balance }));
  const result = correct();
  const effects = Map.groupBy([...before, ...stand()], row => row.unit_id);
  const total = (rows: Effect[], key: 'due' | 'balance') => rows.reduce((sum, row) => sum + row[key], 0);
  return {
    result,
    effects: [...effects]
      .map(([unit_id, rows]): Effect => ({ unit_id, due: total(rows, 'due'), balance: total(rows, 'balance') }))
      .filter(({ due, balance }) => due || balance),
  };
}
