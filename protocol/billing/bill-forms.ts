import { format } from '../dates.ts';
import { post, type ApiResponse, type ListResponse, type Versioned } from '../endpoint.ts';
import type { GeneratedBill } from '../money/records.ts';
import type { Named } from '../options.ts';
import { number_suffix_of, same } from '../values.ts';
import type { BillItem, Figure, Prices, PriceType } from './item-templates.ts';

/** A bill as its forms hold it. A key that nobody has filled in is missing; switches are 0 or 1. */
export type BillRecord = Versioned &
  Partial<
    Record<
      | 'name'
      | 'desc'
      | 'template_name'
      | 'start_date'
      | 'end_date'
      | 'invoice_date'
      | 'due_date'
      | 'tax_desc'
      | 'schedule_start_from'
      | 'schedule_msg',
      string
    > &
      Record<
        | 'id'
        | 'is_regular'
        | 'balancesheet_id'
        | 'is_advanced_settlement'
        | 'save_as_template'
        | 'notify_member'
        | 'penalty_enabled'
        | 'penalty_time'
        | 'penalty_days'
        | 'penalty_type_id'
        | 'penalty'
        | 'penalty_ledger_account_id'
        | 'tax_enabled'
        | 'tax'
        | 'tax_ledger_account_id'
        | 'schedule_duration_month'
        | 'schedule_due_day_of_month'
        | 'schedule_day_of_month'
        | 'schedule_duration_days'
        | 'number_of_due_days'
        | 'is_minimum'
        | 'minimum_amount'
        | 'wing_id',
        Figure
      > &
      // A single-charge type has prices in place of lines.
      Prices & {
        /** The wings of a regular bill, the members of a special one. */
        selectedItems: Figure[];
        /** The members that a generated special bill had when it was loaded. */
        members_arr: Figure[];
      }
  >;

/** A stored draft, template, schedule or single-charge type. */
export type BillType = BillRecord & { id: number };

/** The `status` of a deletion. A schedule goes as a template. */
export const BillTypeStatus = { template: 3, draft: 4 } as const;

/** The codes among a schedule's due rules. Any other number is so many days after the bill date. */
export const ScheduleDueRule = { endOfMonth: 31, endOfNextMonth: 60 } as const;

function dueText(rule: number | string) {
  if (same(rule, ScheduleDueRule.endOfMonth)) return 'due date will be end of the month';
  if (same(rule, ScheduleDueRule.endOfNextMonth)) return 'due date will be end of the next month';
  return `due will be ${number_suffix_of(rule)} day(s) from bill date.`;
}

/** Empty until start, period and due rule are all chosen. */
export function scheduleSentence(schedule: BillRecord) {
  const { schedule_start_from, schedule_duration_month: months, schedule_due_day_of_month: rule } = schedule;
  const day = format(schedule_start_from, 'Do');
  if (!day || !months || !rule) return '';
  return `Bill date will be ${day} of every ${months} months and ${dueText(rule)}`;
}

type BookChoice = Named & { ledger_accounts?: Named[] };

/** A wing, a member, or a group of members. */
export type Recipient = { id: Figure; name: string; children?: Recipient[] };

export type BillChoices = { category?: PriceType[]; wings?: Recipient[]; balancesheet?: BookChoice[] };

export type BillTypeDetails = ApiResponse &
  BillChoices & {
    /** 0 when `data` is a stored type. */
    new_flag?: Figure;
    data?: BillRecord;
    bill_item?: BillItem[];
    schedule_duration?: Named[];
    bill_due_creation_range?: Named[];
  };

export type GeneratedBillDetails = ApiResponse &
  BillChoices & { data: GeneratedBill & BillRecord; bill_item?: BillItem[]; members_arr?: Figure[] };

/** `data` has the single-charge types. */
type BillTypeLists = ListResponse<BillType> &
  BillChoices &
  Partial<
    Record<'templates' | 'draft' | 'schedules', BillType[]> &
      Record<'message_template' | 'message_draft' | 'message_schedule', string>
  >;

/** `bill_item` and `delete_item` are lists of lines as JSON text. With `validate` "true" nothing is stored. */
export type PostedBill = BillRecord & { bill_item: string; delete_item?: string; validate?: 'true' | 'false' };

/** `notice` is for whoever is about to save what was checked. */
type CheckedBill = ApiResponse & { notice?: string };

export const BILL_TYPE_LIST_URL = post<{ is_regular?: Figure }, BillTypeLists>('bill_types/all', { as: 'form' });
export const BILL_TYPE_NOT_REGULAR_LIST_URL = post<{ is_regular?: Figure }, BillTypeLists>(
  'bill_types/not/regular/all',
  { as: 'form' },
);
export const BILL_TYPE_DETAILS_URL = post<BillRecord & { scheduler?: number }, BillTypeDetails>('bill_types/details');
export const BILL_TYPES_SAVE_DRAFT_URL = post<PostedBill>('bill_types/draft/save');
export const BILL_TYPE_SAVE_URL = post<BillRecord>('bill_types/save', { roles: ['admin', 'user'] });
export const BILL_TYPE_NOT_REGULAR_SAVE_URL = post<BillRecord>('bill_types/not/regular/save');
export const BILL_TYPE_DELETE_URL = post<{ id?: Figure; status?: number }>('bill_types/delete', { alsoAs: 'form' });

export const GENERATE_BILL_URL = post<PostedBill, CheckedBill>('bills/generate/bill', { roles: ['admin', 'user'] });
export const GENERATE_NOT_REGULAR_BILL_URL = post<PostedBill, CheckedBill>('bills/generate/not/regular/bill');
export const GENERATE_SCHEDULE_BILL_URL = post<PostedBill, CheckedBill>('bills/generate/bill/schedule');

export const GENERATE_BILL_EDIT_DETAILS = post<{ generate_bill_id: Figure; is_regular: number }, GeneratedBillDetails>(
  'bills/generate/edit/details',
  { as: 'form' },
);
export const GENERATE_BILL_UPDATE_URL = post<PostedBill, CheckedBill>('bills/generate/update');
export const GROUP_GENERATE_BILL_UPDATE_URL = post<PostedBill, CheckedBill>('bills/group/generate/update');
