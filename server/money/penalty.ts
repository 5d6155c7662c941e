import { addDays } from '../../protocol/dates.ts';
import { penaltyType } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { migration } from '../core/database/schema.ts';
import { sql, when } from '../core/database/sql.ts';
import { earliest, latest, percentOf, totalOf } from './amounts.ts';
import { isOpen, isReceipt, isRefund, isUnspent, isWaiting, standings, type AsOf, type Standing } from './standing.ts';
import { Invoices, type Invoice } from './tables.ts';

export type Dated = { date: string; amount: number };
/** Charges and tax, when they were due, and what has paid them. */
type Asked = Invoice & { amount: number; dues: Dated[]; payments: Dated[] };

/** A plain loop, for it runs thousands of times where an old bill has a penalty every day. */
function sumBefore(day: string, rows: readonly Dated[]) {
  let total = 0;
  for (const { date, amount } of rows) if (date < day) total += amount;
  return total;
}
/** Sorts after the day and before the next one. */
const endOf = (day: string) => `${day} end`;
const unpaidOn = (day: string, { dues, payments }: Asked) =>
  Math.max(sumBefore(day, dues) - sumBefore(day, payments), 0);

/**
 * What is lacking of each invoice on the morning of a day. Together it is what the unit is behind: all that was due by then
 * less all that it had given, wherever that lies and whatever it has paid. The latest invoices lack it first.
 */
function lackingOn(day: string, asked: readonly Asked[], due: readonly Dated[], given: readonly Dated[]) {
  let behind = Math.max(sumBefore(day, due) - sumBefore(day, given), 0);
  const lacking = asked.map(() => 0);
  for (let at = asked.length - 1; behind > 0 && at >= 0; at--) {
    lacking[at] = Math.min(unpaidOn(day, asked[at]), behind);
    behind -= lacking[at];
  }
  return lacking;
}

/**
 * What a unit has given for its bills. Money that has paid a penalty pays no bill as well. But no penalty may cause another:
 * where the bills lack no more than that money, it was for them.
 */
function givenForBills(asked: readonly Asked[], due: readonly Dated[], given: readonly Dated[]): Dated[] {
  const forBills = [...given];
  if (!asked.some(({ paid, amount }) => paid > amount)) return forBills;
  // A bill can be made later than it is dated.
  const issuedOn = ({ ready_on, created_at }: Asked) => latest(ready_on, created_at.slice(0, 10));
  const issued = asked.map(bill => ({ date: issuedOn(bill), amount: bill.amount }));
  // Until then, the money that pays it lies in the wallet.
  const payments = asked.flatMap(bill =>
    bill.payments.map(({ date, amount }) => ({ date: latest(date, issuedOn(bill)), amount })),
  );
  const penaltiesPaidBefore = (day: string) =>
    asked.reduce((total, bill) => total + Math.max(sumBefore(day, bill.payments) - bill.amount, 0), 0);
  /** How much of the money that has paid penalties is known to have been for them, or for bills. */
  let decided = 0;
  for (const date of [...new Set([...due, ...payments].map(one => one.date))].toSorted()) {
    const evening = endOf(date);
    const undecided = penaltiesPaidBefore(evening) - decided;
    if (!undecided) continue;
    const surelyForBills = sumBefore(evening, forBills) - undecided;
    let needed = Math.max(sumBefore(evening, due) - surelyForBills, 0);
    const wasBehind = sumBefore(date, forBills) < sumBefore(date, due);
    if (wasBehind) {
      // Whoever catches up means all bills until the latest that they have begun to pay. And the next one, too, where more than
      // this money lies in the wallet.
      const begun = asked.filter(bill => sumBefore(evening, bill.payments));
      const meant = sumBefore(endOf(latest(...begun.map(issuedOn))), issued);
      const inWallet = sumBefore(evening, given) - sumBefore(evening, payments);
      const neededInAll = inWallet > undecided ? undecided : Math.max(meant - surelyForBills, 0);
      // What is not due yet may still come in time.
      if (neededInAll > undecided && needed <= undecided) continue;
      needed = neededInAll;
    }
    // Whoever has caught up, and lacks nothing, meant the penalties. For anybody else the next bills may need this money.
    const isSpent = needed > undecided || (wasBehind && !needed);
    if (isSpent) forBills.push({ date, amount: -undecided });
    decided += isSpent ? undecided : needed;
  }
  return forBills;
}

/**
 * The penalties of each invoice until a day. One falls on the first late day, and on each `penalty_days` after it: the fixed
 * amount, or the percentage, of what is lacking that morning. So no penalty causes another, and each rupee counts once.
 */
function penaltiesOf(asked: readonly Asked[], given: readonly Dated[], until: string) {
  const due = asked.flatMap(({ dues }) => dues);
  const forBills = givenForBills(asked, due, given);
  const lackingByDay = new Map<string, number[]>();
  return asked.map((invoice, at) => {
    const { due_date, penalty_type, penalty_value, penalty_days } = invoice;
    const penalties: Dated[] = [];
    if (!penalty_type) return { ...invoice, penalties };
    let day = addDays(due_date, 1);
    while (day <= until && unpaidOn(day, invoice)) {
      if (!lackingByDay.has(day)) lackingByDay.set(day, lackingOn(day, asked, due, forBills));
      const lacking = lackingByDay.get(day)![at];
      const amount = penalty_type === penaltyType.fixed ? penalty_value : percentOf(lacking, penalty_value);
      if (lacking) penalties.push({ date: day, amount });
      if (!penalty_days) break;
      day = addDays(day, penalty_days);
    }
    return { ...invoice, penalties };
  });
}

/** The invoices of a unit that are ready, each with its penalties until a day. */
export function invoicesWithPenalties(db: ReadOnlyDatabase, unit_id: number, until: string) {
  const invoices = db.all<Invoice>`
    select * from invoices where unit_id = +${unit_id} and ready_on != '' order by due_date, id`;
  if (!invoices.some(({ due_date, penalty, waived }) => due_date < until || penalty || waived < 0)) return [];
  const payments = Map.groupBy(
    db.all<Dated & { invoice_id: number }>`
      select invoice_id, allocations.date, amount from invoices join allocations on invoice_id = invoices.id
      where unit_id = +${unit_id}`,
    ({ invoice_id }) => invoice_id,
  );
  const asked = invoices.map(invoice => {
    const { id, due_date, first_due, first_amount, total, penalty } = invoice;
    const amount = total - penalty;
    const first = first_due ? Math.min(first_amount || amount, amount) : 0;
    const dues = [
      { date: earliest(first_due, due_date), amount: first },
      { date: due_date, amount: amount - first },
    ];
    return { ...invoice, amount, dues, payments: payments.get(id) ?? [] };
  });
  const given = db.all<Dated>`
    select date, iif(${isRefund}, -amount, amount) as amount from vouchers
    where unit_id = ${unit_id} and not is_deposit and (${isReceipt} or ${isRefund})`;
  return penaltiesOf(asked, given, until);
}

/** A unit's invoices as they stood on the day of a payment that is entered later. */
export function standingsOn(asOf: AsOf, unit_id: number, day: string): Standing[] {
  const rows = new Map(invoicesWithPenalties(asOf.db, unit_id, asOf.today).map(invoice => [invoice.id, invoice]));
  return standings(asOf, sql`unit_id = ${unit_id}`).map(invoice => {
    const { penalties = [], payments = [] } = rows.get(invoice.id) ?? {};
    const lastDay = latest(day, ...payments.map(({ date }) => date));
    const penalty = Math.max(totalOf(penalties.filter(({ date }) => date <= lastDay)) - invoice.waived, 0);
    const due = Math.max(invoice.due - invoice.penalty + penalty, 0);
    return { ...invoice, penalty, due, penaltyDue: Math.min(invoice.penaltyDue, due) };
  });
}

/** What was due on a day, on all of a unit's bills or on one. */
export function dueOn(asOf: AsOf, unit_id: number, day: string, invoice_id?: number) {
  const invoices = standingsOn(asOf, unit_id, day);
  const asked = invoice_id === undefined ? invoices : invoices.filter(({ id }) => id === invoice_id);
  return asked.reduce((total, { due }) => total + due, 0);
}

/**
 * The units whose waiting payments and wallet cover all their open bills, so that nobody need remind them; those without
 * any are left out. A penalty counts as it was when the last of that money came.
 */
export function unitsThatHavePaid(asOf: AsOf, society_id: number, unit_id = 0) {
  const payers = asOf.db.all<{ unit_id: number; held: number; heldOn: string }>`
    select unit_id, sum(amount - used) as held, max(date) as heldOn from vouchers
    where society_id = ${society_id} ${when(unit_id, sql`and unit_id = ${unit_id}`)}
      and (${isWaiting} or (${isUnspent} and not is_deposit)) group by unit_id
    having held >= (select sum(max(total - penalty - paid, 0)) from invoices
      where invoices.unit_id = vouchers.unit_id and ${isOpen})`;
  return payers.flatMap(({ unit_id, held, heldOn }) => (held >= dueOn(asOf, unit_id, heldOn) ? unit_id : []));
}

// The last one does their work, too. Their names stay, for databases that have had them.
migration('2026-12-28 penalties of paid bills stay', {});
migration('2026-12-28 what pays a penalty pays no bill', {});
migration('2026-12-29 whoever always pays late has the same penalty', {});
migration('2026-12-30 a penalty is what each bill has by itself', {
  /** Closed months stay as they are, so whatever bills were paid by an older rule keep its penalties. */
  run(db) {
    // No old penalty stays on a bill without one.
    db.run`update invoices set waived = 0 where waived < 0 and penalty_type = ${penaltyType.none}`;
    // Where the society is, the day may have begun already, and this machine's clock may be behind. No penalty falls on a
    // paid bill after its payment.
    const tomorrow = db.value<string>`select max(date('now', '+1 day'), coalesce(max(date), '')) from vouchers`!;
    for (const { unit_id } of db.all<Invoice>`select distinct unit_id from invoices`)
      for (const { id, paid, amount, penalty, penalties, waived } of invoicesWithPenalties(db, unit_id, tomorrow))
        if (paid >= amount && Math.max(totalOf(penalties) - waived, 0) !== penalty)
          db.update(Invoices, id, { waived: totalOf(penalties) - penalty });
  },
});
