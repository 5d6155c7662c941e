import { sql, when } from '../core/database/sql.ts';
import { noteDues, type About, type Corrector } from './dues-news.ts';
import { duesQuery, isUnspent } from './standing.ts';

/** By how much a correction has changed what a unit owes, and what lies in its wallet. */
export type Effect = { unit_id: number; due: number; balance: number };

/** Runs a correction and tells the units of it. Returns with its result how it has changed them, or the one that it is about. */
export function withEffects<Result>(sender: Corrector, correct: () => Result, about: About) {
  const { db, today, society } = sender;
  const { unit_id } = about;
  const ofUnit = when(unit_id, sql`and unit_id = ${unit_id ?? 0}`);
  const stand = () =>
    db.all<Effect>`
      select unit_id, due, 0 as balance from (${duesQuery(today, society.id, undefined, ofUnit)})
      union all select unit_id, 0, sum(amount - used) from vouchers
      where society_id = ${society.id} and ${isUnspent} and not is_deposit ${ofUnit} group by unit_id`;
  const before = stand().map(({ unit_id, due, balance }) => ({ unit_id, due: -due, balance: -balance }));
  const tell = noteDues(sender, about);
  const result = correct();
  const effects = Map.groupBy([...before, ...stand()], row => row.unit_id);
  const total = (rows: Effect[], key: 'due' | 'balance') => rows.reduce((sum, row) => sum + row[key], 0);
  const changed = [...effects]
    .map(([unit_id, rows]): Effect => ({ unit_id, due: total(rows, 'due'), balance: total(rows, 'balance') }))
    .filter(({ due, balance }) => due || balance);
  tell(changed.filter(({ balance }) => balance).map(({ unit_id }) => unit_id));
  return { result, effects: changed };
}
