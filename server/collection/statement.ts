import {
  MEMBER_WALLET_STATEMENT_DOWNLOAD_URL,
  MEMBER_WALLET_STATEMENT_LIST_URL,
} from '../../protocol/collection/wallet.ts';
import type { Period as Dates } from '../../protocol/dates.ts';
import { voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { sql } from '../core/database/sql.ts';
import { pdf, type Cell } from '../core/documents/documents.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { money } from '../money/amounts.ts';
import { rupeesCell } from '../money/documents.ts';
import { billingContactOf } from '../money/payers.ts';
import { modeName, moneyColors, receiptNumber } from '../money/receipt-records.ts';
import { balances, standings, type AsOf } from '../money/standing.ts';
import { Bills, type Voucher } from '../money/tables.ts';
import { periodText, readPeriod, selectOfUnit, unitAskedFor } from './receipt-queries.ts';

/** A deposit is listed, but it is neither debit nor credit: it pays no bill. */
type Entry = { id: number; date: string; name: string; amount: number; side: 'debit' | 'credit' | 'neutral' };

/** A unit's whole history, oldest first. Invoices have negative ids. */
function entriesOf(asOf: AsOf, unit_id: number): Entry[] {
  const { db } = asOf;
  const invoices = standings(asOf, sql`unit_id = ${unit_id} and ready_on != ''`).map((invoice): Entry => {
    const penalty = invoice.penalty ? ` with Rs ${money(invoice.penalty)} penalty` : '';
    const name = `Bill for ${db.get(Bills, invoice.bill_id).name}${penalty} (${invoice.number})`;
    return { id: -invoice.id, date: invoice.ready_on, name, amount: invoice.total, side: 'debit' };
  });
  const payments = db.all<Voucher>`select * from vouchers where ${selectOfUnit(unit_id, {})} order by id`.map(
    (voucher): Entry => {
      const { id, date, amount, kind, is_deposit } = voucher;
      const isRefund = kind === voucherKind.refund;
      const [ofWallet, ofDeposit] = isRefund ? ['Refund', 'Refund of the deposit'] : ['Payment', 'Deposit'];
      const name = `${is_deposit ? ofDeposit : ofWallet} ${receiptNumber(voucher)} by ${modeName(voucher)}`;
      const note = is_deposit && !isRefund ? ', not used for bills' : '';
      const sideOfWallet = isRefund ? 'debit' : 'credit';
      return { id, date, amount, side: is_deposit ? 'neutral' : sideOfWallet, name: name + note };
    },
  );
  return [...invoices, ...payments].toSorted((one, other) => one.date.localeCompare(other.date));
}

const sumOf = (entries: readonly Entry[], side: Entry['side']) =>
  entries.reduce((total, entry) => total + (entry.side === side ? entry.amount : 0), 0);

const owedBy = (entries: readonly Entry[]) => sumOf(entries, 'debit') - sumOf(entries, 'credit');

type StatementCall = MemberCall<Dates & { unit_id?: unknown }>;

function statementOf(call: StatementCall) {
  const unit_id = unitAskedFor(call, call.body.unit_id).id;
  const period = readPeriod(call.body);
  const { from = '', to } = period;
  const history = entriesOf(call, unit_id);
  const entries = history.filter(({ date }) => date >= from && (!to || date <= to));
  return { unit_id, period, entries, opening: owedBy(history.filter(({ date }) => date < from)) };
}

function list(call: StatementCall) {
  const { unit_id, entries } = statementOf(call);
  return {
    total: entries.length,
    transactions: entries.toReversed().map(({ id, date, name, amount, side }) => ({
      id,
      date,
      name,
      amount: money(amount),
      total_amount: money(amount),
      voucher_color: moneyColors[side],
    })),
    total_credit: money(sumOf(entries, 'credit')),
    total_debit: money(sumOf(entries, 'debit')),
    total_due: money(balances(call, unit_id).due),
    message: 'No bills or payments in this period.',
  };
}

function document(call: StatementCall) {
  const { db, society, today } = call;
  const { unit_id, period, entries, opening } = statementOf(call);
  const { show_number, billing_name } = billingContactOf(db, unit_id);
  const { due, balance, deposit, uncleared } = balances(call, unit_id);
  let owed = opening;
  const rows = entries.map((entry): Cell[] => {
    const { date, name, amount, side } = entry;
    owed += owedBy([entry]);
    const under = (column: Entry['side']) => (side === column ? rupeesCell(amount) : '');
    const text = side === 'neutral' ? `${name}: Rs ${money(amount)}` : name;
    return [{ date }, text, under('debit'), under('credit'), rupeesCell(owed)];
  });
  if (period.from) rows.unshift([{ date: period.from }, 'Opening balance', '', '', rupeesCell(opening)]);
  const debit = rupeesCell(sumOf(entries, 'debit'));
  const credit = rupeesCell(sumOf(entries, 'credit'));
  const totals = [{ Date: 'Total', Debit: debit, Credit: credit, Balance: rupeesCell(owed) }];
  const page = {
    society,
    title: 'Statement',
    facts: {
      Member: billing_name,
      Unit: show_number,
      Period: periodText(period),
      'Printed On': { date: today },
      'Total Due': rupeesCell(due),
      'In the Wallet': rupeesCell(balance),
      Deposit: deposit ? rupeesCell(deposit) : '',
      Uncleared: uncleared ? rupeesCell(uncleared) : '',
    },
    body: [
      { columns: ['Date', 'Particulars', 'Debit', 'Credit', 'Balance'], rows, totals },
      { text: "A positive balance is owed to the society; a negative one is in the member's favour." },
    ],
  };
  return { name: `${show_number}-statement.pdf`, bytes: pdf(page) };
}

for (const [role, rights] of [
  ['admin', { permission: adminMay.seeStatement }],
  ['user', {}],
] as const) {
  answer(role, MEMBER_WALLET_STATEMENT_LIST_URL, rights, list);
  answerDownload(role, MEMBER_WALLET_STATEMENT_DOWNLOAD_URL, rights, document);
}
