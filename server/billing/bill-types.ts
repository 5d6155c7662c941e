import {
  BILL_TYPE_DELETE_URL,
  BILL_TYPE_DETAILS_URL,
  BILL_TYPE_LIST_URL,
  BILL_TYPE_NOT_REGULAR_LIST_URL,
  BILL_TYPE_NOT_REGULAR_SAVE_URL,
  BILL_TYPE_SAVE_URL,
  BILL_TYPES_SAVE_DRAFT_URL,
  type BillRecord,
} from '../../protocol/billing/bill-forms.ts';
import type { BillItem } from '../../protocol/billing/item-templates.ts';
import { addDays } from '../../protocol/dates.ts';
import { penaltyOccurrence, priceType } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { flag, integer, required } from '../core/requests/read.ts';
import { amount } from '../money/amounts.ts';
import { billChoicesOf, readSelection } from './bill-fields.ts';
import {
  BillTypes,
  formOf,
  linesOfType,
  postedType,
  recordOf,
  saveType,
  typesOf,
  type StoredType,
} from './bill-type-records.ts';
import { readLine } from './item-records.ts';
import { dueRules, periods } from './schedule-dates.ts';

const rights = { permission: adminMay.generateBill };

function listsOf(call: MemberCall, isRegular: boolean) {
  const types = typesOf(call).filter(({ is_regular }) => !!is_regular === isRegular);
  const ofKind = (wanted: StoredType['kind']) => types.filter(({ kind }) => kind === wanted).map(recordOf);
  const data = ofKind('single');
  return {
    total: data.length,
    data,
    ...billChoicesOf(call, true),
    message: 'No bill types yet. Add the first one.',
    templates: ofKind('template'),
    draft: ofKind('draft'),
    schedules: ofKind('schedule').map(schedule => ({ ...schedule, template_name: schedule.name })),
    message_template: 'No templates yet. Tap + to create a bill, and switch on "Save as Template" to use it again.',
    message_draft: 'No drafts. "Save as Draft" keeps an unfinished bill here.',
    message_schedule: 'No schedules yet. Tap + to have a bill go out by itself, or open "Create Bill" to make one now.',
  };
}

// The list of single-charge types sends no `is_regular`.
answer('admin', BILL_TYPE_LIST_URL, rights, call => listsOf(call, flag(call.body.is_regular ?? 1)));
answer('admin', BILL_TYPE_NOT_REGULAR_LIST_URL, rights, call => listsOf(call, false));

/** A bill that starts from a single-charge type has its charge as one line, whose account is yet to be chosen. */
function asBill(type: StoredType, today: string) {
  const { amount, rent_amount, closed_amount, ...data } = recordOf(type);
  const line = { id: '', name: data.name, type: data.type, amount, rent_amount, closed_amount };
  const due_date = addDays(today, Number(data.number_of_due_days));
  return { data: { ...data, due_date, penalty_time: penaltyOccurrence.once }, bill_item: [line as BillItem] };
}

answer('admin', BILL_TYPE_DETAILS_URL, rights, call => {
  const { body, today } = call;
  const type = postedType(call, body.id);
  const choices = {
    ...billChoicesOf(call, flag(body.is_regular)),
    ...(flag(body.scheduler) && { schedule_duration: periods, bill_due_creation_range: dueRules }),
  };
  if (!type) return { ...choices, new_flag: 1, bill_item: [] };
  const stored = type.kind === 'single' ? asBill(type, today) : { data: recordOf(type), bill_item: linesOfType(type) };
  return { ...choices, new_flag: 0, ...stored };
});

answer('admin', BILL_TYPES_SAVE_DRAFT_URL, rights, call => {
  const before = postedType(call, call.body.id);
  const body = formOf(call, 'draft', before);
  const isRegular = flag(body.is_regular);
  const selectedItems = readSelection(call, body.selectedItems, isRegular);
  saveType(call, body, { kind: 'draft', is_regular: Number(isRegular), selectedItems, before });
  return { message: 'Draft saved.' };
});

function saveSingle(call: MemberCall<BillRecord>, is_regular: number) {
  const before = postedType(call, call.body.id);
  const body = formOf(call, 'single', before);
  required(body.name, 'Name', 100);
  required(body.desc, 'Description', 500);
  integer(required(body.number_of_due_days, 'Dues (Number of days)'), 'Dues (Number of days)', 0, 366);
  amount(body.penalty, 'Penalty');
  amount(body.tax, 'Tax');
  // The special form asks for one amount, which every chosen member pays.
  const posted = is_regular
    ? body
    : { ...body, type: priceType.fixed, rent_amount: body.amount, closed_amount: body.amount };
  readLine(posted);
  saveType(call, posted, { kind: 'single', is_regular, before });
  return { message: 'Bill type saved.' };
}

answer('admin', BILL_TYPE_SAVE_URL, rights, call => saveSingle(call, 1));
answer('admin', BILL_TYPE_NOT_REGULAR_SAVE_URL, rights, call => saveSingle(call, 0));

const deleted = {
  draft: 'Draft deleted.',
  template: 'Template deleted.',
  schedule: 'Schedule deleted. Its bills so far stay.',
  single: 'Bill type deleted.',
};

answer('admin', BILL_TYPE_DELETE_URL, rights, call => {
  const type = postedType(call, call.body.id);
  if (!type) throw new Refusal('Please choose what to delete.');
  call.db.delete(BillTypes, type.id);
  return { message: deleted[type.kind] };
});
