import { post, type ApiResponse, type Versioned } from '../endpoint.ts';
import type { UnitInvoice } from '../money/records.ts';
import type { BillItem, Figure, LineChoices } from './item-templates.ts';

/** A line of one unit's bill while it is edited. `amount` is this unit's charge. */
export type UnitLine = Partial<
  BillItem &
    Record<
      | 'unit_price'
      | 'previous_reading'
      | 'current_reading'
      | 'is_demanged'
      | 'is_computed'
      | 'generate_bill_id'
      | 'user_bill_id'
      | 'unit_id'
      /** On a proposed line, the bill's line that it comes from. */
      | 'bill_line_id',
      Figure
    >
> & { name: string; navigate?: 'BillUnit' };

/** `bill_item` and `delete_item` are lists of lines as JSON text. */
type PostedUnitBill = Versioned & Partial<UnitInvoice> & { bill_item: string; delete_item: string; validate: 'false' };

/** Checks a line and stores nothing. */
export const BILL_UNIT_ITEM_SAVE_URL = post<UnitLine & { validate: 'true' }>('bills/item/unit/save');
export const BILL_TYPE_PAID_DELETE_URL = post('bills/item/delete');

export const BILL_UNIT_ALL_ITEM_EDIT_DETAILS_URL = post<
  { balancesheet_id: Figure; is_regular: 1 },
  ApiResponse & LineChoices
>('bills/all/item/edit/details', { as: 'form' });
export const BILL_UNIT_ALL_ITEM_SAVE_URL = post<PostedUnitBill>('bills/item/unit/all/save');

/** The `id` of the proposed record is the generated bill's. */
export const BILL_UNIT_GENERATE_NEW_DETAILS_URL = post<
  { balancesheet_id: Figure; generate_bill_id: number; unit_id: number },
  ApiResponse & LineChoices & { data: Partial<UnitInvoice>; bill_item?: UnitLine[] }
>('bills/unit/generate/new/details', { as: 'form' });
export const BILL_UNIT_GENERATE_NEW_SAVE_URL = post<PostedUnitBill>('bills/unit/generate/new/save');
