import type { BillItem, LineChoices, PriceType } from '../../protocol/billing/item-templates.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { Price_Label } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { migration, table, types, type Row } from '../core/database/schema.ts';
import { Refusal } from '../core/refusal.ts';
import { choice, flag, id, number, required, text } from '../core/requests/read.ts';
import { Societies } from '../core/society/records.ts';
import { amount, price, priceText } from '../money/amounts.ts';
import type { LineFields } from '../money/bills.ts';
import { billableAccountsOf } from '../money/books.ts';
import { BillLines, InvoiceLines } from '../money/tables.ts';

export const ItemTemplates = table(
  'item_templates',
  {
    id: types.id,
    society_id: types.of(Societies),
    name: types.text,
    notes: types.text,
    type: types.oneOf<number>(Object.values(priceType)),
    owner_price: types.real,
    rented_price: types.real,
    closed_price: types.real,
    is_minimum: types.flag,
    minimum_units: types.real,
    is_free: types.flag,
    free_units: types.real,
  },
  { indexes: ['society_id'] },
);
// Until now a price was in whole paise, so that a flat of 524 square feet could pay Rs 1.75 too much.
migration('2026-12-28 prices with four decimals', { rebuild: [ItemTemplates, BillLines, InvoiceLines] });

export type Item = Omit<Row<typeof ItemTemplates>, 'id' | 'society_id'>;

export const category: PriceType[] = [
  { id: priceType.fixed, help_text: 'Amount', desc: 'A fixed amount for each such unit.' },
  {
    id: priceType.metered,
    help_text: 'Price per metered unit',
    desc: 'Times the units on the meter. Closed units pay nothing.',
  },
  {
    id: priceType.byArea,
    help_text: 'Price per square foot',
    desc: "Times the unit's area. Closed units pay nothing.",
  },
].map(type => ({ ...type, name: Price_Label(type.id) }));

/** What the line forms offer for a bill of this book. */
export const lineChoicesOf = (db: ReadOnlyDatabase, book_id: number): Required<LineChoices> => ({
  category,
  ledger_accounts: billableAccountsOf(db, book_id).map(({ id, name }) => ({ id, name })),
});

type Posted = { [Key in keyof BillItem]?: unknown };

/** The minimum and free units of a posted line. Those that its type or a switch hides count as 0. */
export function readLimits(posted: Posted, type: number) {
  const isOn = (value: unknown) => Number(type === priceType.metered && flag(value));
  const is_minimum = isOn(posted.is_minimum);
  const is_free = isOn(posted.is_free);
  const units = (value: unknown, label: string) => number(required(value, label), label, 0, 1e9);
  return {
    is_minimum,
    minimum_units: is_minimum && units(posted.minimum_amount, 'Minimum units consumed'),
    is_free,
    free_units: is_free && units(posted.free_usage_amount, 'Free units consumed'),
  };
}

/** What a template and a line have in common. */
export function readItem(posted: Posted): Item {
  const name = required(posted.name, 'Item Name', 100);
  const type = choice<number>(posted.type, category, 'Type');
  const read = type === priceType.fixed ? amount : price;
  // A field that was overlooked would let these units off without a word.
  const priceOf = (value: unknown, label: string) => {
    if (!text(value, label)) throw new Refusal(`${label} is required. Enter 0 if these units pay nothing.`);
    return read(value, label);
  };
  return {
    name,
    notes: text(posted.desc, 'Notes', 500),
    type,
    owner_price: priceOf(posted.amount, 'The amount for owner'),
    rented_price: priceOf(posted.rent_amount, 'The amount for rent'),
    closed_price: read(posted.closed_amount, 'The amount for closed unit'),
    ...readLimits(posted, type),
  };
}

/** A line of a bill. Whether its account belongs to the bill's book is not checked yet. */
export function readLine(posted: Posted): LineFields {
  const item = readItem(posted);
  if (!item.owner_price && !item.rented_price && !(item.type === priceType.fixed && item.closed_price))
    throw new Refusal(`${item.name}: please enter an amount above 0.`);
  return { ...item, item_id: id(posted.bill_type_item_id), account_id: id(posted.ledger_account_id) };
}

export const itemRecord = (item: Item & { id: number }) => ({
  id: item.id,
  name: item.name,
  desc: item.notes,
  type: item.type,
  amount: priceText(item.owner_price),
  rent_amount: priceText(item.rented_price),
  closed_amount: priceText(item.closed_price),
  is_minimum: item.is_minimum,
  minimum_amount: item.minimum_units || '',
  is_free: item.is_free,
  free_usage_amount: item.free_units || '',
});
