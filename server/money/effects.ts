import { sql, when } from '../core/database/sql.ts';
import { noteDues, type About, type Corrector } from './dues-news.ts';
import { duesQuery, isUnspent } from './standing.ts';

/** By how much a correction has changed what a unit owes, and what lies in its wallet. */
export type Effect = { unit_id: number; due: number; balance: number };

/** Runs a correction and tells the units of it. Returns with its result how it has changed them, or the one that it is about. */
export function withEffects<Result>(sender: Corrector, correct: () => Result, about: About) {
  const { db, today, society } = sender;
  const ofUnit = when(about.unit_id, sql`and unit_id = ${about.unit_id ?? 0}`);
  const byUnit = new Map<number, Effect>();

  /** Adds what each unit owes and has, or takes it off. */
  function count(sign: 1 | -1) {
    const rows = db.all<Effect>`
      select unit_id, due, 0 as balance from (${duesQuery(today, society.id, undefined, ofUnit)})
      union all select unit_id, 0, sum(amount - used) from vouchers
      where society_id = ${society.id} and ${isUnspent} and not is_deposit ${ofUnit} group by unit_id`;
    for (const { unit_id, due, balance } of rows) {
      const effect = byUnit.get(unit_id) ?? { unit_id, due: 0, balance: 0 };
      effect.due += sign * due;
      effect.balance += sign * balance;
      byUnit.set(unit_id, effect);
    }
  }

  count(-1);
  const tell = noteDues(sender, about);
  const result = correct();
  count(1);
  const effects = [...byUnit.values()].filter(({ due, balance }) => due || balance);
  tell(effects.filter(({ balance }) => balance).map(({ unit_id }) => unit_id));
  return { result, effects };
}
