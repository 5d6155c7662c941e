import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BILL_SAVE_URL } from '../../protocol/billing/meters.ts';
import { BILL_DETAILS_URL } from '../../protocol/collection/invoices.ts';
import { BILLS_URL } from '../../protocol/collection/my-bills.ts';
import type { UnitInvoiceItem } from '../../protocol/money/records.ts';
import { sql } from '../core/database/sql.ts';
import { Files } from '../core/documents/files.ts';
import { Notifications } from '../core/messages/notify.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { Societies } from '../core/society/records.ts';
import { issueBill } from '../money/bills.ts';
import { deleteInvoice, editCharge } from '../money/invoices.ts';
import { moneyServer } from '../money/money.testing.ts';
import { notifyOfInvoices } from '../money/notices.ts';
import { standings } from '../money/standing.ts';
import { InvoiceLines, Invoices } from '../money/tables.ts';
import { attempt } from '../testing.ts';

const image = new File([new Uint8Array([0xff, 0xd8, 0xff])], 'meter.jpg');

test("a resident's reading is taken once, and completes the bill where the previous one is known", async () => {
  const { db, a, b, bills, members, request, enter, transaction, on } = moneyServer();
  const [owner, tenant] = [members.owner, members.tenant].map(member => ({ token: enter(member) }));
  async function issue(month: string) {
    on(`2027-${month}-02`);
    const dates = { invoice_date: `2027-${month}-01`, due_date: `2027-${month}-10` };
    const { id } = transaction(work => issueBill(work, { ...bills.may, ...dates }, [a.id, b.id])).bill;
    return ((await request('user', BILL_DETAILS_URL, { id }, owner)).data as UnitInvoiceItem[])[1].id;
  }
  const send = async (fields: object, as = owner) =>
    (await attempt(request('user', BILL_SAVE_URL, { image, ...fields }, as))).message;
  const unpaid = async () =>
    (await request('user', BILLS_URL, {}, owner)).unpaid.map(bill => [
      bill.status_id,
      bill.partial_amount,
      bill.number_of_days,
    ]);

  const first = await issue('05');
  assert.match((await send({ id: first, unit: '140' }))!, /committee will add the previous/);
  assert.deepEqual(await unpaid(), [[3, '0.00', -8]]);
  transaction(work => editCharge(work, db.get(InvoiceLines, first), { previous_reading: 100 }));

  const id = await issue('06');
  const refusals = [
    [{ unit: '' }, /required/],
    [{ unit: 'many' }, /must be a number/],
    [{ unit: '139' }, /below the previous one, 140/],
    [{ unit: '150', image: undefined }, /choose image/],
    [{ unit: '150', id: first }, /entered already/],
  ] as const;
  for (const [fields, message] of refusals) assert.match((await send({ id, ...fields }))!, message);
  assert.match((await send({ id, unit: '150' }, tenant))!, /no such bill/);
  assert.equal(await send({ id, unit: '150.5' }), 'Reading saved. Rs 1026.25 is due on this bill.');
  assert.deepEqual(await unpaid(), [
    [1, '1122.00', 23],
    [1, '1026.25', -8],
  ]);

  const { invoice_id } = db.get(InvoiceLines, id);
  transaction(work => deleteInvoice(work, db.get(Invoices, invoice_id)));
  assert.deepEqual(
    db.findAll(Files, {}).map(({ path }) => path),
    [`/uploads/bill/${db.get(InvoiceLines, first).image}`],
    "a meter's photo goes with its invoice",
  );
});

test('a bill’s notification opens where its reading is entered, and counts on My Bills only while it waits there', async () => {
  const { db, a, b, bills, members, request, enter, transaction } = moneyServer();
  const { owner } = members;
  db.insert(ExtraUnits, { unit_id: b.id, membership_id: owner.id });
  const issue = (name: string, unit_id: number) =>
    transaction(work => {
      const { bill } = issueBill(work, { ...bills.may, name }, [unit_id]);
      notifyOfInvoices(
        { ...work, society: db.get(Societies, bill.society_id) },
        bill,
        standings(work, sql`bill_id = ${bill.id}`),
        'meter',
      );
      return bill.id;
    });
  const [id] = [issue('Home', a.id), issue('Extra unit', b.id)];
  const unread = () => db.findAll(Notifications, { membership_id: owner.id, is_read: 0 }).map(row => row.navigate);
  assert.deepEqual(unread().toSorted(), ['InvoiceAllItem', 'InvoiceVariable']);
  await request('user', BILLS_URL, {}, { token: enter(owner) });
  assert.deepEqual(unread(), ['InvoiceAllItem']);
  await request('user', BILL_DETAILS_URL, { id }, { token: enter(owner) });
  assert.deepEqual(unread(), []);
});
