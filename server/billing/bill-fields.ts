import type { BillChoices, BillRecord, Recipient } from '../../protocol/billing/bill-forms.ts';
import { penaltyOccurrence, penaltyType } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { choice, date, flag, id, integer, list, record, required, text } from '../core/requests/read.ts';
import { checkWing, own } from '../core/requests/rights.ts';
import { joinHolder } from '../core/society/occupancy.ts';
import { Units, Wings } from '../core/society/records.ts';
import { wingNamesOf } from '../core/society/societies.ts';
import { amount } from '../money/amounts.ts';
import { Books } from '../money/tables.ts';
import { category, lineChoicesOf } from './item-records.ts';

/** What the bill forms offer, and the readers of what they post. */

export type Posted = { [Key in keyof BillRecord]?: unknown };
export type Caller = Pick<MemberCall, 'db' | 'society' | 'member'>;

export const wingChoicesOf = ({ db, society, member }: Caller) =>
  wingNamesOf(db, society.id, member.permission_wing_id);

/**
 * Who can get a special bill, by wing. Money belongs to the unit, so each entry has its unit's id and its payer's name.
 * The units of `bill_id` are listed also when their member has left.
 */
function memberChoicesOf(caller: Caller, bill_id: number): Recipient[] {
  const { db } = caller;
  return wingChoicesOf(caller).flatMap(wing => {
    const children = db.all<Recipient>`
      select units.id, ${wing.name} || ' ' || number || coalesce(' - ' || trim(first_name || ' ' || last_name), '') as name
      from units ${joinHolder}
      where wing_id = ${wing.id}
        and (holder.id is not null or exists (select 1 from invoices where bill_id = ${bill_id} and unit_id = units.id))
      order by floor, position`;
    return children.length ? { id: `wing_${wing.id}`, name: wing.name, children } : [];
  });
}

export const billChoicesOf = (caller: Caller, isRegular: boolean, bill_id = 0): BillChoices => ({
  category,
  wings: isRegular ? wingChoicesOf(caller) : memberChoicesOf(caller, bill_id),
  balancesheet: caller.db
    .findAll(Books, { society_id: caller.society.id })
    .map(({ id, name }) => ({ id, name, ledger_accounts: lineChoicesOf(caller.db, id).ledger_accounts })),
});

export const readIds = (value: unknown) => [...new Set(list(value, id))];

/** The chosen wings of a regular bill or units of a special one, all of which the caller may bill. */
export function readSelection(caller: Caller, value: unknown, isRegular: boolean) {
  const ids = readIds(value);
  for (const id of ids)
    checkWing(caller.member, isRegular ? own(caller, Wings, id).id : own(caller, Units, id).wing_id);
  return ids;
}

export function requiredSelection(caller: Caller, value: unknown, isRegular: boolean) {
  const ids = readSelection(caller, value, isRegular);
  if (!ids.length) throw new Refusal(`Please choose at least one ${isRegular ? 'wing' : 'member'}.`);
  return ids;
}

export const unitIdsOf = (db: ReadOnlyDatabase, wingIds: readonly number[]) =>
  db.all<{ id: number }>`select id from units where wing_id in ${anyOf(wingIds)}`.map(({ id }) => id);

const maxLines = 50;

export function postedLines(value: unknown) {
  const lines = list(value, line => record(line, 'A bill item'), 'The bill items');
  if (lines.length > maxLines) throw new Refusal(`A bill can have at most ${maxLines} items.`);
  return lines;
}

export const readTitle = (posted: Posted) => ({
  name: required(posted.name, 'Name', 100),
  notes: text(posted.desc, 'Note'),
});

export const readPeriod = (posted: Posted) => ({
  start_date: date(posted.start_date, 'From'),
  end_date: date(posted.end_date, 'To'),
  due_date: date(posted.due_date, 'Due Date'),
});

export function readPenalty(posted: Posted) {
  if (!flag(posted.penalty_enabled))
    return { penalty_type: penaltyType.none, penalty_value: 0, penalty_days: 0, penalty_account_id: null };
  const time = choice(
    posted.penalty_time,
    [penaltyOccurrence.once, penaltyOccurrence.recurring],
    "The penalty's occurrence",
  );
  return {
    penalty_type: choice(posted.penalty_type_id, [penaltyType.fixed, penaltyType.percentage], 'Penalty Type'),
    penalty_value: amount(posted.penalty, 'The penalty'),
    penalty_days: time === penaltyOccurrence.recurring ? integer(posted.penalty_days, 'Day(s)', 1, 366) : 0,
    penalty_account_id: id(posted.penalty_ledger_account_id) || null,
  };
}

const readTax = (posted: Posted) => ({
  tax_rate: amount(posted.tax, 'Tax'),
  tax_notes: text(posted.tax_desc, 'Tax Description', 200),
  tax_account_id: id(posted.tax_ledger_account_id) || null,
});

/** What a bill and a schedule have in common, apart from their lines. The money core checks how it fits together. */
export const readTerms = (posted: Posted) => ({
  ...readTitle(posted),
  book_id: id(posted.balancesheet_id),
  ...readPenalty(posted),
  ...(flag(posted.tax_enabled) && readTax(posted)),
  settles_advances: Number(flag(posted.is_advanced_settlement)),
});
