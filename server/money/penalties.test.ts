import assert from 'node:assert/strict';
import { test } from 'node:test';
import { penaltyType, priceType } from '../../protocol/money/kinds.ts';
import type { MoneyWork } from './amounts.ts';
import { editBill, issueBill } from './bills.ts';
import { chargesOf, editCharge } from './invoices.ts';
import { moneyDays } from './money.testing.ts';
import { editReceipt, makePaid, receive } from './payments.ts';
import { openInvoicesOf } from './standing.ts';
import { BillLines, Bills, Invoices, Vouchers } from './tables.ts';
import { deleteVoucher } from './vouchers.ts';

/** Of the payment for a month's bills: the month and day, and the rupees. */
type Payment = (month: number) => [month: number, day: number, rupees: number];
type Options = { bills?: number[]; isForOldest?: boolean };

/** What is owed after a year's `bills`, each due on the 10th, with a penalty of 50 once. */
function owedAfterYear(paymentFor: Payment, { bills = [1000], isForOldest }: Options = {}) {
  const { a, account, bills: terms, line, on, cell } = moneyDays();
  const dayOf = (month: number, day: number) => [month, day].map(part => String(part).padStart(2, '0')).join('-');
  const steps = Array.from({ length: 12 }, (_, at) => at + 1).flatMap(month => {
    const [invoice_date, due_date] = [1, 10].map(day => `2027-${dayOf(month, day)}`);
    const issue = (work: MoneyWork) => {
      for (const rupees of bills) {
        const lines = [line('Maintenance', priceType.fixed, rupees * 100)];
        issueBill(work, { ...terms.april, penalty_days: 0, invoice_date, due_date, lines }, [a.id]);
      }
    };
    const [paidIn, day, rupees] = paymentFor(month);
    const pay = (work: MoneyWork) => {
      const receipt = { amount: rupees * 100, date: work.today, accountId: account.Bank };
      const oldest = openInvoicesOf(work, a.id)
        .slice(0, 1)
        .map(({ id }) => id);
      if (isForOldest && oldest.length) makePaid(work, a, oldest, { date: work.today, receipt });
      else receive(work, a, receipt);
    };
    return [
      { day: dayOf(month, 1), step: issue },
      { day: dayOf(paidIn, day), step: pay },
    ];
  });
  for (const { day, step } of steps.toSorted((one, other) => one.day.localeCompare(other.day))) on(day, step);
  return on('12-31', () => cell(a)).split(';')[0];
}

test('each late payment costs one penalty, and no penalty causes another', () => {
  const late =
    (lateMonths: number[], rupees = 1000) =>
    (otherwise: (month: number) => [number, number]): Payment =>
    month => [...(lateMonths.includes(month) ? ([month, 12] as const) : otherwise(month)), rupees];
  const onThe5th = (month: number): [number, number] => [month, 5];
  const onThe28thBefore = (month: number): [number, number] => [month - 1, 28];
  const lapse = new Map<number, ReturnType<Payment>>([
    [1, [2, 5, 1500]],
    [2, [2, 12, 500]],
  ]);
  const twoBillsOldestFirst = { bills: [1000, 100], isForOldest: true };
  const stories: [what: string, owed: string, ...Parameters<typeof owedAfterYear>][] = [
    ['late once, then on the 5th', '50/0', late([1])(onThe5th)],
    ['late once, then on the 28th before', '50/0', late([1])(onThe28thBefore)],
    ['the same, with a penalty as high as the bill', '50/0', late([1], 50)(onThe28thBefore), { bills: [50] }],
    ['late twice, else on the 5th', '100/0', late([1, 6])(onThe5th)],
    ['late twice, else on the 28th before', '100/0', late([1, 6])(onThe28thBefore)],
    ['each time with "Make Paid" on the oldest bill', '50/0', late([1])(onThe5th), { isForOldest: true }],
    ['a second bill, which penalties eat up', '100/0', late([1], 1080)(onThe28thBefore), { bills: [1000, 80] }],
    ['a second bill, beside penalties on the oldest', '100/0', late([1], 1100)(onThe5th), twoBillsOldestFirst],
    [
      'a second bill, as small as a penalty on the oldest',
      '100/0',
      late([1], 1050)(onThe5th),
      { bills: [1000, 50], isForOldest: true },
    ],
    [
      'two months missed, then double on the oldest bill until even',
      '150/0',
      month => [month < 3 ? month + 2 : month, 5, 1000],
      { isForOldest: true },
    ],
    [
      'a month missed, then two sums before the due date, on the oldest bill',
      '50/0',
      month => [Math.max(month, 2), month === 2 ? 8 : 5, [1500, 500][month - 1] ?? 1000],
      { isForOldest: true },
    ],
    ['always 18 days late', '600/0', month => [month, 28, 1000]],
    ['always 18 days late, and each penalty is paid with its bill', '0/0', month => [month, 28, 150], { bills: [100] }],
    ['the same, rounded up to whole rupees', '0/0', month => [month, 28, 150 + (month % 2)], { bills: [100.5] }],
    ['late once, then 100 too little', '1800/0', late([1], 900)(onThe28thBefore)],
    [
      'two penalties as high as a bill, then on the 28th before',
      '100/0',
      late([1, 2], 100)(onThe28thBefore),
      { bills: [100] },
    ],
    [
      'three penalties, higher than a bill, then two months at once',
      '150/0',
      late([1, 2, 3], 100)(month => [month - (month % 2), 5]),
      { bills: [100] },
    ],
    [
      "always a month late, and each penalty is paid with its bill and a rupee more, beside the next month's",
      '0/12',
      month => [...(month < 12 ? ([month + 1, 5] as const) : ([12, 31] as const)), 151],
      { bills: [100], isForOldest: true },
    ],
    [
      'two months late, in two round sums on the oldest bill, then on the 5th: the first penalty is paid, and 50 are lacking',
      '600/0',
      month => lapse.get(month) ?? [month, 5, 1000],
      { isForOldest: true },
    ],
    [
      'two penalties were paid, and then 100 are lacking: what has paid a penalty pays no bill',
      '450/0',
      month =>
        month < 5 ? [month, month % 2 ? 12 : 5, month % 2 ? 1000 : 1050] : [month, 5, month === 6 ? 900 : 1000],
    ],
  ];
  for (const [what, owed, ...story] of stories) assert.equal(owedAfterYear(...story), owed, what);
});

/** A's bills, each due on the 10th, and money that comes without naming one. */
function setUp() {
  const server = moneyDays();
  const { a, account, bills, line, on, cell } = server;
  const charge = (day: string, rupees: number, more: object = {}) =>
    on(day, work => {
      const dates = { invoice_date: work.today, due_date: `${work.today.slice(0, 8)}10` };
      const lines = [line('Maintenance', priceType.fixed, rupees * 100)];
      return issueBill(work, { ...bills.april, ...dates, lines, ...more }, [a.id]);
    });
  const advance = (day: string, rupees: number) =>
    on(day, work => receive(work, a, { amount: rupees * 100, date: work.today, accountId: account.Bank }));
  const owes = (...days: string[]) => days.map(day => on(day, () => cell(a)).split(';')[0]).join(', ');
  return { ...server, charge, advance, owes };
}

test('a new bill with an older date leaves the penalties of the others alone', () => {
  const { a, account, charge, owes, on } = setUp();
  const payOldest = (day: string, rupees: number) =>
    on(day, work => {
      const [{ id }] = openInvoicesOf(work, a.id);
      const receipt = { amount: rupees * 100, date: work.today, accountId: account.Bank };
      return makePaid(work, a, [id], { date: work.today, receipt });
    });
  for (const month of ['02', '03', '04']) charge(`${month}-01`, 1000, { penalty_days: 0 });
  payOldest('03-05', 2000);
  payOldest('04-05', 1000);
  const before = owes('04-19');
  charge('04-20', 300, { invoice_date: '2027-03-01', due_date: '2027-05-10' });
  assert.equal(`${before}, ${owes('04-21')}`, '50/0, 350/0');

  // January's penalty took 50 of what was meant for February, which so lacks 100. The new bill is paid as of that day.
  const late = setUp();
  const tenPercent = { penalty_type: penaltyType.percentage, penalty_value: 10_00, penalty_days: 0 };
  late.charge('01-01', 1000, { penalty_days: 0 });
  late.advance('01-12', 1900);
  late.charge('02-01', 1000, { ...tenPercent, settles_advances: 0 });
  const inTime = late.owes('02-19');
  late.charge('02-20', 800, { invoice_date: '2027-01-11', due_date: '2027-03-10' });
  assert.equal(`${inTime}, ${late.owes('02-21')}`, '1010/850, 1010/50');
});

test('whoever pays what is asked, and always as late, has the same penalties each time', () => {
  const habits: [what: string, paysIn: number[], day: number, bills: number][] = [
    ['three months at once', [3, 6, 9, 12], 28, 3],
    ["last month's bill in the middle of the next", [2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12], 15, 1],
  ];
  for (const [what, paysIn, day, bills] of habits) {
    const { a, account, charge, on } = setUp();
    const paid = new Set<number>();
    for (let month = 1; month <= 12; month++) {
      const days = String(month).padStart(2, '0');
      charge(`${days}-01`, 100, { penalty_days: 30 });
      if (!paysIn.includes(month)) continue;
      on(`${days}-${day}`, work => {
        const chosen = openInvoicesOf(work, a.id).slice(0, bills);
        const amount = chosen.reduce((total, { due }) => total + due, 0);
        const receipt = { amount, accountId: account.Bank };
        makePaid(
          work,
          a,
          chosen.map(({ id }) => id),
          { date: work.today, receipt },
        );
        paid.add(amount);
      });
    }
    assert.equal(paid.size, 1, `${what}: ${[...paid]}`);
  }
});

test('a penalty counts what is still missing, and money in the wallet is not missing', () => {
  const late = setUp();
  late.charge('04-01', 10_000, { penalty_type: penaltyType.percentage, penalty_value: 1_75, penalty_days: 30 });
  late.advance('04-11', 9990);
  assert.equal(late.owes('04-11', '05-11', '12-31'), '185/0, 185.18/0, 186.44/0');

  const ahead = setUp();
  ahead.advance('04-01', 3000);
  ahead.charge('04-01', 100, { settles_advances: 0 });
  for (const month of ['04', '05', '06']) ahead.charge(`${month}-01`, 1000);
  assert.equal(ahead.owes('06-10', '06-24', '06-25'), '100/0, 100/0, 150/0');
});

test('raising an old bill leaves the penalties of the others alone, also for who is always a month late', () => {
  const { db, a, on, charge, advance, owes } = setUp();
  for (const [at, month] of ['04', '05', '06', '07'].entries()) {
    charge(`${month}-01`, 1000, { penalty_days: 0 });
    if (at) advance(`${month}-05`, 1000);
  }
  assert.equal(owes('07-12'), '1200/0');
  const [april] = db.findAll(Invoices, { unit_id: a.id });
  on('07-12', work => editCharge(work, chargesOf(db, april.id)[0], { amount: 1100_00 }));
  assert.equal(owes('07-12'), '1300/0');

  // Money in the wallet has covered the special bill since, and now pays what was added.
  const ahead = setUp();
  ahead.charge('04-01', 1000);
  ahead.charge('04-01', 100, { settles_advances: 0 });
  ahead.advance('04-05', 1000);
  ahead.advance('04-12', 100);
  assert.equal(ahead.owes('09-10'), '150/100');
  const [paid] = ahead.db.findAll(Invoices, { unit_id: a.id });
  ahead.on('09-10', work => editCharge(work, chargesOf(ahead.db, paid.id)[0], { amount: 1100_00 }));
  assert.equal(ahead.owes('09-10'), '150/0');

  // April's penalty took what May lacks, so in June only June's bill was lacking.
  const short = setUp();
  short.charge('04-01', 1000);
  short.advance('04-12', 1000);
  short.advance('04-20', 500);
  short.charge('05-01', 1000);
  short.advance('05-05', 500);
  short.charge('06-01', 1000);
  short.advance('06-28', 1050);
  assert.equal(short.owes('07-05'), '100/0');
  const june = short.db.findAll(Invoices, { unit_id: short.a.id })[2];
  short.on('07-05', work => editCharge(work, chargesOf(short.db, june.id)[0], { amount: 1100_00 }));
  assert.equal(short.owes('07-05'), '200/0');
});

test('a rupee too much in an old receipt leaves the penalties of later bills alone, whether it is corrected or not', () => {
  const { db, account, on, charge, advance, owes } = setUp();
  const receipts = ['04', '05', '06', '07', '08'].map(month => {
    charge(`${month}-01`, 100, { penalty_days: 0 });
    return advance(`${month}-12`, 150);
  });
  const correct = (rupees: number) =>
    on('08-20', work => {
      const receipt = db.get(Vouchers, receipts[0]);
      editReceipt(work, receipt, { amount: rupees * 100, date: receipt.date, accountId: account.Bank });
    });
  correct(151);
  assert.equal(owes('08-20'), '0/1');
  correct(150);
  assert.equal(owes('08-20'), '0/0');
});

test('a part of a bill that is paid on its due date is in time', () => {
  const { c, issue, pay, cell } = moneyDays();
  issue('may');
  pay('05-10', c, 200_00);
  pay('05-11', c, 300_00);
  assert.equal(cell(c), '6/0; 1');
});

test('a forgotten payment that is entered with its old date costs nobody more', () => {
  const { db, a, account, on, charge, advance, owes } = setUp();
  charge('04-01', 1000, { penalty_days: 0 });
  charge('04-01', 80, { penalty_days: 0, due_date: '2027-04-20' });
  const receipt = advance('04-12', 1050);
  const money = { accountId: account.Bank };
  on('04-22', work => editReceipt(work, db.get(Vouchers, receipt), { ...money, amount: 1050_00, date: '2027-04-22' }));
  assert.equal(owes('04-25'), '130/0');
  on('04-25', work => receive(work, a, { ...money, amount: 950_00, date: '2027-04-07' }));
  assert.equal(owes('04-25'), '0/870');
});

test('whose cheque bounces has a week, also where it lay in the wallet beside a special bill', () => {
  const { db, on, charge, advance, owes } = setUp();
  const receipt = advance('04-05', 3000);
  charge('04-06', 100, { settles_advances: 0 });
  assert.equal(owes('06-19'), '100/3000');
  on('06-20', work => deleteVoucher(work, db.get(Vouchers, receipt)));
  assert.equal(owes('06-20', '06-24', '06-25'), '100/0, 100/0, 150/0');

  const atOnce = setUp();
  atOnce.charge('04-01', 1000);
  const cheque = atOnce.advance('04-05', 1000);
  atOnce.on('06-20', work => deleteVoucher(work, atOnce.db.get(Vouchers, cheque)));
  for (const rupees of [1000, 10]) atOnce.advance('06-20', rupees);
  assert.equal(atOnce.owes('06-20'), '0/10');
});

test('whoever paid late owes the same after two edits of one day, whichever takes the penalty away', () => {
  const off = { penalty_type: penaltyType.none, penalty_account_id: null };
  for (const [first, owed] of [
    [{ due_date: '2027-04-30' }, '100/0'],
    [off, '50/0'],
  ] as const) {
    const { db, on, charge, advance, owes } = setUp();
    const { bill } = charge('04-01', 1000, { penalty_days: 0 });
    advance('04-20', 1050);
    on('04-25', work => editBill(work, db.get(Bills, bill.id), first));
    const raised = db.findAll(BillLines, { bill_id: bill.id }).map(line => ({ ...line, owner_price: 1100_00 }));
    on('04-25', work => editBill(work, db.get(Bills, bill.id), { lines: raised }));
    assert.equal(owes('04-25'), owed);
    advance('04-26', 100);
    advance('05-10', 1);
    assert.match(owes('05-10'), /^0\//);
  }
});
