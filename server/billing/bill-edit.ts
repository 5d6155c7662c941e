import {
  GENERATE_BILL_EDIT_DETAILS,
  GENERATE_BILL_UPDATE_URL,
  GROUP_GENERATE_BILL_UPDATE_URL,
  type PostedBill,
} from '../../protocol/billing/bill-forms.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { billOf, reachesBill, wholeBillOf, wingLimitOf } from '../collection/bill-access.ts';
import { effectsNotice } from '../collection/effects-notice.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { outdated } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { id, text } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { merged, versionOf } from '../core/requests/versions.ts';
import { editBill, someOf, type LineFields } from '../money/bills.ts';
import { withEffects } from '../money/effects.ts';
import { billRecord } from '../money/invoice-records.ts';
import { changedMeanwhile } from '../money/invoices.ts';
import { BillLines, Bills, type Bill } from '../money/tables.ts';
import {
  billChoicesOf,
  postedLines,
  readIds,
  readPenalty,
  readPeriod,
  readTitle,
  requiredSelection,
  unitIdsOf,
  type Posted,
} from './bill-fields.ts';
import { lineKeys } from './bill-type-records.ts';
import { sentences, skippedNotice } from './issuing.ts';
import { itemRecord, readLine } from './item-records.ts';
import { lineValues, withValues } from './line-values.ts';

const rights = { permission: adminMay.editBill };

const billedUnitsOf = (db: ReadOnlyDatabase, { id }: Bill) =>
  db.all<{ unit_id: number; wing_id: number }>`
    select unit_id, wing_id from invoices join units on units.id = unit_id where bill_id = ${id}`;

const linesOf = (db: ReadOnlyDatabase, bill: Bill) =>
  db.findAll(BillLines, { bill_id: bill.id }).map(line => ({
    ...itemRecord(line),
    bill_type_item_id: line.item_id,
    ledger_account_id: line.account_id,
    balancesheet_id: bill.book_id,
  }));

/** What the form edits, as it is sent and posted back. All about the penalty only makes sense together. */
const formValues = (form: Posted, lines: readonly Record<string, unknown>[]) => ({
  name: form.name,
  desc: form.desc,
  start_date: form.start_date,
  end_date: form.end_date,
  due_date: form.due_date,
  penalty: {
    penalty_enabled: text(form.penalty_enabled),
    penalty_type_id: text(form.penalty_type_id),
    penalty: text(form.penalty),
    penalty_time: text(form.penalty_time),
    penalty_days: text(form.penalty_days),
    penalty_ledger_account_id: text(form.penalty_ledger_account_id),
  },
  ...lineValues(lines, lineKeys),
});

function storedValues(db: ReadOnlyDatabase, bill: Bill) {
  const record = billRecord(bill);
  return formValues({ ...record, penalty_enabled: record.is_penalty }, linesOf(db, bill));
}

answer('admin', GENERATE_BILL_EDIT_DETAILS, rights, call => {
  const { db, body } = call;
  const bill = billOf(call, body.generate_bill_id);
  const limit = wingLimitOf(call);
  const units = billedUnitsOf(db, bill).filter(({ wing_id }) => !limit || wing_id === limit);
  const members = !bill.is_regular && { members_arr: units.map(({ unit_id }) => unit_id) };
  return {
    ...billChoicesOf(call, !!bill.is_regular, bill.id),
    ...members,
    data: {
      ...billRecord(bill),
      ...members,
      version: versionOf(storedValues(db, bill)),
      may_change: Number(reachesBill(call, bill)),
    },
    bill_item: linesOf(db, bill),
  };
});

type Call = MemberCall<PostedBill>;

/** The posted form. What its user has left alone is as it is stored by now. */
function formOf(call: Call): Call['body'] {
  const { db, body } = call;
  const lines = postedLines(body.bill_item);
  const edited = lines.filter(line => line.is_dirty);
  const values = merged(call, storedValues(db, own(call, Bills, body.id)), formValues(body, edited));
  return { ...body, ...values, ...values.penalty, bill_item: withValues(lines, lineKeys, values) };
}

/** Only the lines that went through the line form change, so that an older form undoes nobody else's edit. */
function linesAfter({ db, body }: Call, bill: Bill): LineFields[] {
  const lines = new Map<number, LineFields>(db.findAll(BillLines, { bill_id: bill.id }).map(line => [line.id, line]));
  const added: LineFields[] = [];
  for (const line of postedLines(body.bill_item)) {
    const line_id = id(line.id);
    if (!line_id) {
      added.push(readLine(line));
      continue;
    }
    if (!line.is_dirty) continue;
    const stored = lines.get(line_id);
    if (!stored) throw outdated(changedMeanwhile);
    lines.set(line_id, { ...readLine({ ...line, type: stored.type }), id: line_id, item_id: stored.item_id });
  }
  for (const line of postedLines(body.delete_item)) lines.delete(id(line.id));
  return [...lines.values(), ...added];
}

/** What the form has changed in the members of a special bill since it loaded them. */
function memberChanges(call: Call, billed: readonly number[]) {
  const { body } = call;
  const chosen = new Set(requiredSelection(call, body.selectedItems, false));
  const loaded = new Set(body.members_arr === undefined ? billed : readIds(body.members_arr));
  const added = chosen.difference(loaded);
  const removed = loaded.difference(chosen);
  const selection = [...new Set(billed).union(added).difference(removed)].join();
  return { addedUnitIds: [...added], removedUnitIds: [...removed], selection };
}

function update(call: Call) {
  const { db, body } = call;
  const bill = wholeBillOf(call, body.id);
  const unitIds = billedUnitsOf(db, bill).map(({ unit_id }) => unit_id);
  const limit = wingLimitOf(call);
  const wingIds = readIds(bill.selection.split(',')).filter(id => !limit || id === limit);
  const changes = {
    ...readTitle(body),
    ...readPeriod(body),
    ...readPenalty(body),
    lines: linesAfter(call, bill),
    // A regular bill keeps its wings, whatever is posted.
    ...(bill.is_regular ? { addedUnitIds: unitIdsOf(db, wingIds) } : memberChanges(call, unitIds)),
  };
  const { result, effects } = withEffects(call, () => editBill(call, bill, changes), { bill_id: bill.id });
  const { setByHand, ...skipped } = result;
  return {
    message: sentences(
      'Bill updated.',
      effectsNotice(db, effects),
      setByHand.length && `An amount that was set by hand stays as it was: ${someOf(setByHand)}.`,
      skippedNotice(skipped),
    ),
  };
}

for (const endpoint of [GENERATE_BILL_UPDATE_URL, GROUP_GENERATE_BILL_UPDATE_URL])
  answer('admin', endpoint, rights, call => update({ ...call, body: formOf(call) }));
