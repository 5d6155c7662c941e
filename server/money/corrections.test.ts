import assert from 'node:assert/strict';
import { test } from 'node:test';
import { paymentMode, penaltyType, priceType } from '../../protocol/money/kinds.ts';
import { createInvoice, deleteBill, editBill, issueBill, proposedCharges } from './bills.ts';
import { chargesOf, editCharge, editInvoice } from './invoices.ts';
import { moneyDays } from './money.testing.ts';
import { decide, editReceipt, makePaid, receive, refund } from './payments.ts';
import { BillLines, Bills, InvoiceLines, Vouchers, type Bill } from './tables.ts';
import { deleteVoucher } from './vouchers.ts';

/** A's bill of 1,150 for April is due on the 10th, with a penalty of 50 for every 15 days. */
function setUp() {
  const server = moneyDays();
  const { db, a, account, bills, on, invoicesOf, cell } = server;
  const charge = (day: string, more: Partial<Bill> = {}) =>
    on(day, work => issueBill(work, { ...bills.april, ...more }, [a.id]).bill);
  const pay = (day: string, rupees: number) => server.pay(day, a, rupees * 100).receipt_id!;
  const advance = (day: string, rupees: number, date = `2027-${day}`) =>
    on(day, work => receive(work, a, { amount: rupees * 100, date, accountId: account.Bank }));
  const correctReceipt = (day: string, id: number, rupees: number) =>
    on(day, work => {
      const receipt = db.get(Vouchers, id);
      editReceipt(work, receipt, { amount: rupees * 100, date: receipt.date, accountId: account.Bank });
    });
  const reprice = (day: string, rupees: number) =>
    on(day, work => {
      const [first, ...others] = chargesOf(db, invoicesOf(a)[0].id);
      editInvoice(work, invoicesOf(a)[0], [{ ...first, amount: rupees * 100 }, ...others]);
    });
  const editTerms = (day: string, changes: Parameters<typeof editBill>[2]) =>
    on(day, work => editBill(work, db.findAll(Bills, {})[0], changes));
  const owes = (...days: string[]) => days.map(day => on(day, () => cell(a)).split(';')[0]).join(', ');
  return { ...server, charge, pay, advance, correctReceipt, reprice, editTerms, owes };
}

test('whoever has paid in time what they were asked for owes nothing more, whatever is corrected later', () => {
  type Story = (steps: ReturnType<typeof setUp>) => unknown;
  const paidTwoBills: Story = ({ charge, pay }) => (charge('04-01'), charge('04-01'), pay('04-05', 2300));
  const mistyped =
    (...days: string[]): Story =>
    steps => {
      const id = paidTwoBills(steps) as number;
      steps.advance('06-01', 3000);
      days.forEach((day, at) => steps.correctReceipt(day, id, at ? 2300 : 230));
    };
  const stories: [what: string, Story, owes: string][] = [
    ['a receipt is mistyped and set back, beside an advance', mistyped('08-10', '08-10'), '0/3000'],
    ['the same a day later', mistyped('08-10', '08-11'), '0/3000'],
    [
      'a charge is mistyped and set back',
      steps => (paidTwoBills(steps), steps.reprice('08-10', 100), steps.reprice('08-10', 1000)),
      '0/0',
    ],
    [
      'the same a day later',
      steps => (paidTwoBills(steps), steps.reprice('08-10', 100), steps.reprice('08-11', 1000)),
      '0/0',
    ],
    [
      'a receipt is mistyped and set back on a day on which the next bill is overdue',
      ({ charge, pay, advance, correctReceipt }) => {
        charge('04-01');
        const id = advance('04-05', 1150);
        charge('05-01', { penalty_days: 0, invoice_date: '2027-05-01', due_date: '2027-05-10' });
        for (const rupees of [115, 1150]) correctReceipt('05-21', id, rupees);
        pay('06-10', 1200);
      },
      '0/0',
    ],
    [
      'a receipt turns up after newer money was late',
      ({ charge, advance }) => (charge('04-01'), advance('05-02', 1250), advance('05-20', 1150, '2027-04-05')),
      '0/1250',
    ],
    [
      'too little was typed, and the rest was paid again',
      ({ charge, pay, correctReceipt }) => {
        charge('04-01');
        const id = pay('04-05', 1000);
        pay('04-20', 200);
        correctReceipt('08-10', id, 1150);
      },
      '0/200',
    ],
    [
      'a payment was recorded twice, and its copy has paid the next bill',
      ({ db, on, charge, pay, advance }) => {
        charge('04-01');
        pay('04-05', 1150);
        const copy = advance('04-05', 1150);
        for (const month of ['05', '06', '07']) {
          charge(`${month}-01`, { invoice_date: `2027-${month}-01`, due_date: `2027-${month}-10` });
          advance(`${month}-05`, 1150);
        }
        on('08-10', work => deleteVoucher(work, db.get(Vouchers, copy)));
      },
      '0/0',
    ],
    [
      'a receipt is deleted and entered again, after a penalty has taken money from the next bills',
      ({ db, on, charge, advance }) => {
        charge('04-01', { penalty_days: 0 });
        const late = advance('04-16', 1150);
        for (const [paidOn, month] of [
          ['04-28', '05'],
          ['05-28', '06'],
        ]) {
          advance(paidOn, 1150);
          charge(`${month}-01`, { penalty_days: 0, invoice_date: `2027-${month}-01`, due_date: `2027-${month}-10` });
        }
        on('08-10', work => deleteVoucher(work, db.get(Vouchers, late)));
        advance('08-10', 1150, '2027-04-16');
      },
      '50/0',
    ],
    [
      'a bill was issued twice',
      ({ on, charge, pay }) => {
        charge('04-01');
        const copy = charge('04-02');
        pay('04-05', 1150);
        for (const month of ['05', '06']) {
          charge(`${month}-01`, { invoice_date: `2027-${month}-01`, due_date: `2027-${month}-10` });
          pay(`${month}-05`, 1150);
        }
        on('08-10', work => deleteBill(work, copy));
      },
      '0/0',
    ],
  ];
  for (const [what, story, expected] of stories) {
    const steps = setUp();
    story(steps);
    assert.equal(steps.owes('12-01'), expected, what);
  }
});

test('what a mistyped price has freed stays with the bill that it has paid, and is asked for with a week to pay', () => {
  const { db, charge, pay, reprice, invoicesOf, on, a, account } = setUp();
  charge('04-01');
  pay('04-05', 1150);
  charge('08-01', { invoice_date: '2027-08-01', due_date: '2027-08-20' });
  const dues = () => invoicesOf(a).map(({ due, due_date }) => [due / 100, due_date.slice(5)]);
  reprice('08-10', 100);
  assert.deepEqual(dues(), [
    [0, '04-10'],
    [250, '08-20'],
  ]);
  reprice('08-10', 1000);
  assert.deepEqual(dues(), [
    [900, '08-17'],
    [250, '08-20'],
  ]);

  on('08-11', work => deleteBill(work, db.findAll(Bills, {})[1]));
  reprice('08-11', 100);
  on('08-11', work => refund(work, a, { amount: 900_00, date: work.today, accountId: account.Bank }));
  reprice('08-11', 1000);
  assert.deepEqual(dues(), [[900, '08-18']]);
});

test('whoever was told that nothing is due has a week to pay what a corrected receipt no longer covers', () => {
  const { charge, pay, correctReceipt, owes } = setUp();
  const may = { invoice_date: '2027-05-01', due_date: '2027-05-10' };
  charge('04-01');
  const typedTooHigh = pay('04-05', 11500);
  charge('05-01', may);
  correctReceipt('05-20', typedTooHigh, 1150);
  assert.equal(owes('05-20', '05-27', '05-28'), '1150/0, 1150/0, 1200/0');
  // It was overdue before these two, so the penalty stays.
  correctReceipt('05-28', typedTooHigh, 11500);
  correctReceipt('05-28', typedTooHigh, 1150);
  assert.equal(owes('05-28'), '1200/0');

  // Deleted on the last day to pay, unless it was only entered on that day.
  for (const [paidOn, expected] of [
    ['04-05', '1150/0, 1150/0, 1200/0'],
    ['04-10', '1200/0, 1200/0, 1200/0'],
  ]) {
    const { db, on, ...steps } = setUp();
    steps.charge('04-01');
    const id = steps.pay(paidOn, 1150);
    on('04-10', work => deleteVoucher(work, db.get(Vouchers, id)));
    assert.equal(steps.owes('04-11', '04-17', '04-18'), expected, paidOn);
  }

  const later = setUp();
  later.charge('04-01');
  const mistaken = later.pay('04-05', 1150);
  later.advance('05-20', 1500);
  later.on('05-21', work => deleteVoucher(work, later.db.get(Vouchers, mistaken)));
  assert.equal(later.owes('05-21'), '0/350');
});

test('a receipt whose date is corrected to the true, late one brings the penalty back', () => {
  const { db, on, account, charge, pay, owes } = setUp();
  charge('04-01');
  const id = pay('04-09', 1150);
  const receipt = { amount: 1150_00, date: '2027-04-11', accountId: account.Bank };
  on('06-01', work => editReceipt(work, db.get(Vouchers, id), receipt));
  assert.equal(owes('06-01'), '50/0');
});

test('what was overdue stays so when a mistake pays it for a moment, and what was paid in time does not become overdue', () => {
  const overdue = setUp();
  overdue.charge('04-01', { penalty_type: penaltyType.none });
  const bounced = overdue.pay('04-12', 1800);
  overdue.charge('04-12', { due_date: '2027-04-20' });
  assert.equal(overdue.owes('05-15'), '600/0');
  const [upkeep, fund] = overdue.db.findAll(BillLines, {});
  const lines = [{ ...upkeep, owner_price: 500_00 }, fund];
  overdue.editTerms('05-15', { penalty_type: penaltyType.fixed, lines });
  assert.equal(overdue.owes('05-15'), '0/0');
  overdue.on('05-15', work => deleteVoucher(work, overdue.db.get(Vouchers, bounced)));
  assert.equal(overdue.invoicesOf(overdue.a)[1].due_date, '2027-04-20');

  // Its reading is cleared, and entered again after a part of it was paid.
  const { a, issue, readWater, advance, ...read } = setUp();
  issue('may');
  read.on('05-03', work => readWater(work, a, 200));
  read.on('05-20', work => readWater(work, a, null));
  advance('05-20', 500);
  read.on('05-20', work => readWater(work, a, 200));
  assert.equal(read.owes('05-20'), '775/0');

  const inTime = setUp();
  const { db, account, on, owes } = inTime;
  inTime.charge('04-01');
  const first = inTime.pay('04-05', 1150);
  const second = inTime.advance('04-06', 1150);
  on('08-10', work => {
    editReceipt(work, db.get(Vouchers, first), { amount: 1150_00, date: '2027-05-20', accountId: account.Bank });
    for (const id of [first, second]) deleteVoucher(work, db.get(Vouchers, id));
  });
  assert.equal(owes('08-10', '08-17', '08-18'), '1150/0, 1150/0, 1200/0');
});

test('whoever is asked for more has a week to pay it, and keeps the penalty so far', () => {
  const late = setUp();
  late.charge('04-01');
  late.pay('04-12', 1200);
  late.reprice('09-10', 1100);
  assert.equal(late.owes('09-17', '09-18'), '100/0, 150/0');

  const overdue = setUp();
  overdue.charge('04-01');
  overdue.reprice('04-20', 1100);
  assert.equal(overdue.owes('04-20', '04-25', '04-26'), '1300/0, 1300/0, 1350/0');
});

test('a bill that reaches a unit late, or is due earlier than it said, leaves a week, or its own shorter time', () => {
  const { db, a, b, bills, on, invoicesOf, charge, editTerms } = setUp();
  const dueDates = () => invoicesOf(a).map(({ due_date }) => due_date.slice(5));
  charge('04-20');
  const { id } = on('04-20', work => issueBill(work, { ...bills.april, due_date: '2027-04-04' }, [b.id]).bill);
  on('04-20', work => createInvoice(work, db.get(Bills, id), a.id, proposedCharges(db, db.get(Bills, id), a.id)));
  assert.deepEqual(dueDates(), ['04-23', '04-27']);

  editTerms('04-21', { due_date: '2027-05-30' });
  editTerms('05-02', { due_date: '2027-05-04' });
  assert.deepEqual(dueDates(), ['04-23', '05-09']);
  editTerms('05-02', { due_date: '2027-05-30' });
  assert.deepEqual(dueDates(), ['04-23', '05-30']);
  editTerms('05-03', { due_date: '2027-04-02' });
  editTerms('05-04', { penalty_value: 60_00 });
  assert.deepEqual(dueDates(), ['04-23', '05-10']);
  assert.throws(() => editTerms('05-02', { due_date: '2026-04-10' }), /before the Invoice Date, 01 Apr 2027/);
});

test('a penalty is computed anew when it is lowered, and never raised for the days before', () => {
  const { charge, editTerms, owes } = setUp();
  charge('04-01');
  editTerms('04-20', { penalty_value: 500_00 });
  assert.equal(owes('04-21', '04-26'), '1200/0, 1700/0');
  editTerms('04-27', { penalty_value: 50_00 });
  assert.equal(owes('04-27'), '1250/0');
  editTerms('04-28', { penalty_type: penaltyType.none });
  assert.equal(owes('04-28'), '1150/0');
});

test('money pays what it is meant for, then by oldest due date, and only what it may', () => {
  const { db, a, account, on, invoicesOf, charge, advance } = setUp();
  for (const [name, day, more] of [
    ['Special', '05', { settles_advances: 0 }],
    ['First', '30', {}],
    ['Second', '12', {}],
    ['Third', '20', {}],
  ] as const)
    charge('04-01', { name, due_date: `2027-04-${day}`, ...more });
  const left = () =>
    Object.fromEntries(invoicesOf(a).map(({ bill_id, due }) => [db.get(Bills, bill_id).name, due / 100]));
  const third = invoicesOf(a).find(({ bill_id }) => db.get(Bills, bill_id).name === 'Third')!;

  const payment = { date: '2027-04-02', accountId: account.Bank };
  const receipt = { ...payment, amount: 1000_00, isWaiting: true, details: { mode: paymentMode.cheque } };
  const cheque = on('04-02', work => makePaid(work, a, [third.id], { ...payment, receipt })).receipt_id!;
  on('04-03', work => decide(work, db.get(Vouchers, cheque), { ...payment, settle: true }));
  assert.deepEqual(left(), { Special: 1150, Second: 1150, Third: 150, First: 1150 });
  advance('04-04', 1350);
  assert.deepEqual(left(), { Special: 1150, Second: 0, Third: 0, First: 1100 });

  const unsettled = on('04-04', work => receive(work, a, { ...payment, amount: 2000_00, isWaiting: true }));
  on('04-04', work => decide(work, db.get(Vouchers, unsettled), { ...payment, settle: false }));
  assert.deepEqual(left(), { Special: 1150, Second: 0, Third: 0, First: 1100 });
  charge('04-05', { name: 'Later' });
  assert.deepEqual(left(), { Special: 1150, Second: 0, Later: 0, Third: 0, First: 1100 });
  on('04-05', work => makePaid(work, a, [invoicesOf(a)[0].id], { date: work.today }));
  assert.deepEqual(left(), { Special: 300, Second: 0, Later: 0, Third: 0, First: 1100 });
});

test('an earlier payment that is entered later pays all that it was made for, and causes no new penalty', () => {
  for (const penalty_type of [penaltyType.none, penaltyType.fixed]) {
    const { a, account, on, invoicesOf, charge } = setUp();
    charge('04-01', { penalty_type: penaltyType.none });
    charge('04-01', { penalty_type: penaltyType.none, due_date: '2027-05-10' });
    charge('04-01', { penalty_type, due_date: '2027-06-10' });
    const [april, , june] = invoicesOf(a).map(({ id }) => id);
    const pay = (day: string, chosen: number[], date: string, rupees: number) =>
      on(day, work => makePaid(work, a, chosen, { date, receipt: { amount: rupees * 100, accountId: account.Bank } }));
    pay('07-01', [april], '2027-07-01', 200);
    pay('07-02', [april, june], '2027-04-05', 2100);
    assert.deepEqual(
      invoicesOf(a).map(({ due }) => due / 100),
      [0, 1150, 0],
    );
  }
});

test('a penalty that is excluded after a part of it was paid is waived only as to the rest', () => {
  const { a, on, invoicesOf, charge, pay, owes } = setUp();
  charge('04-01');
  pay('04-12', 1170);
  on('04-28', work => makePaid(work, a, [invoicesOf(a)[0].id], { date: work.today, waive: true }));
  assert.deepEqual([owes('04-28'), invoicesOf(a)[0].penalty], ['0/0', 20_00]);

  const raised = setUp();
  raised.charge('04-01');
  raised.pay('04-12', 1200);
  raised.reprice('09-10', 1100);
  const [{ id, penaltyDue }] = raised.invoicesOf(a);
  assert.equal(penaltyDue, 0);
  const receipt = { amount: 100_00, accountId: raised.account.Bank };
  raised.on('09-12', work => makePaid(work, a, [id], { date: work.today, waive: true, receipt }));
  assert.equal(raised.owes('09-12'), '0/0');
});

test("a corrected reading moves the next bill of that flat and no other's, and its money with it", () => {
  const { db, a, b, bills, on, pay, invoicesOf } = moneyDays();
  for (const day of ['05-01', '05-02']) on(day, work => issueBill(work, bills.may, [a.id, b.id]));
  const [april, may] = [a, b].map(unit =>
    invoicesOf(unit).map(({ id }) => db.find(InvoiceLines, { invoice_id: id, type: priceType.metered })!),
  );
  for (const [first, second] of [april, may])
    on('05-03', work => {
      editCharge(work, first, { previous_reading: 100, current_reading: 200 });
      editCharge(work, second, { previous_reading: 200, current_reading: 300 });
    });
  pay('05-04', a, 2500_00);
  on('08-10', work => editCharge(work, april[0], { current_reading: 160 }));
  const totals = (unit: typeof a) => invoicesOf(unit).map(({ total, due }) => [total / 100, due / 100]);
  assert.deepEqual(totals(a), [
    [1150, 0],
    [1350, 0],
  ]);
  assert.deepEqual(
    totals(b).map(([total]) => total),
    [1479, 1479],
  );
});
