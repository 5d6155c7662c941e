import {
  GENERATE_BILL_UPDATE_URL,
  GENERATE_BILL_URL,
  GENERATE_NOT_REGULAR_BILL_URL,
  GENERATE_SCHEDULE_BILL_URL,
  GROUP_GENERATE_BILL_UPDATE_URL,
  type BillRecord,
  type Recipient,
} from '../../protocol/billing/bill-forms.ts';
import type { Figure } from '../../protocol/billing/item-templates.ts';
import { assign_empty } from '../../protocol/values.ts';
import { leavesOf } from '../common/blocks/choices.tsx';
import { listOf } from '../common/requests/responses.ts';

const regular = {
  is_regular: 1,
  title: 'Create Bill',
  endpoint: GENERATE_BILL_URL,
  page_name: 'generate_bill',
  confirmation: 'BillConfirmView',
  isEdit: false,
  isSchedule: false,
} as const;

const edit = { ...regular, title: 'Update Bill', isEdit: true } as const;

/** The five forms of a bill, by their routes. `page_name` tells the item templates which of them asks for a line. */
export const billKinds = {
  GenerateBill: regular,
  GroupGenerateBill: {
    ...regular,
    is_regular: 0,
    endpoint: GENERATE_NOT_REGULAR_BILL_URL,
    page_name: 'group_generate_bill',
    confirmation: 'GroupBillConfirmView',
  },
  GenerateBillSchedule: {
    ...regular,
    isSchedule: true,
    title: 'Schedule Bill',
    endpoint: GENERATE_SCHEDULE_BILL_URL,
    page_name: 'schedule_generate_bill',
    confirmation: 'GenerateBillConfirmSchedule',
  },
  GenerateEditBill: { ...edit, endpoint: GENERATE_BILL_UPDATE_URL, page_name: 'generate_edit_bill' },
  GroupGenerateEditBill: {
    ...edit,
    is_regular: 0,
    endpoint: GROUP_GENERATE_BILL_UPDATE_URL,
    page_name: 'group_generate_edit_bill',
  },
} as const;
export type BillForm = keyof typeof billKinds;

/** The wings or members with these ids, in the order in which they are offered. */
export function recipientsWith(offered: Recipient[] | undefined, ids: readonly Figure[] | undefined) {
  const wanted = new Set(listOf(ids).map(String));
  return leavesOf(listOf(offered)).filter(({ id }) => wanted.has(`${id}`));
}

export const namesOf = (offered: Recipient[] | undefined, ids: readonly Figure[] | undefined) =>
  recipientsWith(offered, ids)
    .map(({ name }) => name)
    .join(', ');

export const wingIdsOf = (bill: BillRecord) => assign_empty(bill.wing_id).split(',');
