import { post, type ApiResponse, type ListResponse, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';

/** A number as a server sends it, or as it was typed. */
export type Figure = number | string;

/** An entry of `category`. `help_text` heads the amounts, and `desc` stands under each of them. */
export type PriceType = Named & { help_text: string; desc: string };

/** What a charge costs where the owner lives, in a rented unit and in a closed one. `type` is a `priceType`. */
export type Prices = { type: Figure; amount: Figure; rent_amount: Figure; closed_amount: Figure };

/** Metered charges: at least so many units are charged, or else so many are free. */
export type UsageLimits = { is_minimum: Figure; minimum_amount: Figure; is_free: Figure; free_usage_amount: Figure };

/** A charge that the society uses again and again. Every line of a bill starts from one. */
export type BillItemTemplate = Versioned & Prices & UsageLimits & { id: Figure; name: string; desc: string };

/** A line of a bill. Its `id` is empty until it is stored. */
export type BillItem = BillItemTemplate & {
  bill_type_item_id: Figure;
  ledger_account_id: Figure;
  balancesheet_id: Figure;
  /** Its place in the bill's list while it is edited. */
  index?: number;
  /** A `lineChange`, in the edit of a generated bill. */
  is_dirty?: number;
};

export const lineChange = { added: 1, edited: 2 } as const;

/** What the line forms offer. */
export type LineChoices = { category?: PriceType[]; ledger_accounts?: Named[] };

export const BILL_TYPE_ITEM_LIST_URL = post<
  { balancesheet_id: Figure; is_regular: 1 },
  ListResponse<BillItemTemplate> & LineChoices
>('bills/item/lists', { as: 'form' });

/** With `validate` it checks a line and stores nothing; without, it stores a template. */
export const BILL_ITEM_SAVE_URL = post<Partial<BillItem> & { validate?: 'true' }, ApiResponse>('bills/item/save');
