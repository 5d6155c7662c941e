import {
  GENERATE_BILL_URL,
  GENERATE_NOT_REGULAR_BILL_URL,
  type PostedBill,
} from '../../protocol/billing/bill-forms.ts';
import { addDays } from '../../protocol/dates.ts';
import { penaltyOccurrence, priceType } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { fullName } from '../../protocol/values.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { date, flag, id, integer, required } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import type { BillFields } from '../money/bills.ts';
import { billableAccountsOf } from '../money/books.ts';
import { natureOf } from '../money/chart.ts';
import { Books } from '../money/tables.ts';
import { postedLines, readPeriod, readTerms, requiredSelection, unitIdsOf } from './bill-fields.ts';
import { BillTypes, formOf, postedType, recordOf, saveType, typesOf, type StoredType } from './bill-type-records.ts';
import { notYetBilled } from './billed-already.ts';
import { sendBill, sentences } from './issuing.ts';
import { readLine } from './item-records.ts';

type Call = MemberCall<PostedBill>;

/** The advance payment form posts a single-charge type: prices in place of lines, days in place of a date, no accounts. */
function completed(call: Call): Call['body'] {
  const { db, body, today } = call;
  if (body.amount === undefined || postedLines(body.bill_item).length) return body;
  const book = own(call, Books, body.balancesheet_id);
  const income = billableAccountsOf(db, book.id).find(account => natureOf(account) === 'income');
  if (!income) throw new Refusal(`Please add an income account to ${book.name} first.`);
  return {
    ...body,
    bill_item: [{ ...body, desc: '', ledger_account_id: income.id }],
    due_date: addDays(today, integer(body.number_of_due_days, 'Dues (Number of days)', 0, 366)),
    penalty_time: penaltyOccurrence.once,
    penalty_ledger_account_id: income.id,
  };
}

/** The minimum that a metered single-charge type has for the whole bill holds for each line without one of its own. */
const withMinimum = (body: Call['body'], line: Record<string, unknown>) =>
  id(body.type) === priceType.metered && flag(body.is_minimum) && !flag(line.is_minimum)
    ? { ...line, is_minimum: 1, minimum_amount: body.minimum_amount }
    : line;

/** How a bill is kept as a template: in place of the one that it was started from, if that has the same name. */
function readTemplate(call: Call, isRegular: boolean, source?: StoredType) {
  const is_regular = Number(isRegular);
  const name = required(call.body.template_name, 'Template Name', 100);
  const named = typesOf(call).filter(
    type =>
      type.kind === 'template' &&
      type.is_regular === is_regular &&
      recordOf(type).template_name?.toLowerCase() === name.toLowerCase(),
  );
  const before = named.find(({ id }) => id === source?.id);
  if (named.length && !before)
    throw new Refusal(
      `There is a template "${name}" already. Please give this one another name, or start the bill from that template to replace it.`,
    );
  return { kind: 'template', is_regular, before } as const;
}

function generate(call: Call, isRegular: boolean) {
  const { db, society, member, today } = call;
  const source = postedType(call, call.body.id);
  const body = completed(call);
  const terms = readTerms(body);
  const selectedItems = requiredSelection(call, body.selectedItems, isRegular);
  const bill: BillFields = {
    ...terms,
    ...readPeriod(body),
    society_id: society.id,
    is_regular: Number(isRegular),
    invoice_date: date(body.invoice_date, 'Invoice Date') || today,
    selection: selectedItems.join(),
    lines: postedLines(body.bill_item).map(line => readLine(withMinimum(body, line))),
    created_by: fullName(member),
  };
  const template = flag(body.save_as_template) && readTemplate(call, isRegular, source);
  // Two admins, or one who did not see the first answer, must not send the same bill twice.
  const { unitIds, already } = notYetBilled(db, bill, isRegular ? unitIdsOf(db, selectedItems) : selectedItems);
  if (!unitIds.length)
    throw new Refusal(`${already} If this is another bill, please give it another name or other dates.`);
  if (flag(body.validate))
    return { message: 'The bill is in order.', notice: already && `${already} Only the others will get it.` };

  const { message } = sendBill(call, bill, unitIds, flag(body.notify_member));
  if (source?.kind === 'draft') db.delete(BillTypes, source.id);
  if (template) {
    const form = formOf({ ...call, body: { ...body, selectedItems } }, 'template', template.before);
    saveType(call, form, { ...template, selectedItems: form.selectedItems });
  }
  return { message: sentences(message, already) };
}

const rights = { permission: adminMay.generateBill };
answer('admin', GENERATE_BILL_URL, rights, call => generate(call, true));
answer('admin', GENERATE_NOT_REGULAR_BILL_URL, rights, call => generate(call, false));
