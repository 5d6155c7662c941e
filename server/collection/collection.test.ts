import assert from 'node:assert/strict';
import { test } from 'node:test';
import { GENERATE_BILL_EDIT_DETAILS, GENERATE_BILL_UPDATE_URL } from '../../protocol/billing/bill-forms.ts';
import { GENERATE_BILL_NOTIFY_UPDATE_URL, GENERATED_BILLS_DELETE_URL } from '../../protocol/billing/generated-bills.ts';
import { BILL_UNIT_ALL_ITEM_SAVE_URL } from '../../protocol/billing/unit-bills.ts';
import {
  BILL_COLLECTION_LIST_URL,
  BILL_MAKE_PAID_ALL_URL,
  BILL_MAKE_PAID_URL,
  BILL_OVERDUES_LIST_URL,
  BILL_REMINDER_URL,
  BILL_STATUS_UPDATE_URL,
  BILL_TYPE_PAID_LIST_URL,
  BILL_UNIT_LIST,
  BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL,
  BILLS_PDF_DOWNLOAD_UNIT_ALL_URL,
} from '../../protocol/collection/collection.ts';
import { BILL_DETAILS_URL, BILL_DOWNLOAD, BILL_USER_DELETE_URL } from '../../protocol/collection/invoices.ts';
import { BILL_RECEIPT_SAVE_URL } from '../../protocol/collection/payments.ts';
import {
  WALLET_ADD_MONEY,
  WALLET_DELETE_MONEY,
  WALLET_UPDATE_MONEY,
  WALLET_URL,
} from '../../protocol/collection/wallet.ts';
import type { ApiResponse, Download, Endpoint } from '../../protocol/endpoint.ts';
import { owedOn } from '../../protocol/money/records.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { readWing } from '../../protocol/units.ts';
import { Notifications } from '../core/messages/notify.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import {
  MemberPermissions,
  Memberships,
  Societies,
  Units,
  type Membership,
  type UnitRow,
} from '../core/society/records.ts';
import type { MoneyWork } from '../money/amounts.ts';
import { issueBill } from '../money/bills.ts';
import { itemsOf } from '../money/invoice-records.ts';
import { accountIdsOf, checkInvariants, moneyServer } from '../money/money.testing.ts';
import { decide, receive } from '../money/payments.ts';
import { standing } from '../money/standing.ts';
import { Vouchers } from '../money/tables.ts';
import { attempt, httpRequest, readDocument } from '../testing.ts';

/** On 5 May: April is overdue with a penalty of 100, and May waits for the readings of A and B. */
function setUp() {
  const server = moneyServer();
  const { a, b, c, bills, members, db } = server;
  const [april, may] = [bills.april, bills.may].map(
    bill => server.transaction(work => issueBill(work, bill, [a.id, b.id, c.id])).bill.id,
  );
  server.on('2027-05-05');
  function as(member: Membership) {
    const token = server.enter(member);
    return Object.assign(
      <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, fields: object = {}) =>
        server.request(member.role, endpoint, fields, { token }),
      {
        async read(download: Download, fields: object) {
          const response = await server.fetch(httpRequest(member.role, download, { ...fields, token }));
          return readDocument(new Uint8Array(await response.arrayBuffer())).join(' | ');
        },
      },
    );
  }
  const committee = as(members.committee);
  const invoice = (unit: UnitRow, generate_bill_id = april) =>
    committee(BILL_DETAILS_URL, { generate_bill_id, unit_id: unit.id, view: 'individual' });
  const money = (total_amount_paid: string, account = 'Bank') => ({
    total_amount_paid,
    payment_date: '2027-05-05',
    payment_method: server.account[account],
  });
  const heardBy = ({ id }: Membership) =>
    db.findAll(Notifications, { membership_id: id }).map(({ message }) => message);
  return { ...server, april, may, as, committee, invoice, money, heardBy };
}

const image = new File([new Uint8Array([0xff, 0xd8, 0xff])], 'proof.jpg');
const upload = { payment_mode: 2, payment_method: 1, total_amount_paid: '500', payment_date: '2027-05-05', image };
const uncleared = { payment_mode_id: 3, is_cleared_cheque: 0, cheque_number: '004711' };

test('when two committee members pay or decide the same thing, it happens once and the second is told', async () => {
  const server = setUp();
  const { db, a, b, c, committee, invoice, money, account } = server;
  const other = server.as(server.admin(server.home));
  async function race<Body>(endpoint: Endpoint<Body>, fields: object, told: RegExp) {
    const before = db.findAll(Vouchers, { status: 2 }).length;
    const responses = await Promise.all([committee, other].map(send => attempt(send(endpoint, fields))));
    assert.match(
      responses
        .filter(({ error }) => error)
        .map(({ message }) => message)
        .join('\n'),
      told,
    );
    assert.equal(db.findAll(Vouchers, { status: 2 }).length, before + 1);
  }
  await race(
    BILL_MAKE_PAID_URL,
    { ...(await invoice(a)).bill, ...money('250') },
    /^The amount due has changed to Rs 1000.00/,
  );
  await race(BILL_MAKE_PAID_URL, { ...(await invoice(a)).bill, ...money('1000') }, /^Nothing is due/);

  const { data, total_amount } = await committee(BILL_UNIT_LIST, { id: c.id });
  const billArr = Object.fromEntries(data.map(({ id }) => [`md${id}`, 1]));
  await race(
    BILL_MAKE_PAID_ALL_URL,
    { unit_id: c.id, total_amount, billArr, ...money('100') },
    /^The amount due has changed/,
  );

  await committee(BILL_MAKE_PAID_URL, { ...(await invoice(b)).bill, ...money('500'), ...uncleared });
  const [cheque] = (await invoice(b)).uncleared_balance!;
  await race(
    BILL_STATUS_UPDATE_URL,
    { ...cheque, status_id: 2, payment_method: account.Bank },
    /^This payment was accepted already.$/,
  );
  checkInvariants(server);
});

test('Make Paid records only money that was received', async () => {
  // B owes 1,412.63 and the penalty. Each case ends with its due / wallet / uncleared.
  const cases: [
    what: string,
    wallet: number,
    fields: (money: ReturnType<typeof setUp>['money']) => object,
    message: RegExp,
    after: string,
  ][] = [
    ['more than is due', 0, money => money('1600'), /is paid. Rs 87.37 is in the wallet/, '0.00/87.37/0.00'],
    ['without the penalty', 0, money => ({ ...money('1412.63'), exclude_penalty: 1 }), /is paid.$/, '0.00/0.00/0.00'],
    ['an uncleared cheque', 0, money => ({ ...money('500'), ...uncleared }), /Accept it/, '1512.63/0.00/500.00'],
    ['cash is never uncleared', 0, money => ({ ...money('500', 'Cash'), ...uncleared }), /RC-1/, '1012.63/0.00/0.00'],
    [
      'the proposed rest is not received',
      300_00,
      () => ({ total_amount_paid: '1212.63' }),
      /wallet was used. Rs 1212.63 is still due. .* "Advance"/,
      '1212.63/0.00/0.00',
    ],
    ['the wallet covers it', 1600_00, () => ({}), /wallet was used. The bill is paid. .* "Advance"/, '0.00/87.37/0.00'],
    [
      'no account and no wallet',
      0,
      () => ({ total_amount_paid: '500', exclude_penalty: 1 }),
      /choose the Ledger/,
      '1512.63/0.00/0.00',
    ],
    ['an income account', 0, money => money('500', 'Maintenance'), /cash or bank/, '1512.63/0.00/0.00'],
    ['nothing', 0, money => money(''), /more than 0/, '1512.63/0.00/0.00'],
  ];
  for (const [what, amount, fields, message, after] of cases) {
    const { db, b, committee, invoice, money, account, transaction } = setUp();
    const payment = { date: '2027-05-05', accountId: account.Bank };
    const accept = (work: MoneyWork) =>
      decide(work, db.get(Vouchers, receive(work, b, { ...payment, amount, isWaiting: true })), {
        ...payment,
        settle: false,
      });
    if (amount) transaction(accept);
    assert.match(
      (await attempt(committee(BILL_MAKE_PAID_URL, { ...(await invoice(b)).bill, ...fields(money) }))).message!,
      message,
      what,
    );
    const shown = await invoice(b);
    assert.equal(
      [shown.total_due, shown.total_user_balance, shown.total_amount_pending_approval].join('/'),
      after,
      what,
    );
  }
});

test('a payment that is entered later is asked for the penalty of its own date, and then pays the bill', async () => {
  // April is due on the 10th, with a penalty of 50 from the 11th and another from the 26th.
  const cases: [date: string, penalty: number, paidBefore?: string][] = [
    ['2027-03-20', 0],
    ['2027-04-10', 0],
    ['2027-04-11', 50_00],
    ['2027-04-25', 50_00],
    ['2027-05-05', 100_00],
    ['2027-04-08', 50_00, '2027-04-12'],
    ['2027-04-11', 100_00, '2027-04-27'],
  ];
  for (const [payment_date, penalty, paidBefore] of cases)
    for (const exclude_penalty of [0, 1]) {
      const { b, committee, invoice, money } = setUp();
      const pay = async (total_amount_paid: number, fields: object) =>
        committee(BILL_MAKE_PAID_URL, { ...(await invoice(b)).bill, ...money(`${total_amount_paid}`), ...fields });
      if (paidBefore) await pay(500, { payment_date: paidBefore });
      const owed = owedOn(payment_date, [(await invoice(b)).bill!]);
      assert.equal(owed.penalty, penalty, payment_date);
      await pay((owed.due - exclude_penalty * penalty) / 100, { payment_date, exclude_penalty });
      const { total_due, total_user_balance } = await invoice(b);
      assert.deepEqual([total_due, total_user_balance], ['0.00', '0.00'], `${payment_date}, ${paidBefore}`);
    }
});

test('whoever enters an earlier payment later is told of the money that it frees', async () => {
  const { b, c, committee, invoice, money } = setUp();
  const advance = (unit: UnitRow, rupees: string, fields = {}) =>
    committee(WALLET_ADD_MONEY, { unit_id: unit.id, ...money(rupees), ...fields });
  const pay = async (unit: UnitRow, rupees: string, fields = {}) =>
    committee(BILL_MAKE_PAID_URL, { ...(await invoice(unit)).bill, ...money(rupees), ...fields });
  const inTime = { payment_date: '2027-04-05' };
  const steps: [() => Promise<ApiResponse>, message: string][] = [
    [() => advance(b, '500'), 'The advance of Rs 500.00 is recorded. Rs 500.00 of it has paid open bills.'],
    [() => pay(b, '1412.63', inTime), 'Receipt RC-2 is recorded. The bill is paid. Rs 500.00 is in the wallet.'],
    [() => pay(c, '600'), 'Receipt RC-3 is recorded. The bill is paid.'],
    // It pays April, and 400 of what had paid that late pays May.
    [() => advance(c, '500', inTime), 'The advance of Rs 500.00 is recorded. Rs 400.00 of it has paid open bills.'],
  ];
  for (const [step, message] of steps) assert.equal((await step()).message, message);
});

test('Make Paid All pays the ticked bills of this unit first, whatever else the ticks name', async () => {
  const { a, c, committee, invoice, money } = setUp();
  const [april, may] = (await committee(BILL_UNIT_LIST, { id: c.id })).data.map(({ id }) => `md${id}`);
  const stale = { [`md${(await invoice(a)).bill!.id}`]: 1, md999: 1 };
  const pay = (ticks: object) =>
    committee(BILL_MAKE_PAID_ALL_URL, {
      unit_id: c.id,
      ...money('700'),
      exclude_penalty: 1,
      billArr: { ...stale, ...ticks },
    });
  await assert.rejects(pay({ [april]: 0, [may]: 0 }), /tick at least one/);
  await pay({ [april]: 0, [may]: 1 });
  const { data, total_user_balance } = await committee(BILL_UNIT_LIST, { id: c.id });
  assert.deepEqual(
    [data.map(bill => `${bill.name} ${bill.partial_amount}`), total_user_balance],
    [['April 400.00'], '0.00'],
  );
  assert.equal((await invoice(a)).total_due, '1250.00');
});

test('a unit that is billed late sees its own due date everywhere, and the bill keeps its own', async () => {
  const { a, bills, members, committee, as, invoice, transaction, heardBy } = setUp();
  const { id } = transaction(work => issueBill(work, { ...bills.april, name: 'Late' }, [a.id])).bill;
  await committee(GENERATE_BILL_NOTIFY_UPDATE_URL, { generate_bill_id: id });
  const { bill } = await invoice(a, id);
  assert.deepEqual([bill!.due_date, bill!.number_of_days], ['2027-05-12', -7]);
  assert.match(heardBy(members.owner)[0], /Rs 1150.00 is due by 12 May 2027/);
  const query = { id: bill!.id, generated_bill_id: id, status_id: 1 };
  assert.match(await as(members.owner).read(BILL_DOWNLOAD, query), /Due Date \| 12 May 2027/);
  assert.equal((await committee(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: id })).data.due_date, '2027-04-10');
});

test('the response to a correction says who owes more or less, and how much more is in the wallets', async () => {
  const { db, b, april, committee, invoice, money } = setUp();
  await committee(BILL_MAKE_PAID_URL, { ...(await invoice(b)).bill, ...money('1512.63') });
  const [receipt] = (await committee(WALLET_URL, { unit_id: b.id })).transactions!.filter(({ id }) => id > 0);
  async function editBill(rent_amount: string) {
    const { bill_item, data } = await committee(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: april });
    const item = { ...bill_item![0], rent_amount, closed_amount: '550', is_dirty: 2 };
    return committee(GENERATE_BILL_UPDATE_URL, { ...data, penalty_enabled: 1, bill_item: [item] });
  }
  const editReceipt = (rupees: string) => committee(WALLET_UPDATE_MONEY, { ...receipt, ...money(rupees) });
  const editInvoice = async (amount: string) => {
    const lines = itemsOf(db, standing({ db, today: '2027-05-05' }, (await invoice(b)).bill!.id));
    return committee(BILL_UNIT_ALL_ITEM_SAVE_URL, {
      id: lines[0].user_bill_id,
      bill_item: [{ ...lines[0], amount, index: 0 }],
    });
  };
  const steps: [() => Promise<ApiResponse>, message: string][] = [
    [() => editBill('1300'), 'Bill updated. 2 units owe more.'],
    [() => editReceipt('1000'), 'Receipt saved. A 102 owes Rs 512.63 more.'],
    [() => editReceipt('1700'), 'Receipt saved. A 102 owes Rs 612.63 less. Rs 87.37 more is in the wallet.'],
    [() => editInvoice('900'), 'Bill updated. Rs 400.00 more is in the wallet.'],
    [() => editBill('1400'), 'Bill updated. An amount that was set by hand stays as it was: A 102.'],
    [() => committee(WALLET_DELETE_MONEY, receipt), 'Receipt deleted. A 102 owes Rs 1212.63 more.'],
  ];
  for (const [step, message] of steps) assert.equal((await step()).message, message);
});

test('a waiting payment is rejected only with a reason, which the residents hear, or accepted without settling', async () => {
  const { b, committee, invoice, money, account, members, heardBy } = setUp();
  async function decide(decision: object) {
    const payment = { ...money('500'), ...uncleared, exclude_penalty: 1 };
    // After a refused decision the first cheque still waits, and no other is taken.
    await attempt(committee(BILL_MAKE_PAID_URL, { ...(await invoice(b)).bill, ...payment }));
    const [cheque, ...others] = (await invoice(b)).uncleared_balance!;
    assert.deepEqual(others, []);
    return committee(BILL_STATUS_UPDATE_URL, {
      ...cheque,
      payment_method: account.Bank,
      is_bill_settlement: 0,
      ...decision,
    });
  }
  await assert.rejects(decide({ status_id: 5, reject_reason_id: '' }), /choose the reason/);
  await decide({ status_id: 5, reject_reason_id: 2 });
  // The penalty of 100 is excluded only together with a cheque that clears.
  assert.equal((await invoice(b)).total_due, '1512.63');
  await decide({ status_id: 2, reject_reason_id: 2 });
  const { total_due, total_user_balance, uncleared_balance } = await invoice(b);
  assert.deepEqual([total_due, total_user_balance, uncleared_balance], ['1412.63', '500.00', []]);
  assert.deepEqual(heardBy(members.tenant), [
    'Your payment of Rs 500.00 for A 102 was rejected: The cheque has bounced.',
    'Rs 500.00 for A 102 was received. Your receipt is RC-1.',
  ]);
});

test("a payment is proposed for the book of the unit's unpaid bill, else of its latest, not for the newest book", async () => {
  const { db, addBook, a, may, bills, transaction, committee, invoice, money } = setUp();
  const [festival] = ['Festival', 'Club'].map(addBook);
  const lines = [{ ...bills.april.lines[0], account_id: accountIdsOf(db, festival).Maintenance }];
  transaction(work => issueBill(work, { ...bills.april, book_id: festival.id, penalty_type: 0, lines }, [a.id]));
  const proposed = async () => (await committee(BILL_UNIT_LIST, { id: a.id })).balancesheets![0].name;
  assert.equal(await proposed(), 'Cash (Main)');
  await committee(BILL_USER_DELETE_URL, (await invoice(a, may)).bill!);
  await committee(BILL_MAKE_PAID_URL, { ...(await invoice(a)).bill, ...money('2250') });
  assert.equal(await proposed(), 'Cash (Festival)');
});

test('only its payer hears that an uploaded payment was rejected, and nobody else on the unit', async () => {
  const { db, as, committee, members, heardBy } = setUp();
  await as(members.landlord)(BILL_RECEIPT_SAVE_URL, upload);
  const [{ id }] = db.findAll(Vouchers, {});
  await committee(BILL_STATUS_UPDATE_URL, { id, status_id: 5, reject_reason_id: 2 });
  assert.deepEqual([heardBy(members.landlord).length, heardBy(members.tenant)], [1, []]);
});

test('the grids show who has paid, who owes and who has read the bill', async () => {
  const { a, b, c, april, may, committee, as, invoice, money, members } = setUp();
  await committee(GENERATE_BILL_NOTIFY_UPDATE_URL, { generate_bill_id: april });
  await assert.rejects(committee(GENERATE_BILL_NOTIFY_UPDATE_URL, { generate_bill_id: april }), /already/);
  await as(members.tenant)(BILL_DETAILS_URL, { id: april });
  await committee(BILL_MAKE_PAID_URL, { ...(await invoice(a)).bill, ...money('1300', 'Cash') });
  const [inA, inB, inC] = [a, b, c].map(({ id }) => `unit_${id}`);

  const { data: grid } = await committee(BILL_TYPE_PAID_LIST_URL, { generate_bill_id: april, wing_id: 0 });
  assert.deepEqual(grid.bills, {
    [inA]: { status_id: 2, total_amount: '0.00', overdues: 0, payment_type: 'Cash', notification: { is_read: 0 } },
    [inB]: { status_id: 1, total_amount: '1512.63', overdues: 25, payment_type: '', notification: { is_read: 1 } },
    [inC]: { status_id: 1, total_amount: '600.00', overdues: 25, payment_type: '' },
  });
  assert.deepEqual(grid.advancedArr, { [inA]: { total_amount: '50.00' } });
  assert.equal(readWing(grid.wings[0]).floor_info[0][2].status, 1, 'the closed unit can be tapped');

  const owed = async (selectedItems?: number[]) =>
    (await committee(BILL_COLLECTION_LIST_URL, { selectedItems })).data.bills;
  assert.deepEqual(await owed([may]), { [inC]: { id: c.id, total_amount: '500.00', overdues: 0 } });
  assert.deepEqual((await owed([]))[inC], { id: c.id, total_amount: '1100.00', overdues: 25 });
  await committee(BILL_MAKE_PAID_URL, { ...(await invoice(c)).bill, ...money('600') });
  assert.deepEqual(Object.keys((await committee(BILL_OVERDUES_LIST_URL)).data.bills), [inB]);
});

test('a reminder reaches only those whom it concerns', async () => {
  const server = setUp();
  const { a, b, april, may, bills, transaction, as, committee, invoice, money, members, heardBy } = server;
  const stranger = server.member(server.home, 'user', { unit_id: b.id, status: memberStatus.waiting });
  await committee(BILL_MAKE_PAID_URL, { ...(await invoice(a)).bill, ...money('1251') });
  for (const [reminder_type, generate_bill_id] of [
    ['bill', april],
    ['bill', may],
    ['meter', april],
    ['meter', may],
    ['bill_all'],
  ])
    await committee(BILL_REMINDER_URL, { reminder_type, generate_bill_id });
  assert.deepEqual(heardBy(members.owner).slice(1), ['May, A 101: the meter reading is needed.']);
  assert.deepEqual(heardBy(members.landlord), [
    'April, A 102: Rs 1512.63 is due by 10 Apr 2027.',
    'May, A 102: the meter reading is needed.',
    'A 102: Rs 1512.63 is due on your bills.',
  ]);
  assert.deepEqual(heardBy(stranger), []);

  // Once what was uploaded covers the dues of its day, it is the committee's turn.
  for (const [total_amount_paid, reminders] of [
    ['1412', 2],
    ['0.63', 0],
  ] as const) {
    const before = heardBy(members.tenant).length;
    await as(members.tenant)(BILL_RECEIPT_SAVE_URL, { ...upload, payment_date: '2027-04-10', total_amount_paid });
    await committee(BILL_REMINDER_URL, { reminder_type: 'bill', generate_bill_id: april });
    await committee(BILL_REMINDER_URL, { reminder_type: 'bill_all' });
    assert.equal(heardBy(members.tenant).length - before, reminders);
    assert.equal((await committee(BILL_UNIT_LIST, { id: b.id })).has_paid, Number(!reminders));
  }
  assert.doesNotMatch(await committee.read(BILLS_PDF_DOWNLOAD_UNIT_ALL_URL, { bill_id: '""' }), /A 102/);

  // The money for a special bill waits in the wallet for "Make Paid". A rupee is there; deposits don't count.
  transaction(work => issueBill(work, { ...bills.april, settles_advances: 0 }, [a.id]));
  for (const [total_amount_paid, is_deposit, has_paid] of [
    ['1150', 1, 0],
    ['1149', 0, 1],
  ] as const) {
    await committee(WALLET_ADD_MONEY, { unit_id: a.id, is_deposit, ...money(total_amount_paid) });
    assert.equal((await committee(BILL_UNIT_LIST, { id: a.id })).has_paid, has_paid);
  }
});

test("an owner finds behind a further flat's reminder its dues, and behind a receipt their own payment whole", async () => {
  const { db, b, c, account, as, committee, members } = setUp();
  const { owner, landlord, tenant } = members;
  db.insert(ExtraUnits, { unit_id: c.id, membership_id: owner.id });
  const latest = ({ id }: Membership) => {
    const { message, navigate, data } = db.findAll(Notifications, { membership_id: id }).at(-1)!;
    return { message, navigate, data: JSON.parse(data).data };
  };

  await committee(BILL_REMINDER_URL, { reminder_type: 'bill_all' });
  const { message, navigate, data } = latest(owner);
  assert.deepEqual(
    [message, navigate],
    ['A 103: Rs 1100.00 is due on your bills. The committee takes the payment.', 'BillUnit'],
  );
  assert.equal((await as(owner)(BILL_UNIT_LIST, data)).total_due, '1100.00');
  await assert.rejects(as(owner)(BILL_UNIT_LIST, { id: b.id }), /not allowed/);
  const seen = await as(landlord)(BILL_UNIT_LIST, { id: b.id });
  assert.partialDeepStrictEqual(seen, { total_due: '1512.63', billing_details: { billing_mobile: '' } });

  const cheque = { payment_mode: 3, cheque_number: '400123', receipt_notes: 'n'.repeat(2000) };
  await as(tenant)(BILL_RECEIPT_SAVE_URL, { ...upload, ...cheque });
  const [{ id }] = db.findAll(Vouchers, {});
  const decision = { id, status_id: 2, payment_method: account.Bank, payment_date: '2027-05-05' };
  await committee(BILL_STATUS_UPDATE_URL, decision);
  for (const [member, cheque_number, notes, hasProof] of [
    [tenant, '400123', 200, true],
    [landlord, '', 0, false],
  ] as const) {
    const { navigate, data } = latest(member);
    assert.partialDeepStrictEqual(data, { name: 'Payment RC-1', amount: '500.00', cheque_number });
    assert.deepEqual([navigate, data.receipt_notes.length, !!data.receipt_image], ['WalletView', notes, hasProof]);
  }
});

test('no notification shows a receipt as it was before it was corrected or deleted', async () => {
  for (const endpoint of [WALLET_UPDATE_MONEY, WALLET_DELETE_MONEY]) {
    const { db, b, committee, members, money, heardBy } = setUp();
    const toldOfIt = () => heardBy(members.tenant).filter(message => message.includes('receipt is RC-1')).length;
    await committee(WALLET_ADD_MONEY, { ...money('5000'), unit_id: b.id });
    assert.equal(toldOfIt(), 1);
    await committee(endpoint, { ...money('500'), id: db.findAll(Vouchers, {})[0].id });
    assert.equal(toldOfIt(), 0);
  }
});

test('deleting an invoice or a bill returns its payments to the wallets; a bill needs the password and all its wings', async () => {
  const server = setUp();
  const { a, b, home, wingA, april, committee, invoice, money, members, heardBy } = server;
  for (const unit of [a, b]) await committee(BILL_MAKE_PAID_URL, { ...(await invoice(unit)).bill, ...money('400') });
  await committee(GENERATE_BILL_NOTIFY_UPDATE_URL, { generate_bill_id: april });
  await committee(BILL_USER_DELETE_URL, (await invoice(a)).bill!);
  const deleted = await invoice(a);
  assert.deepEqual([deleted.bill_created, deleted.total_user_balance], [0, '400.00']);
  assert.deepEqual(
    [members.owner, members.tenant].map(member => heardBy(member).some(message => message.startsWith('April,'))),
    [false, true],
  );

  server.db.update(Units, b.id, { wing_id: server.wing(home, { name: 'B', floors: 1, units: 1 }).id });
  const limited = server.as(server.admin(home, { permission_wing_id: wingA.id }));
  await assert.rejects(limited(GENERATED_BILLS_DELETE_URL, { id: april, password: 'secret' }), /other wings too/);
  await assert.rejects(committee(GENERATED_BILLS_DELETE_URL, { id: april }), /password/i);
  assert.match(
    (await committee(GENERATED_BILLS_DELETE_URL, { id: april, password: 'secret' })).message!,
    /Rs 400.00 .* wallets/,
  );
  checkInvariants(server);
});

test("a resident who may see the dues gets no neighbour's number where the society hides them", async () => {
  const { db, b, home, as, members } = setUp();
  db.insert(MemberPermissions, { society_id: home.id, unit_status_id: 1, data: '{"md215":1}' });
  for (const contact_hide of [1, 0]) {
    db.update(Societies, home.id, { contact_hide });
    const sent = JSON.stringify(await as(members.owner)(BILL_UNIT_LIST, { id: b.id }));
    assert.deepEqual([sent.includes('1512.63'), sent.includes(members.tenant.contact)], [true, !!contact_hide]);
  }
});

test('the downloads hold the invoice, its receipts, the defaulters, or the invoices of a period', async () => {
  const { db, b, home, may, committee, as, invoice, money, members } = setUp();
  db.update(Societies, home.id, { billing_name: 'Green Meadows Ltd', billing_address: 'Pune 411001' });
  db.update(Memberships, members.tenant.id, { billing_address: 'Unit 7, Mill Road', gst_number: '27AAACR5055K1Z7' });
  const { bill } = await invoice(b);
  await committee(BILL_MAKE_PAID_URL, { ...bill, ...money('500') });
  const tenant = as(members.tenant);
  const names = /Mill Road.*27AAACR5055K1Z7.*Green Meadows Ltd, Pune 411001/;
  for (const status_id of [1, 2]) {
    assert.match(await tenant.read(BILL_DOWNLOAD, { id: bill!.id, status_id }), names);
    assert.doesNotMatch(await as(members.landlord).read(BILL_DOWNLOAD, { id: bill!.id, status_id }), /Mill|27A/);
  }
  assert.match(
    await tenant.read(BILL_DOWNLOAD, { id: bill!.id, status_id: 1 }),
    /Tara.*A 102.*850.5 sq ft at Rs 0.25.*Penalty.*25 days.*100.00.*Total.*1,512.63.*Paid.*500.00.*Due.*1,012.63/,
  );
  assert.match(await tenant.read(BILL_DOWNLOAD, { id: bill!.id, status_id: 2 }), /Receipt RC-1.*April.*500.00/);

  assert.match(
    await committee.read(BILLS_PDF_DOWNLOAD_UNIT_ALL_URL, { bill_id: '""' }),
    /A 101.*A 102.*A 103.*Total \| Rs 3,362.63/,
  );
  assert.deepEqual((await committee.read(BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL, { bill_id: [may] })).match(/A 10\d/g), [
    'A 103',
  ]);
  const printed = await committee.read(BILLS_PDF_DOWNLOAD_UNIT_ALL_URL, {
    start_date: '2027-05-01',
    end_date: '',
    bill_id: [],
  });
  assert.deepEqual(printed.match(/April|\| May/g), ['| May', '| May', '| May']);
});
