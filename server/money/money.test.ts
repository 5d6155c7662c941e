import assert from 'node:assert/strict';
import { test } from 'node:test';
import { paymentMode, priceType, voucherKind } from '../../protocol/money/kinds.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { Memberships, Units, type UnitRow } from '../core/society/records.ts';
import { amount, type MoneyWork } from './amounts.ts';
import { deleteBill, editBill, issueBill, type LineFields } from './bills.ts';
import { deleteAccount, deleteBook, saveAccount, setOpening } from './books.ts';
import { finishCheckout, markAsked, startCheckout } from './checkouts.ts';
import { chargesOf, editCharge, editInvoice } from './invoices.ts';
import { accountIdsOf, moneyDays } from './money.testing.ts';
import { decide, editReceipt, makePaid, receive, refund } from './payments.ts';
import { accountBalances, balanceSheet, incomeAndExpenditure } from './reports.ts';
import { Accounts, Allocations, BillLines, Bills, Vouchers } from './tables.ts';
import { accountTransactions, bookTransactions, cashBook, periodBalances } from './transactions.ts';
import { deleteVoucher, saveVoucher } from './vouchers.ts';

test('two months of three units, to the paisa', () => {
  const { db, a, b, c, book, account, members, on, cell, issue, pay, readWater, invoicesOf } = moneyDays();
  const expect = (...cells: string[]) => assert.deepEqual([a, b, c].map(cell), cells);
  const bank = (work: MoneyWork, paise: number) => ({ amount: paise, date: work.today, accountId: account.Bank });

  on('03-25', work => receive(work, a, bank(work, 1500_00)));
  on('03-26', work => receive(work, b, { ...bank(work, 2000_00), isDeposit: true }));
  expect('0/1500', '0/0', '0/0');
  issue('april');
  expect('0/350; 2', '1412.63/0; 1', '500/0; 1');
  const first = pay('04-08', b, 1000_00, { into: 'Cash' }).receipt_id!;
  expect('0/350; 2', '412.63/0; 1', '500/0; 1');
  const cheque = on('04-12', work => {
    const receipt = { ...bank(work, 550_00), isWaiting: true, details: { mode: paymentMode.cheque } };
    return makePaid(work, c, [invoicesOf(c)[0].id], { date: work.today, receipt }).receipt_id!;
  });
  expect('0/350; 2', '462.63/0; 1', '550/0; 1');
  on('04-28', work =>
    decide(work, db.get(Vouchers, cheque), { accountId: account.Bank, date: '2027-04-12', settle: true }),
  );
  expect('0/350; 2', '512.63/0; 1', '0/0; 2');
  issue('may');
  expect('0/350; 2,7', '512.63/0; 1,7', '500/0; 2,1');
  on('05-03', work => (readWater(work, a, 140.5), readWater(work, b, 120)));
  expect('751.25/0; 2,1', '1762.63/0; 1,1', '500/0; 2,1');
  pay('05-15', b, 2000_00, { waive: true });
  expect('766.28/0; 2,1', '0/337.37; 2,2', '510/0; 2,1');
  on('05-16', work => refund(work, b, bank(work, 300_00)));
  expect('766.28/0; 2,1', '0/37.37; 2,2', '510/0; 2,1');
  const { txn_id } = on('05-20', work => startCheckout(work, a, members.owner, { amount: 800_00 }));
  const success = { txn_ref: 'pay_1', transfer_kind: 'Card' };
  for (const outcome of ['failed', success, success, 'failed'] as const)
    on('05-20', work => finishCheckout(work, txn_id, outcome));
  expect('0/33.72; 2,2', '0/37.37; 2,2', '510/0; 2,1');
  const repairs = { kind: voucherKind.expense, from_id: account.Cash, to_id: account.Repairs, amount: 700_00 };
  on('05-21', work => saveVoucher(work, book, { ...repairs, date: work.today }));
  on('05-31', work => deleteVoucher(work, db.get(Vouchers, first)));
  expect('0/33.72; 2,2', '1012.63/0; 1,2', '510/0; 2,1');

  const amounts = (rows: { name: string; amount: number }[]) =>
    Object.fromEntries(rows.filter(row => row.amount).map(row => [row.name, row.amount / 100]));
  const period = { from: '2027-05-01', to: '2027-05-31' };
  const may = incomeAndExpenditure(db, book, period);
  assert.deepEqual(amounts(may.income), { Maintenance: 2650, Water: 151.25, 'Late Fees': 15.03 });
  assert.deepEqual(amounts(may.expenses), { Repairs: 700 });
  assert.equal(amounts(accountBalances(db, book, '2027-04-30')).Bank, 14_050);
  const { assets, liabilities, ...computed } = balanceSheet(db, book, '2027-05-31');
  assert.deepEqual(amounts(assets), { Cash: 300, Bank: 16_550 });
  assert.deepEqual(amounts(liabilities), { 'Sinking Fund': 10_150, 'Member Advances': 33.72, 'Member Deposits': 2000 });
  assert.deepEqual(computed, { surplus: 3666_28, openingDifference: 1000_00, otherBooks: 0 });

  type Listing = { rows: { kind: number; amount: number; direction: string }[]; totalIn: number; totalOut: number };
  const listed = ({ rows, totalIn, totalOut }: Listing) =>
    `${rows.map(row => `${row.kind} ${row.direction} ${row.amount / 100}`).join(', ')}; ${totalIn / 100}/${totalOut / 100}`;
  const ledger = (name: string) => listed(accountTransactions(db, book, period, db.get(Accounts, account[name])));
  assert.equal(
    listed(bookTransactions(db, book, period)),
    '1 out 700, 6 in 2366.28, 12 in 333.72, 14 out 300, 6 in 450; 2816.28/700',
  );
  assert.equal(ledger('Bank'), '9 in 2800, 14 out 300; 2800/300');
  assert.equal(ledger('Repairs'), '1 out 700; 0/700');
  assert.equal(ledger('Water'), '6 in 151.25; 151.25/0');
  assert.equal(ledger('Member Advances'), '6 out 2366.28, 9 in 2800, 14 out 300, 6 out 450; 2800/3116.28');
  assert.equal(listed(cashBook(db, book, period, [account.Bank])), '14 out 300; 2800/300');
  assert.equal(listed(cashBook(db, book, period, [account.Cash])), '1 out 700; 0/700');
  const [cashBox, bankBox] = periodBalances(db, book, period).map(({ opening, closing }) => [
    opening / 100,
    closing / 100,
  ]);
  assert.deepEqual(
    [cashBox, bankBox],
    [
      [1000, 300],
      [14_050, 16_550],
    ],
  );
});

test('amounts are read as plain rupees with at most two decimals', () => {
  const read = { '1200': 1200_00, '12.5': 12_50, '.05': 5, '7.': 7_00, '1.100': 1_10, '': 0 };
  for (const [typed, paise] of Object.entries(read)) assert.equal(amount(typed), paise);
  assert.equal(amount(0.1 + 0.2), 30);
  assert.equal(amount('-5', 'Opening', { isSigned: true }), -5_00);
  for (const typed of ['-1', '1,200', '1e9', '0x10', '1.005', '.', '-', 'Infinity', '9'.repeat(12), {}, 1e21])
    assert.throws(() => amount(typed, 'Fee'), /Fee/, String(typed));
});

test('a bill goes to units with a member or closed ones, and needs the area where a line does', () => {
  const { db, a, b, c, home, wingA, members, issue, shown, invoicesOf, on, bills } = moneyDays();
  const [extra, empty] = [3, 4].map(position =>
    db.get(Units, db.insert(Units, { society_id: home.id, wing_id: wingA.id, position, number: `10${position + 1}` })),
  );
  db.insert(ExtraUnits, { unit_id: extra.id, membership_id: members.owner.id });
  db.update(Units, a.id, { sq_feet: 0 });
  assert.throws(() => issue('april'), /area.*A 101\.$/);

  db.update(Units, a.id, { sq_feet: 600 });
  const all = [a, b, c, extra, empty].map(({ id }) => id);
  const { unitIds, leftOut, withoutMember } = on('04-01', work =>
    issueBill(work, { ...bills.april, tax_rate: 18_00 }, all),
  );
  assert.deepEqual([unitIds, leftOut, withoutMember], [[a.id, b.id, c.id], ['A 104'], 1]);
  assert.deepEqual(shown(b), ['Maintenance 1200', 'Sinking Fund 212.63', 'Tax (18%) 254.27']);
  assert.deepEqual(shown(c), ['Maintenance 500', 'Tax (18%) 90']);

  db.delete(Memberships, members.tenant.id);
  assert.deepEqual([invoicesOf(b)[0].payer_name, invoicesOf(b)[0].number], ['Tara Rao', 'A 102/2']);
});

test("a bill's edit reaches only what changed, and leaves a unit's own lines and an amount that was set by hand", () => {
  const { db, a, b, c, account, line, on, issue, pay, cell, shown, invoicesOf } = moneyDays();
  const { id: bill_id } = issue('april').bill;
  pay('04-05', a, 1150_00);
  const [maintenance, fund] = chargesOf(db, invoicesOf(b)[0].id);
  const parking = { name: 'Parking', type: priceType.fixed, account_id: account.Parking, amount: 100_00 };
  on('04-06', work => editInvoice(work, invoicesOf(b)[0], [{ ...maintenance, amount: 900_00 }, fund, parking]));
  const edit = (changes: Parameters<typeof editBill>[2]) =>
    on('04-20', work => editBill(work, db.get(Bills, bill_id), changes));
  const [first, second] = db.findAll(BillLines, { bill_id });

  const allocations = db.findAll(Allocations, {});
  edit({ due_date: '2027-04-02', lines: [{ ...first, name: 'Upkeep' }, second] });
  assert.deepEqual(db.findAll(Allocations, {}), allocations);
  assert.deepEqual([cell(a), cell(c)], ['0/0; 2', '550/0; 1']);
  assert.deepEqual(shown(b), ['Upkeep 900', 'Sinking Fund 212.63', 'Parking 100']);

  const upkeep = { ...first, owner_price: 800_00, rented_price: 1300_00, closed_price: 0 };
  const { setByHand } = edit({ lines: [upkeep, line('Water', priceType.fixed, 30_00, 40_00, 0)] });
  assert.deepEqual(setByHand, ['A 102']);
  assert.deepEqual([a, b, c].map(cell), ['0/320; 2', '1090/0; 1', '0/0']);
  assert.deepEqual(shown(b), ['Maintenance 900', 'Parking 100', 'Water 40']);
  // The price is mistyped as just what was set by hand, and set back.
  const [, water] = db.findAll(BillLines, { bill_id });
  for (const rented_price of [900_00, 1300_00]) edit({ lines: [{ ...upkeep, rented_price }, water] });
  assert.deepEqual(shown(b), ['Maintenance 900', 'Parking 100', 'Water 40']);
  // Set back to the bill's price by hand, it follows the next one.
  on('04-20', work => editCharge(work, chargesOf(db, invoicesOf(b)[0].id)[0], { amount: 1300_00 }));
  edit({ lines: [{ ...upkeep, rented_price: 1400_00 }, water] });
  assert.deepEqual(shown(b), ['Maintenance 1400', 'Parking 100', 'Water 40']);

  on('04-21', work => deleteBill(work, db.get(Bills, bill_id)));
  assert.equal(cell(a), '0/1150');
});

test('a metered price that is mistyped as 0 and set back keeps the readings', () => {
  const { db, a, on, cell, issue, readWater } = moneyDays();
  const { id: bill_id } = issue('may').bill;
  on('05-03', work => readWater(work, a, 140));
  const [upkeep, water] = db.findAll(BillLines, { bill_id });
  const reprice = (owner_price: number) =>
    on('05-03', work => editBill(work, db.get(Bills, bill_id), { lines: [upkeep, { ...water, owner_price }] }));
  reprice(0);
  assert.equal(cell(a), '1000/0; 1');
  reprice(2_50);
  assert.equal(cell(a), '1100/0; 1');
});

test('a line that an edit prices by area needs the area too, unless the member has left', () => {
  const { db, a, members, bills, on, shown } = moneyDays();
  db.update(Units, a.id, { sq_feet: 0 });
  const { bill } = on('04-01', work => issueBill(work, { ...bills.april, lines: [bills.april.lines[0]] }, [a.id]));
  const [stored] = db.findAll(BillLines, {});
  const changed = { ...stored, type: priceType.byArea, owner_price: 2_00 };
  const edit = (lines: LineFields[]) => on('04-02', work => editBill(work, bill, { lines }));
  for (const lines of [[changed], [stored, { ...changed, id: undefined }]])
    assert.throws(() => edit(lines), /area.*A 101\.$/);

  db.delete(Memberships, members.owner.id);
  assert.deepEqual([edit([changed]).leftOut, shown(a)], [['A 101'], ['Maintenance 1000']]);
});

test('an invoice owes nothing until its readings are complete, and then leaves a week to pay', () => {
  const { a, on, issue, readWater, cell, invoicesOf } = moneyDays();
  issue('may');
  on('05-18', work => readWater(work, a, 140, null));
  assert.equal(cell(a), '0/0; 3');
  assert.throws(() => on('05-20', work => readWater(work, a, 140, 150)), /below the previous/);
  on('05-20', work => readWater(work, a, 140));
  // An advance pays it on that day, and changes no earlier month of the books.
  assert.equal(invoicesOf(a)[0].ready_on, '2027-05-20');
  const dues = ['05-27', '05-28'].map(day => on(day, () => cell(a)));
  assert.deepEqual(dues, ['1100/0; 1', '1122/0; 1']);
});

test('a recurring penalty steps up on the first late day, and on the day after each of its periods', () => {
  const { c, on, issue, invoicesOf } = moneyDays();
  issue('april');
  const penalties = ['04-10', '04-11', '04-25', '04-26'].map(day => on(day, () => invoicesOf(c)[0].penalty));
  assert.deepEqual(penalties, [0, 50_00, 50_00, 100_00]);
});

test('a penalty that is excluded with an uncleared cheque returns to the wallet that has paid it meanwhile', () => {
  for (const [wallet, accepted] of [
    [520_00, '0/520; 2'],
    [600_00, '0/600; 2'],
  ] as const) {
    const { db, c, account, on, issue, cell, invoicesOf } = moneyDays();
    const payment = { date: '2027-04-12', accountId: account.Bank };
    issue('april');
    const receipt = { ...payment, amount: 500_00, isWaiting: true };
    const cheque = on('04-12', work => makePaid(work, c, [invoicesOf(c)[0].id], { ...payment, waive: true, receipt }));
    on('04-13', work => receive(work, c, { ...payment, amount: wallet }));
    on('04-28', work => decide(work, db.get(Vouchers, cheque.receipt_id!), { ...payment, settle: true }));
    assert.equal(cell(c), accepted);
  }
});

test("a receipt's new date or amount changes what it has paid, and the penalty with it", () => {
  const { db, c, account, on, issue, pay, cell, invoicesOf } = moneyDays();
  issue('april');
  const id = pay('04-27', c, 550_00).receipt_id!;
  assert.equal(cell(c), '50/0; 1');
  const edit = (paise: number, day: string) =>
    on('04-27', work =>
      editReceipt(work, db.get(Vouchers, id), { amount: paise, date: `2027-${day}`, accountId: account.Cash }),
    );
  edit(550_00, '04-09');
  assert.equal(cell(c), '0/50; 2');
  edit(500_00, '04-11');
  assert.equal(cell(c), '50/0; 1');
  on('04-28', work => makePaid(work, c, [invoicesOf(c)[0].id], { date: work.today, waive: true }));
  assert.equal(cell(c), '0/0; 2');
});

test('an abandoned checkout holds its account and book only while its payment may still arrive', () => {
  for (const what of ['account', 'book']) {
    const { db, a, book, account, members, on } = moneyDays();
    on('04-01', work => setOpening(work, db.get(Accounts, account.Bank), 0));
    const checkout = on('04-01', work => startCheckout(work, a, members.owner, { amount: 800_00, order_ref: 'o1' }));
    const remove = (work: MoneyWork) =>
      what === 'book' ? deleteBook(work, book) : deleteAccount(work, db.get(Accounts, account.Bank));
    assert.throws(() => on('04-06', remove), /online payment/, what);
    on('04-06', work => markAsked(work, checkout));
    on('04-06', remove);
    assert.equal(db.find(Accounts, { id: account.Bank }), undefined, what);
  }
});

test('what would break the books is refused', () => {
  const { db, a, b, c, book, account, addBook, on, issue, pay, invoicesOf } = moneyDays();
  const otherBook = addBook('Repairs');
  const other = accountIdsOf(db, otherBook);
  issue('april');
  const receipt = db.get(Vouchers, pay('04-05', a, 2000_00).receipt_id!);
  const payment = { amount: 100_00, date: '2027-04-06', accountId: account.Bank };
  on('04-06', work => refund(work, a, payment));
  on('04-06', work => receive(work, b, { ...payment, accountId: undefined, isWaiting: true }));
  const idsOf = (unit: UnitRow) => invoicesOf(unit).map(({ id }) => id);
  const accountOf = (name: string) => db.get(Accounts, account[name]);
  const expense = {
    kind: voucherKind.expense,
    from_id: account.Cash,
    to_id: account.Repairs,
    amount: 1,
    date: '2027-04-06',
  };
  const expenseId = on('04-06', work => saveVoucher(work, book, expense));
  const moved = { ...expense, from_id: other.Cash, to_id: other.Repairs };
  const { date } = payment;
  const deposits = accountOf('Fixed Deposits');

  const cases: [RegExp, (work: MoneyWork) => unknown][] = [
    [/more than 0/, work => receive(work, a, { ...payment, amount: 0 })],
    [/future/, work => receive(work, a, { ...payment, date: '2027-04-07' })],
    [/cash or bank/, work => receive(work, a, { ...payment, accountId: account.Water })],
    [/Nothing is due/, work => makePaid(work, a, idsOf(a), { date, receipt: payment })],
    [/Nothing is due/, work => makePaid(work, a, idsOf(c), { date, receipt: payment })],
    [/waiting/, work => makePaid(work, b, idsOf(b), { date, receipt: payment })],
    [/Ledger Account/, work => makePaid(work, c, idsOf(c), { date })],
    [/accepted already/, work => decide(work, receipt, { reason: 'No' })],
    [/At most Rs 750.00/, work => refund(work, a, { ...payment, amount: 750_01 })],
    [/At most Rs 0.00/, work => refund(work, a, { ...payment, date: '2027-04-04' })],
    [/At most Rs 0.00/, work => refund(work, a, { ...payment, accountId: other.Bank })],
    [/refund/, work => deleteVoucher(work, receipt)],
    [/refund/, work => editReceipt(work, receipt, payment)],
    [/stays in its balance sheet/, work => editReceipt(work, receipt, { ...receipt, accountId: other.Bank })],
    [/Paid To/, work => saveVoucher(work, book, { ...expense, to_id: other.Repairs })],
    [/Paid To/, work => saveVoucher(work, book, { ...expense, to_id: account['Member Advances'] })],
    [/Paid From/, work => saveVoucher(work, book, { ...expense, from_id: account.Water })],
    [/by hand/, work => saveVoucher(work, book, { ...expense, kind: voucherKind.receipt })],
    [/keeps its kind and its balance sheet/, work => saveVoucher(work, otherBook, moved, db.get(Vouchers, expenseId))],
    [/no opening/, work => setOpening(work, accountOf('Member Deposits'), 1)],
    [/in use/, work => saveAccount(work, book, { ...accountOf('Bank'), group_id: 42 }, accountOf('Bank'))],
    [/built in/, work => deleteAccount(work, accountOf('Tax Payable'))],
    [/entries or bills/, work => deleteAccount(work, accountOf('Late Fees'))],
    [/opening balance/, work => (setOpening(work, deposits, 1), deleteAccount(work, accountOf('Fixed Deposits')))],
    [/bills or members' receipts/, work => deleteBook(work, book)],
    [/refer to it/, work => work.db.delete(Units, c.id)],
  ];
  for (const [message, operation] of cases) assert.throws(() => on('04-06', operation), message);
});
