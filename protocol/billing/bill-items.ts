import { post } from '../endpoint.ts';

export const BILL_UNIT_ITEM_SAVE_URL = post('bills/item/unit/save');
export const BILL_TYPE_PAID_DELETE_URL = post('bills/item/delete');
