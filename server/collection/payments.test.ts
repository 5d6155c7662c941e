import assert from 'node:assert/strict';
import { test, type TestContext } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { BILL_STATUS_UPDATE_URL } from '../../protocol/collection/collection.ts';
import { BILLS_URL } from '../../protocol/collection/my-bills.ts';
import * as at from '../../protocol/collection/payments.ts';
import {
  WALLET_DELETE_MONEY,
  WALLET_EDIT_VIEW_URL,
  WALLET_UPDATE_MONEY,
  WALLET_URL,
} from '../../protocol/collection/wallet.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { ledgerGroup } from '../../protocol/money/kinds.ts';
import { Notifications } from '../core/messages/notify.ts';
import type { Settings } from '../core/settings.ts';
import { issueBill } from '../money/bills.ts';
import { checkInvariants, moneyServer } from '../money/money.testing.ts';
import { balances } from '../money/standing.ts';
import { Accounts, Vouchers } from '../money/tables.ts';
import { openPracticeGateway } from '../scenarios/practice-gateway.ts';
import { attempt, httpRequest } from '../testing.ts';
import { proof } from './payments.fixture.ts';

/** The owner owes 1,150. The society has a real account, and the network leads to the practice gateway. */
function billed(t: TestContext, { hasAccount = true, isDemo = false } = {}) {
  const gateway = openPracticeGateway();
  const settings: Settings = isDemo ? { practiceGateway: gateway } : {};
  if (hasAccount) settings.gatewayAccounts = { 100000: gateway.account };
  const network = t.mock.method(globalThis, 'fetch', (request: unknown) => gateway.fetch(request as Request)).mock;
  t.mock.method(console, 'warn', () => {});
  const server = moneyServer(settings);
  const { a, b, members } = server;
  server.on('2027-04-01');
  server.transaction(work => issueBill(work, server.bills.april, [a.id, b.id]));
  const as =
    (member: typeof members.owner) =>
    <Body, Result extends ApiResponse>(
      endpoint: Endpoint<Body, Result>,
      body: { [Key in keyof Body]?: unknown } = {},
    ) =>
      server.request(member.role, endpoint, body, { token: server.enter(member) });
  const [owner, tenant, committee] = [members.owner, members.tenant, members.committee].map(as);
  const wallet = () => {
    const { due, balance } = balances(server.asOf(), a.id);
    return `${due / 100}/${balance / 100}`;
  };
  return { server, gateway, network, owner, tenant, committee, wallet };
}

/** The owner has opened a checkout for 1,200. */
async function checkout(t: TestContext) {
  const world = billed(t);
  const { payment } = await world.owner(at.RAZORPAY_BILL_PAYMENT_REQUEST_URL, { amount: 1200 });
  const report =
    (endpoint: typeof at.RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL) =>
    async (razor_payment_id = 'pay_x') =>
      (await world.owner(endpoint, { payment_id: payment!.txn_id, razor_payment_id })).payment!.status_id;
  return {
    ...world,
    payment: payment!,
    pay: (changes = {}) => world.gateway.pay(payment!.order_id!, changes),
    success: report(at.RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL),
    failure: report(at.RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL),
    goDown: () => world.network.mockImplementationOnce(async () => Response.json({}, { status: 503 })),
    runJobsOn: (day: string) => (world.server.on(day), world.server.runJobs()),
  };
}

const [unpaid, paid] = ['1150/0', '0/50'];
const cases: Record<string, [(world: Awaited<ReturnType<typeof checkout>>) => Promise<unknown>, unknown, string]> = {
  'a payment is captured and credited': [
    async ({ pay, success, gateway }) => [await success(pay()), gateway.payments[0].status],
    [2, 'captured'],
    paid,
  ],
  'a forged success': [({ success }) => success(), 1, unpaid],
  "another person's payment": [
    async ({ tenant, owner, gateway, success }) => {
      const { txn_id, order_id } = (await tenant(at.RAZORPAY_BILL_PAYMENT_REQUEST_URL, { amount: 1200 })).payment!;
      const theirs = gateway.pay(order_id!);
      const claimed = await attempt(owner(at.RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL, { payment_id: txn_id }));
      return [await success(theirs), claimed.message];
    },
    [1, 'This payment is not known.'],
    unpaid,
  ],
  'a wrong amount': [({ pay, success }) => success(pay({ amount: 1_00, status: 'captured' })), 1, unpaid],
  'an amount that comes as text': [
    ({ pay, success }) => success(pay({ amount: '120000', status: 'captured' })),
    2,
    paid,
  ],
  'a wrong currency': [({ pay, success }) => success(pay({ currency: 'IDR', status: 'captured' })), 1, unpaid],
  'repeated reports, at once and later': [
    async ({ pay, success, failure }) => (pay(), [...(await Promise.all([success(), success()])), await failure()]),
    [2, 2, 2],
    paid,
  ],
  'a failure followed by success': [
    async ({ pay, success, failure }) => (pay({ status: 'failed' }), [await failure(), await success(pay())]),
    [6, 2],
    paid,
  ],
  'a reported failure of what was paid': [({ pay, failure }) => failure(pay()), 2, paid],
  'a reported failure while the bank still decides': [
    ({ pay, failure }) => failure(pay({ status: 'created' })),
    1,
    unpaid,
  ],
  'no report, then the bills load': [
    async ({ pay, owner }) => (pay(), (await owner(BILLS_URL)).total_due),
    '0.00',
    paid,
  ],
  'no report, then the wallet loads': [
    async ({ pay, owner }) => {
      const txn_ref_id = pay();
      const { transactions, total_user_balance } = await owner(WALLET_URL);
      return [transactions!.some(receipt => receipt.txn_ref_id === txn_ref_id), total_user_balance];
    },
    [true, '50.00'],
    paid,
  ],
  'no report, and the gateway is down on the fifth day': [
    async ({ pay, goDown, runJobsOn, wallet }) => {
      await runJobsOn('2027-04-05');
      pay();
      goDown();
      await runJobsOn('2027-04-06');
      const before = wallet();
      await runJobsOn('2027-04-07');
      return before;
    },
    unpaid,
    paid,
  ],
  'paid in the last minute of the due date and found out later: no penalty': [
    async ({ pay, server, owner }) => {
      pay({ created_at: Date.parse('2027-04-10T23:59:00+05:30') / 1000 });
      server.on('2027-04-12');
      return (await owner(WALLET_URL)).transactions![0].payment_date;
    },
    '2027-04-10',
    paid,
  ],
  'opened in time but paid a minute late: the penalty stays': [
    ({ pay, server, success }) => (
      server.on('2027-04-12'),
      success(pay({ created_at: Date.parse('2027-04-11T00:01:00+05:30') / 1000 }))
    ),
    2,
    '0/0',
  ],
  'the bank decides only after the fifth day': [
    async ({ pay, runJobsOn, gateway }) => {
      pay({ status: 'created' });
      await runJobsOn('2027-04-06');
      gateway.payments[0].status = 'captured';
      await runJobsOn('2027-04-07');
    },
    undefined,
    paid,
  ],
  'an abandoned checkout is asked about for five days': [
    async ({ runJobsOn, network }) => {
      network.resetCalls();
      for (const day of [2, 3, 4, 5, 6, 7, 8]) await runJobsOn(`2027-04-0${day}`);
      return network.callCount();
    },
    5,
    unpaid,
  ],
  'a gateway that is down': [
    async ({ pay, goDown, success, owner }) => {
      goDown();
      const { error } = await attempt(owner(at.RAZORPAY_BILL_PAYMENT_REQUEST_URL, { amount: 5 }));
      goDown();
      return [error, await success(pay())];
    },
    [true, 1],
    unpaid,
  ],
  'a slow gateway holds up no other request': [
    async ({ pay, success, network, gateway, tenant }) => {
      const [asked, slow] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
      network.mockImplementationOnce(
        (request: unknown) => (asked.resolve(), slow.promise.then(() => gateway.fetch(request as Request))),
      );
      const waiting = success(pay());
      await asked.promise;
      const { total_due } = await tenant(BILLS_URL);
      slow.resolve();
      return [total_due, await waiting];
    },
    ['1412.63', 2],
    paid,
  ],
  'a silent gateway does not keep the bills from loading': [
    async ({ network, owner }) => {
      network.mockImplementationOnce(async (request: unknown) => {
        await sleep(60_000, undefined, { signal: (request as Request).signal });
        throw new Error('The request was not given up.');
      });
      return Promise.race([owner(BILLS_URL).then(bills => bills.total_due), sleep(30_000, 'stuck', { ref: false })]);
    },
    '1150.00',
    unpaid,
  ],
};
for (const [name, [run, expected, wallet]] of Object.entries(cases))
  test(`checkout: ${name}`, async t => {
    const world = await checkout(t);
    assert.deepEqual(await run(world), expected);
    assert.equal(world.wallet(), wallet);
    checkInvariants(world.server);
  });

test("residents are offered what the committee has left on, and a gateway only with the society's account", async t => {
  const { server, owner, committee, network } = billed(t, { hasAccount: false });
  const offered = async () =>
    Object.values((await owner(at.MAKE_PAYMENT_GET_URL)).payment_method!).flatMap(ways => ways.map(({ name }) => name));
  await committee(at.PG_SETTING_SAVE_URL, { pg_settings: { md1: 0, md4: 1, md5: 1 } });
  assert.deepEqual(await offered(), ['Bank Transfer', 'Cheque']);
  const cash = { payment_mode: 1, total_amount_paid: 5, payment_date: '2027-04-01', image: proof };
  await assert.rejects(owner(at.BILL_RECEIPT_SAVE_URL, cash), /doesn't offer/);
  await assert.rejects(owner(at.RAZORPAY_BILL_PAYMENT_REQUEST_URL, { amount: 5 }), /doesn't offer/);
  assert.equal((await server.fetch(new Request('http://society.test/practice-gateway/order'))).status, 404);
  assert.equal(network.callCount(), 0);

  await committee(at.PG_SETTING_SAVE_URL, { pg_settings: { md2: 0, md3: 0 } });
  assert.deepEqual([(await owner(BILLS_URL)).visible_pay_now, (await owner(WALLET_URL)).visible_pay_now], [0, 0]);
});

test('a card is offered only while the books have a bank account that can receive the money', async t => {
  const { server, owner } = billed(t);
  const online = async () => (await owner(at.MAKE_PAYMENT_GET_URL)).payment_method!.online!.length;
  assert.equal(await online(), 1);
  server.db.update(Accounts, server.account.Bank, { group_id: ledgerGroup.cash });
  assert.equal(await online(), 0);
});

test('a gateway page exists in the demo only, charges nothing on being opened and sends no referrer', async t => {
  const open = ({ server }: ReturnType<typeof billed>) =>
    server.fetch(
      httpRequest('user', at.PAYTM_PAYMENT_URL, { token: server.enter(server.members.owner), amount: 1200 }),
    );
  assert.equal((await open(billed(t))).status, 403);
  const demo = billed(t, { isDemo: true });
  const page = await open(demo);
  assert.deepEqual([page.status, page.headers.get('referrer-policy')], [200, 'no-referrer']);
  assert.equal((await demo.owner(BILLS_URL)).total_due, '1150.00');
});

test('an upload waits for the committee of its wing, and the third kind of transfer is no cheque', async t => {
  const { server, owner, committee, wallet } = billed(t);
  const { db, home, members } = server;
  server.admin(home, { permission_wing_id: server.wing(home, { name: 'B', floors: 1, units: 1 }).id });
  const upload = {
    payment_mode: 2,
    payment_method: 3,
    total_amount_paid: '1150',
    payment_date: '2027-04-01',
    image: proof,
  };
  for (const wrong of [
    { image: undefined },
    { total_amount_paid: '0' },
    { payment_date: '2027-04-02' },
    { payment_mode: 4 },
  ])
    assert.ok((await attempt(owner(at.BILL_RECEIPT_SAVE_URL, { ...upload, ...wrong }))).error, JSON.stringify(wrong));
  await owner(at.BILL_RECEIPT_SAVE_URL, upload);
  assert.deepEqual(
    db
      .findAll(Vouchers, { society_id: home.id })
      .map(({ status, mode, transfer_kind, amount }) => [status, mode, transfer_kind, amount]),
    [[1, 2, 'IMPS', 1150_00]],
  );
  assert.equal(wallet(), unpaid);

  // Whoever of the committee decides, the payment is new to none of them any more.
  const colleague = server.admin(home);
  await owner(at.BILL_RECEIPT_SAVE_URL, upload);
  const newTo = () =>
    db
      .findAll(Notifications, { subject: 'Payment to approve', is_read: 0 })
      .map(({ membership_id, record_id }) => [membership_id, record_id]);
  const [first, second] = db.findAll(Vouchers, { society_id: home.id }).map(({ id }) => id);
  const ofSecond = [
    [members.committee.id, second],
    [colleague.id, second],
  ];
  assert.deepEqual(newTo(), [[members.committee.id, first], ...ofSecond]);
  await committee(BILL_STATUS_UPDATE_URL, { id: first, status_id: 5, reject_reason_id: 1 });
  assert.deepEqual(newTo(), ofSecond);
  await committee(WALLET_DELETE_MONEY, { id: second });
  assert.deepEqual(newTo(), []);
});

test('a payment that waits or was rejected is corrected outside the books, and nobody decides on or edits an old state', async t => {
  const { server, owner, committee, wallet } = billed(t);
  const { db, account, home } = server;
  const mira = server.enter(server.admin(home, { person: server.person({ first_name: 'Mira', last_name: 'Rao' }) }));
  const edit = (body: object) => server.request('admin', WALLET_UPDATE_MONEY, body as never, { token: mira });
  const cheque = { payment_mode: 3, bank_name: 'City Bank', cheque_number: '400123', image: proof };
  const rejection = { status_id: 5, reject_reason_id: 1 };
  const acceptance = { status_id: 2, payment_method: account.Bank, payment_date: '2027-04-01', is_bill_settlement: 1 };

  for (const decision of [rejection, acceptance]) {
    await owner(at.BILL_RECEIPT_SAVE_URL, { ...cheque, total_amount_paid: '12000', payment_date: '2027-04-01' });
    const { id, image } = db.findAll(Vouchers, { society_id: home.id }).at(-1)!;
    const { data, ledger_accounts } = await committee(WALLET_EDIT_VIEW_URL, { id, edit: true });
    assert.ok(ledger_accounts!.length);
    // No account is chosen, so the form has hidden the cheque.
    const form = { id, version: data.version, total_amount_paid: '12000.00', payment_date: '2027-04-01' };
    const stored = () => {
      const { amount, status, to_id, mode, cheque_number, notes, created_by } = db.get(Vouchers, id);
      return [amount, status, to_id, mode, cheque_number, notes, created_by];
    };

    await edit({ ...form, total_amount_paid: '1200' });
    const by = ', changed by Mira Rao on 01 Apr 2027';
    assert.deepEqual(stored(), [1200_00, 1, null, 3, '400123', '', by]);
    assert.equal(wallet(), unpaid);
    await assert.rejects(
      committee(BILL_STATUS_UPDATE_URL, { id, amount: '12000.00', ...decision }),
      /changed to Rs 1200.00 meanwhile/,
    );

    await committee(BILL_STATUS_UPDATE_URL, { id, amount: '1200.00', ...decision });
    const status = decision === acceptance ? 2 : 3;
    const to_id = decision === acceptance ? account.Bank : null;
    await edit({ ...form, receipt_notes: 'Two flats' });
    assert.deepEqual(stored(), [1200_00, status, to_id, 3, '400123', 'Two flats', `Asha Rao${by}`]);
    assert.equal(db.get(Vouchers, id).image, image);
    assert.equal(wallet(), decision === acceptance ? paid : unpaid);
    checkInvariants(server);
  }
});
