import { counted, sentences } from '../billing/issuing.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { unitLabel } from '../core/society/layout.ts';
import { money, totalOf } from '../money/amounts.ts';
import type { Effect } from '../money/effects.ts';

/** Says in words who owes more or less because of a correction, and how much more lies in the wallets. */
export function effectsNotice(db: ReadOnlyDatabase, effects: readonly Effect[]) {
  const owing = effects.filter(({ due }) => due);
  const more = owing.filter(({ due }) => due > 0);
  const less = owing.filter(({ due }) => due < 0);
  const many = ({ length }: readonly Effect[], what: string) =>
    length && `${counted(length, 'unit')} ${length === 1 ? 'owes' : 'owe'} ${what}`;
  const [only] = owing;
  const owes =
    owing.length === 1
      ? `${unitLabel(db, only.unit_id)} owes Rs ${money(Math.abs(only.due))} ${only.due > 0 ? 'more' : 'less'}`
      : [many(more, 'more'), many(less, 'less')].filter(Boolean).join(', ');
  const added = totalOf(effects.map(({ balance }) => ({ amount: Math.max(balance, 0) })));
  const where = effects.length === 1 ? 'wallet' : 'wallets';
  return sentences(owes && `${owes}.`, added && `Rs ${money(added)} more is in the ${where}.`);
}
