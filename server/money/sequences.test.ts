import assert from 'node:assert/strict';
import { test } from 'node:test';
import { penaltyType, priceType, voucherKind } from '../../protocol/money/kinds.ts';
import { sql } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import type { MoneyWork } from './amounts.ts';
import { createInvoice, deleteBill, editBill, issueBill, proposedCharges } from './bills.ts';
import { billableAccountsOf } from './books.ts';
import { finishCheckout, startCheckout } from './checkouts.ts';
import { chargesOf, deleteInvoice, editCharge, editInvoice } from './invoices.ts';
import { accountIdsOf, checkInvariants, moneyServer } from './money.testing.ts';
import { decide, editReceipt, makePaid, receive, refund } from './payments.ts';
import { balances, standings } from './standing.ts';
import { BillLines, Bills, Checkouts, InvoiceLines, Invoices, Vouchers } from './tables.ts';
import { deleteVoucher, saveVoucher } from './vouchers.ts';

const dayAfter = (days: number) => new Date(Date.UTC(2027, 3, 1 + days)).toISOString().slice(0, 10);

function runSequence(seed: number) {
  let state = seed * 7919;
  const below = (limit: number) => Math.floor(((state = (state * 48_271) % 2_147_483_647) / 2_147_483_647) * limit);
  function any<Item>(items: readonly Item[]): Item {
    if (!items.length) throw new Refusal('There is nothing to choose yet.');
    return items[below(items.length)];
  }
  const coin = () => below(2) === 0;

  const server = moneyServer();
  const { db, a, b, c, members } = server;
  const books = [server.book, server.addBook('Repairs')].map(book => ({ book, account: accountIdsOf(db, book) }));
  const units = [a, b, c];
  let day = 0;
  const recently = () => dayAfter(day - below(12));
  const payment = () => ({
    amount: 1 + below(2000_00),
    date: recently(),
    accountId: any(books).account[any(['Cash', 'Bank'])],
  });
  function lineIn(book_id: number) {
    const name = any(['Maintenance', 'Water', 'Sinking Fund']);
    const type = any([priceType.fixed, priceType.fixed, priceType.byArea, priceType.metered]);
    const price = () => (type === priceType.fixed ? below(900_00) : below(99_00) / 100);
    const account_id = any(billableAccountsOf(db, book_id)).id;
    return { name, type, account_id, owner_price: price(), rented_price: price(), closed_price: price() };
  }

  const issue = (work: MoneyWork) => {
    const { book, account } = any(books);
    const penalty = {
      penalty_type: any(Object.values(penaltyType)),
      penalty_value: 1 + below(30_00),
      penalty_days: any([0, 5]),
    };
    const dates = { invoice_date: recently(), due_date: dayAfter(day + below(10)) };
    const head = {
      ...server.bills.april,
      ...penalty,
      ...dates,
      book_id: book.id,
      penalty_account_id: account['Late Fees'],
    };
    const more = { tax_rate: any([0, 18_00]), settles_advances: below(2), lines: [lineIn(book.id), lineIn(book.id)] };
    return issueBill(
      work,
      { ...head, ...more },
      units.map(({ id }) => id),
    );
  };
  const pay = (work: MoneyWork) => {
    const unit = any(units);
    const ids = db.findAll(Invoices, { unit_id: unit.id }).map(({ id }) => id);
    const receipt = below(5) ? { ...payment(), isWaiting: !below(8) } : undefined;
    return makePaid(
      work,
      unit,
      ids.filter(() => below(4)),
      { date: recently(), waive: !below(3), receipt },
    );
  };
  const read = (work: MoneyWork) =>
    editCharge(work, any(db.findAll(InvoiceLines, { type: priceType.metered })), {
      previous_reading: below(6) ? 5 : null,
      current_reading: below(900) / 4,
    });
  const operations: ((work: MoneyWork) => unknown)[] = [
    issue,
    issue,
    pay,
    pay,
    pay,
    pay,
    read,
    read,
    work => receive(work, any(units), { ...payment(), isDeposit: !below(4) }),
    work =>
      decide(
        work,
        any(db.findAll(Vouchers, { status: 1 })),
        below(4) ? { ...payment(), settle: coin() } : { reason: 'Bounced' },
      ),
    work => refund(work, any(units), { ...payment(), amount: 1 + below(200_00) }, !below(3)),
    work => editReceipt(work, any(db.findAll(Vouchers, { kind: voucherKind.receipt })), payment()),
    work => deleteVoucher(work, any(db.findAll(Vouchers, {}))),
    work => startCheckout(work, a, members.owner, payment()),
    work =>
      finishCheckout(
        work,
        any(db.findAll(Checkouts, {})).txn_id,
        below(4) ? { txn_ref: '', transfer_kind: 'Card' } : 'failed',
      ),
    work => {
      const { book, account } = any(books);
      const { amount, date } = payment();
      return saveVoucher(work, book, {
        kind: voucherKind.expense,
        from_id: account.Cash,
        to_id: account[any(['Repairs', 'Tax Payable'])],
        amount,
        date,
      });
    },
    work => {
      const bill = any(db.findAll(Bills, {}));
      const lines = db.findAll(BillLines, { bill_id: bill.id }).filter(() => below(4));
      const changed = lines.map(line =>
        coin() ? line : { ...line, owner_price: line.owner_price >> 1, rented_price: line.closed_price },
      );
      return editBill(work, bill, {
        due_date: recently(),
        lines: coin() ? changed : [...changed, lineIn(bill.book_id)],
      });
    },
    work => {
      const invoice = any(db.findAll(Invoices, {}));
      return editInvoice(
        work,
        invoice,
        chargesOf(db, invoice.id).map(charge => ({ ...charge, amount: below(600_00) })),
      );
    },
    work => {
      const [bill, unit] = [any(db.findAll(Bills, {})), any(units)];
      return createInvoice(work, bill, unit.id, proposedCharges(db, bill, unit.id));
    },
    work =>
      below(3) ? deleteInvoice(work, any(db.findAll(Invoices, {}))) : deleteBill(work, any(db.findAll(Bills, {}))),
  ];

  /** Changes of something that is there, each with its undoing. */
  const undoable: (() => [change: (work: MoneyWork) => unknown, undo: (work: MoneyWork) => unknown])[] = [
    () => {
      const { id, due_date, penalty_type, penalty_value } = any(db.findAll(Bills, {}));
      const lines = db.findAll(BillLines, { bill_id: id });
      const raised = lines.map(line => ({ ...line, owner_price: below(900_00), rented_price: below(900_00) }));
      const penalty = { penalty_type: any(Object.values(penaltyType)), penalty_value: 1 + below(30_00) };
      const changes = any([{ due_date: dayAfter(day + below(20) - 10) }, penalty, { lines: raised }]);
      const edit = (given: object) => (work: MoneyWork) => editBill(work, db.get(Bills, id), given);
      return [edit(changes), edit({ due_date, penalty_type, penalty_value, lines })];
    },
    () => {
      const invoice = any(db.findAll(Invoices, {}));
      const charges = chargesOf(db, invoice.id);
      const edit = (given: typeof charges) => (work: MoneyWork) => editInvoice(work, invoice, given);
      return [edit(charges.map(charge => ({ ...charge, amount: below(900_00) }))), edit(charges)];
    },
    () => {
      const { id, amount, date, to_id } = any(db.findAll(Vouchers, { kind: voucherKind.receipt }));
      const fields = { amount, date, accountId: to_id! };
      const edit = (given: object) => (work: MoneyWork) =>
        editReceipt(work, db.get(Vouchers, id), { ...fields, ...given });
      return [edit(any([{ amount: 1 + below(2000_00) }, { date: recently() }])), edit({})];
    },
  ];
  const figures = () => {
    const invoices = standings(server.asOf(), sql`true`).map(({ id, due, penalty }) => ({ id, due, penalty }));
    const wallets = units.map(({ id }) => balances(server.asOf(), id).balance);
    return { invoices: invoices.toSorted((one, other) => one.id - other.id), wallets };
  };
  /** What each receipt has paid on each invoice. */
  const payments = () =>
    new Map(
      db.all<{ pair: string; amount: number }>`
        select receipt_id || ' ' || invoice_id as pair, sum(amount) as amount from allocations group by 1`.map(
        ({ pair, amount }) => [pair, amount],
      ),
    );

  /** What is undone on the same day leaves no trace, unless money that it freed has paid another bill. */
  function undoOne() {
    const [before, paid] = [figures(), payments()];
    const [change, undo] = any(undoable)();
    server.transaction(work => void change(work));
    checkInvariants(server);
    server.transaction(work => void undo(work));
    const hasMoved = [...payments()].some(([pair, amount]) => amount > (paid.get(pair) ?? 0));
    if (!hasMoved) assert.deepEqual(figures(), before);
  }

  for (let step = 0; step < 60; step++) {
    server.on(dayAfter((day += below(4))));
    try {
      if (below(3)) server.transaction(work => void any(operations)(work));
      else undoOne();
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
    }
    checkInvariants(server);
  }
  server.close();
}

test('the books hold after every step of random sequences; MONEY_SEQUENCES runs more of them', () => {
  for (let seed = 1; seed <= Number(process.env.MONEY_SEQUENCES ?? 25); seed++) {
    try {
      runSequence(seed);
    } catch (cause) {
      throw new Error(`The sequence with seed ${seed} failed.`, { cause });
    }
  }
});
