import assert from 'node:assert/strict';
import { test } from 'node:test';
import { schema } from '../core/database/schema.ts';
import { moneyServer } from '../money/money.testing.ts';
import { payerFields } from '../money/payers.ts';
import { receive } from '../money/payments.ts';
import { Vouchers } from '../money/tables.ts';
import { endMembership } from './past-members.ts';

test('old payments are given to whom they name, also where a tenant has left since, and to nobody who came later', () => {
  const { db, home, members, b, member, person, transaction, on } = moneyServer();
  const { landlord, tenant, committee } = members;
  const pay = (payer: typeof tenant) =>
    transaction(work =>
      receive(work, b, { amount: 100, date: work.today, isWaiting: true, details: payerFields(payer) }),
    );
  for (const payer of [landlord, tenant]) pay(payer);
  on('2027-04-01');
  transaction(work => endMembership({ ...work, society: home, member: committee }, tenant));
  on('2027-04-02');
  // The next tenant has the same name.
  const next = member(home, 'user', { person: person({ first_name: 'Tara' }), unit_id: b.id, unit_status_id: 3 });
  pay(next);
  db.run`update vouchers set payer_id = null`;
  schema.migrations.get('2026-12-27 households')!.run!(db);
  assert.deepEqual(
    db.findAll(Vouchers, {}).map(({ payer_id }) => payer_id),
    [landlord.id, null, next.id],
  );
});
