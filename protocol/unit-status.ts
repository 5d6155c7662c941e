import type { Unit, UnitLegend } from './units.ts';
import { amountText, assign_empty, check_not_empty, same, toNumber } from './values.ts';

type Amount = number | string;
export type Notice = { is_read?: Amount };

/** What a feature knows of one unit; each view reads its own few fields. */
export type UnitEntry = {
  /** An invoice: 1 unpaid, 2 paid, 3 reading added by the resident, 4 payment waits for approval, 7 reading needed. */
  status_id?: Amount;
  total_amount?: Amount;
  /** Days. */
  overdues?: Amount;
  payment_type?: string;
  notification?: Notice;
  /** The unit's owner and tenant, 0 for none. */
  user_id?: Amount;
  rent_user_id?: Amount | null;
  /** How many come to an event: 0 for nobody, missing before an answer. */
  person_count?: Amount | null;
  /** The answer to a meeting: 1 yes, 2 no. */
  is_attend?: Amount;
  is_read?: Amount;
  document_count?: Amount;
  bg_color?: string;
};

/** By "unit_" and the unit's id. */
export type ByUnit<Entry> = Record<string, Entry>;

export type ViewData = {
  /** Without it every unit shows its stored status. */
  selected_unit?: ByUnit<UnitEntry>;
  /** Payments that wait for the committee's approval. */
  receiptArr?: ByUnit<unknown>;
  advancedArr?: ByUnit<{ total_amount: Amount }>;
  notification?: ByUnit<Notice>;
  /** The member whose units are chosen in view "members_multiple_owner". */
  owner_id?: Amount;
};

/** A unit as a grid draws it: `status` is what it shows, beside it what the view adds. */
export type UnitShown = Unit &
  Pick<
    UnitEntry,
    'total_amount' | 'overdues' | 'payment_type' | 'notification' | 'person_count' | 'document_count' | 'bg_color'
  > & { advanced_total_amount?: Amount };

type Known = {
  unit: Unit;
  entry?: UnitEntry;
  paymentWaits: boolean;
  advance: Pick<UnitShown, 'advanced_total_amount'>;
  notification?: Notice;
  owner_id?: Amount;
};
type Rule = (known: Known) => Partial<UnitShown>;

const due = ({ total_amount, overdues }: UnitEntry) => ({
  status: toNumber(overdues) > 0 ? 20 : 13,
  total_amount,
  overdues,
});

const byInvoice: Record<string, (entry: UnitEntry) => Partial<UnitShown>> = {
  1: due,
  2: ({ payment_type }) => ({ status: 11, payment_type }),
  3: () => ({ status: 12 }),
  4: () => ({ status: 18 }),
  7: () => ({ status: 28 }),
};

const bill: Rule = ({ unit, entry, paymentWaits, advance }) => {
  if (paymentWaits) return { status: 18 };
  if (!entry) return unit.status === 2 ? {} : { status: 28 };
  const { notification, status_id } = entry;
  return { notification, ...byInvoice[`${status_id}`]?.(entry), ...(same(status_id, 1) && advance) };
};

const collection: Rule = ({ entry, paymentWaits, advance }) => {
  if (paymentWaits) return { status: 18, ...advance };
  return { ...(entry ? due(entry) : { status: 11 }), ...advance };
};

/** A unit of status 3 has room for somebody until it has both an owner and a tenant. */
const register: Rule = ({ unit, entry }) => {
  if (!entry) return {};
  const room = unit.status === 3 && !(toNumber(entry.user_id) && toNumber(entry.rent_user_id));
  return room ? {} : { status: 14 };
};

const attendance: Rule = ({ entry, notification }) => {
  const person_count = entry?.person_count;
  if (person_count == null) return { status: 15, notification };
  return { status: toNumber(person_count) > 0 ? 16 : 17, notification, person_count };
};

const rules = {
  bills: bill,
  bills_collections: collection,
  bills_overdues: ({ entry }) => (entry ? { ...due(entry), status: 13 } : { status: 11 }),
  members: register,
  register,
  members_multiple_owner: ({ entry, owner_id }) => (entry ? { status: same(entry.user_id, owner_id) ? 18 : 14 } : {}),
  event: attendance,
  meeting_request: ({ entry, notification }) => ({
    status: { 1: 24, 2: 25 }[toNumber(entry?.is_attend)] ?? 26,
    notification,
  }),
  announcement_request: ({ entry }) => ({ status: same(entry?.is_read, 1) ? 29 : 30 }),
  documents: ({ entry }) => (entry ? { document_count: entry.document_count, bg_color: entry.bg_color } : {}),
  poll: ({ entry, notification }) => ({ status: entry ? 22 : 23, notification }),
  gatekeeper_member_select: ({ entry }) => (entry ? { status: 2 } : {}),
} satisfies Record<string, Rule>;

/** The features that show units by what they know of them. */
export type View = keyof typeof rules;

/** The unit as the view shows it, in a copy. Closed units stay as stored, and so does every unit without a view. */
export function displayOf(view: View | undefined, data: ViewData, unit: Unit): UnitShown {
  const { selected_unit, receiptArr, advancedArr, notification, owner_id } = data;
  if (!view || !selected_unit || unit.status === 4) return { ...unit };
  const key = `unit_${unit.id}`;
  const known: Known = {
    unit,
    entry: selected_unit[key],
    paymentWaits: Boolean(receiptArr?.[key]),
    advance: advancedArr?.[key] ? { advanced_total_amount: advancedArr[key].total_amount } : {},
    notification: notification?.[key],
    owner_id,
  };
  return { ...unit, ...rules[view](known) };
}

/** The colours and the name of what a unit shows; a status that the legend lacks has none. */
export const get_status_color = (unit: Pick<Unit, 'status'>, legend: readonly UnitLegend[]) =>
  legend.find(entry => same(entry.id, unit.status));

export type UnitLine = { text: string; ground?: string };

/** The small lines under a unit's number. Rows of houses word them a little differently than buildings. */
export function linesOf(unit: UnitShown, rows: boolean): UnitLine[] {
  const { status, total_amount, overdues, payment_type, advanced_total_amount, document_count, bg_color } = unit;
  const money = (amount?: Amount) => `${rows ? 'Rs' : '₹'} ${amountText(amount)}`;
  const withAdvance = (...texts: string[]) => [
    ...texts.filter(Boolean).map(text => ({ text })),
    ...(check_not_empty(advanced_total_amount) ? [{ text: money(advanced_total_amount), ground: '#318ea0' }] : []),
  ];
  if (status === 11) return withAdvance(rows ? 'No Dues' : assign_empty(payment_type));
  if (status === 20) return withAdvance(`${overdues} days`, money(total_amount));
  if (check_not_empty(total_amount)) return withAdvance(money(total_amount));
  const documents = toNumber(document_count);
  return documents ? [{ text: `Doc${documents > 1 && !rows ? 's' : ''} - ${documents}`, ground: bg_color }] : [];
}

/**
 * How many units of a wing show each status; of an event, how many persons come. Closed units are a gap in a building,
 * but count in a society of single-row houses (type 2).
 */
export function legendCounts(floors: readonly (readonly UnitShown[])[], societyType: Amount): Record<number, number> {
  const counts: Record<number, number> = {};
  for (const { status, person_count } of floors.flat()) {
    if (status === 4 && !same(societyType, 2)) continue;
    counts[status] = (counts[status] ?? 0) + (toNumber(person_count) || 1);
  }
  return counts;
}
