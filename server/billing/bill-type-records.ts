import type { BillRecord, BillType } from '../../protocol/billing/bill-forms.ts';
import type { BillItem } from '../../protocol/billing/item-templates.ts';
import { fullName, withNumbers } from '../../protocol/values.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { Refusal } from '../core/refusal.ts';
import { id, text } from '../core/requests/read.ts';
import { checkWing, own } from '../core/requests/rights.ts';
import { merged, versionOf } from '../core/requests/versions.ts';
import { Societies } from '../core/society/records.ts';
import { postedLines, readIds, type Caller, type Posted } from './bill-fields.ts';

/** Bills that are not issued yet. A draft may be incomplete, so each is kept as its form had it and checked when used. */
export const BillTypes = table(
  'bill_types',
  {
    id: types.id,
    society_id: types.of(Societies),
    /** The wing of the limited admin who made it, as long as it bills no other, or 0. A limited admin has only that wing's. */
    wing_id: types.integer,
    kind: types.oneOf(['draft', 'template', 'schedule', 'single']),
    is_regular: types.flag,
    /** A `BillRecord` and its lines. */
    record: types.json,
    lines: types.textOr('[]'),
    created_by: types.text,
    /** Schedules: the last day of the last period that was issued, and why the next bill could not be, if so. */
    billed_until: types.text,
    problem: types.text,
  },
  { indexes: ['society_id'] },
);
export type StoredType = Row<typeof BillTypes>;

/** Stored as texts, and sent as numbers like the ids of the lists in which an app looks them up. */
const lineIds = ['type', 'ledger_account_id'] as const;
const recordIds = [
  'type',
  'balancesheet_id',
  'penalty_type_id',
  'penalty_time',
  'penalty_ledger_account_id',
  'schedule_duration_month',
  'schedule_due_day_of_month',
] as const;

export const linesOfType = (type: StoredType) =>
  (JSON.parse(type.lines) as BillItem[]).map(line => withNumbers(line, lineIds));

export function recordOf(type: StoredType): BillType {
  const record = withNumbers<BillRecord>(JSON.parse(type.record), recordIds);
  const values = valuesOf(type.kind, { ...record, bill_item: type.lines });
  return {
    ...record,
    // The next fine is for somebody else.
    ...(type.kind === 'template' && !type.is_regular && { selectedItems: [] }),
    id: type.id,
    is_regular: type.is_regular,
    version: versionOf(values),
  };
}

export const typesOf = ({ db, society, member: { permission_wing_id: wing_id } }: Caller) =>
  db.findAll(BillTypes, { society_id: society.id, ...(wing_id && { wing_id }) }).toReversed();

/** The type with a posted id; nothing without an id. */
export function postedType(caller: Caller, posted: unknown) {
  if (!id(posted)) return;
  const type = own(caller, BillTypes, posted);
  checkWing(caller.member, type.wing_id);
  return type;
}

const penaltyAndTax = ['penalty_enabled', 'penalty_type_id', 'penalty', 'tax_enabled', 'tax', 'tax_desc'] as const;
const terms = [
  ...penaltyAndTax,
  'balancesheet_id',
  'is_advanced_settlement',
  'penalty_time',
  'penalty_days',
  'penalty_ledger_account_id',
  'tax_ledger_account_id',
] as const;

/** The keys that each kind keeps beside its name and note. A template has no dates: the next bill needs its own. */
const keptKeys: Record<StoredType['kind'], readonly (keyof BillRecord)[]> = {
  draft: [...terms, 'start_date', 'end_date', 'due_date', 'invoice_date', 'template_name'],
  template: [...terms, 'template_name'],
  schedule: [...terms, 'schedule_start_from', 'schedule_duration_month', 'schedule_due_day_of_month'],
  single: [...penaltyAndTax, 'type', 'amount', 'rent_amount', 'closed_amount', 'number_of_due_days'],
};

/** The values of a bill's line as its form sends them. */
export const lineKeys = [
  'name',
  'desc',
  'type',
  'amount',
  'rent_amount',
  'closed_amount',
  'is_minimum',
  'minimum_amount',
  'is_free',
  'free_usage_amount',
  'bill_type_item_id',
  'ledger_account_id',
  'balancesheet_id',
];

function only(posted: Record<string, unknown>, keys: readonly string[]) {
  const textOf = (value: unknown) => text(typeof value === 'boolean' ? Number(value) : value);
  return Object.fromEntries(keys.map(key => [key, textOf(posted[key])]));
}

const storedLines = (posted: unknown) =>
  JSON.stringify(postedLines(posted).map(line => ({ ...only(line, lineKeys), id: '' })));

type Form = Posted & { bill_item?: unknown };

/** The value that a field belongs to. What only makes sense together is one, such as all about the penalty. */
function valueWith(key: string) {
  const topic = ['penalty', 'tax', 'schedule'].find(start => key.startsWith(start));
  if (topic) return topic;
  return key === 'type' || key.endsWith('amount') ? 'prices' : key;
}

/** What the form edits. Apart from the last two, each value is a list of its fields. */
function valuesOf(kind: StoredType['kind'], form: Form): Record<string, unknown> {
  const fields = Object.entries(only(form, ['name', 'desc', ...keptKeys[kind]]));
  return {
    ...Object.groupBy(fields, ([key]) => valueWith(key)),
    selectedItems: readIds(form.selectedItems).toSorted((one, other) => one - other),
    bill_item: storedLines(form.bill_item),
  };
}

/** The posted form. What its user has left alone of a stored type of this kind is as it is stored by now. */
export function formOf<Body extends Form>(call: { body: Body }, kind: StoredType['kind'], before?: StoredType): Body {
  const { body } = call;
  if (before?.kind !== kind) return body;
  const { selectedItems, bill_item, ...values } = merged(
    call,
    valuesOf(kind, { ...JSON.parse(before.record), bill_item: before.lines }),
    valuesOf(kind, body),
  );
  const fields = Object.values(values).flat() as [string, string][];
  return { ...body, ...Object.fromEntries(fields), selectedItems, bill_item };
}

type Saved = Pick<StoredType, 'kind' | 'is_regular'> & { selectedItems?: number[]; before?: StoredType };

/** Each is as large as its form, and their list holds them all. */
const maxTypes = 200;

/** Stores the posted form, in place of `before` if that is of the same kind. */
export function saveType(
  caller: Caller,
  posted: Posted & { bill_item?: unknown },
  { before, selectedItems, ...head }: Saved,
) {
  const { db, society, member } = caller;
  const itsWing = before?.wing_id ?? 0;
  const staysInWing = head.is_regular && selectedItems?.every(id => id === itsWing);
  const fields = {
    ...head,
    wing_id: member.permission_wing_id || (staysInWing ? itsWing : 0),
    record: JSON.stringify({ ...only(posted, ['name', 'desc', ...keptKeys[head.kind]]), selectedItems }),
    lines: storedLines(posted.bill_item),
    created_by: fullName(member),
  };
  if (before?.kind !== head.kind) {
    if (db.value<number>`select count(*) from bill_types where society_id = ${society.id}`! >= maxTypes)
      throw new Refusal(
        `A society can keep ${maxTypes} bill types, templates, drafts and schedules. Please delete some.`,
      );
    return db.get(BillTypes, db.insert(BillTypes, { society_id: society.id, ...fields }));
  }
  db.update(BillTypes, before.id, fields);
  return db.get(BillTypes, before.id);
}
