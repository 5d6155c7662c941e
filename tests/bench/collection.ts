import {
  BILL_COLLECTION_LIST_URL,
  BILL_OVERDUES_LIST_URL,
  BILL_TYPE_PAID_LIST_URL,
  BILL_UNIT_LIST,
} from '../../protocol/collection/collection.ts';
import { BILL_DETAILS_URL } from '../../protocol/collection/invoices.ts';
import { PAYMENT_RECEIPT } from '../../protocol/collection/receipts.ts';
import type { Endpoint } from '../../protocol/endpoint.ts';
import { httpRequest, startServer } from '../../server/testing.ts';
import { report, sorted } from './shared.ts';
import { yearOfBills } from './year-of-bills.ts';

export async function benchCollection() {
  const { file, token, bills, wingIds, unitIds } = yearOfBills('collection');
  const generate_bill_id = bills.at(-1)!.id;
  const { start_date, end_date } = bills.at(-2)!;
  /** Those that never pay have the longest pages. */
  const owing = unitIds.filter(id => id % 20 === 0);
  const everyday: Record<string, (turn: number) => [Endpoint, object]> = {
    "a bill's grid": turn => [BILL_TYPE_PAID_LIST_URL, { generate_bill_id, wing_id: wingIds[turn % wingIds.length] }],
    'the collection grid': () => [BILL_COLLECTION_LIST_URL, {}],
    'the overdue grid': () => [BILL_OVERDUES_LIST_URL, {}],
    "a unit's bills": turn => [BILL_UNIT_LIST, { id: owing[turn] }],
    "a unit's invoice": turn => [BILL_DETAILS_URL, { generate_bill_id, unit_id: owing[turn], view: 'individual' }],
    "a month's receipts": turn => [PAYMENT_RECEIPT, { start_date, end_date, page_index: turn % 2 }],
  };
  const { origin, kill } = await startServer(file);
  try {
    for (const [what, requestFor] of Object.entries(everyday)) {
      const times: number[] = [];
      for (let turn = 0; turn < 100; turn++) {
        const [endpoint, fields] = requestFor(turn);
        const request = httpRequest('admin', endpoint, { ...fields, token });
        const [{ headers }, body] = [request, await request.text()];
        const start = performance.now();
        const response = await (
          await fetch(origin + new URL(request.url).pathname, { method: 'POST', headers, body })
        ).text();
        times.push(performance.now() - start);
        if (response.includes('"error":true')) throw new Error(response);
      }
      report(`95 of 100 requests for ${what}, with a year of bills`, sorted(times)[94], 20);
    }
  } finally {
    await kill();
  }
}
