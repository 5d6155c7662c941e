import { invoiceStatus } from './collection/invoices.ts';
import { societyType } from './society/societies.ts';
import { unitStatus, type Unit, type UnitLegend } from './units.ts';
import { amountText, assign_empty, check_not_empty, same, toNumber } from './values.ts';

/** The statuses that the grid's views show in place of the stored `unitStatus`. The server's legend names and colours them. */
export const gridStatus = {
  host: 2,
  paid: 11,
  readingAdded: 12,
  due: 13,
  registered: 14,
  eventUnanswered: 15,
  eventAttending: 16,
  eventNotAttending: 17,
  paymentWaiting: 18,
  /** A unit of the owner whose units are being chosen. */
  chosen: 18,
  overdue: 20,
  voted: 22,
  notVoted: 23,
  meetingAttending: 24,
  meetingNotAttending: 25,
  meetingUnanswered: 26,
  noBill: 28,
  read: 29,
  unread: 30,
} as const;

/** A unit's answer to a meeting: the values of `is_attend`. */
export const meetingAnswer = { yes: 1, no: 2 } as const;

type Amount = number | string;
export type Notice = { is_read?: Amount };

/** A feature's data for one unit; each view reads a few of these fields. */
export type UnitEntry = {
  /** One of `invoiceStatus`. */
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
  /** One of `meetingAnswer`. */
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

/** A unit as a grid draws it: `status` is the displayed one, and the view adds its fields. */
export type UnitShown = Unit &
  Pick<
    UnitEntry,
    'total_amount' | 'overdues' | 'payment_type' | 'notification' | 'person_count' | 'document_count' | 'bg_color'
  > & { advanced_total_amount?: Amount };

type RuleInput = {
  unit: Unit;
  entry?: UnitEntry;
  paymentWaits: boolean;
  advance: Pick<UnitShown, 'advanced_total_amount'>;
  notification?: Notice;
  owner_id?: Amount;
};
type Rule = (input: RuleInput) => Partial<UnitShown>;

const due = ({ total_amount, overdues }: UnitEntry) => ({
  status: toNumber(overdues) > 0 ? gridStatus.overdue : gridStatus.due,
  total_amount,
  overdues,
});

const byInvoice: Record<string, (entry: UnitEntry) => Partial<UnitShown>> = {
  [invoiceStatus.unpaid]: due,
  [invoiceStatus.paid]: ({ payment_type }) => ({ status: gridStatus.paid, payment_type }),
  [invoiceStatus.readingAdded]: () => ({ status: gridStatus.readingAdded }),
  [invoiceStatus.paymentWaiting]: () => ({ status: gridStatus.paymentWaiting }),
  [invoiceStatus.readingNeeded]: () => ({ status: gridStatus.noBill }),
};

const bill: Rule = ({ unit, entry, paymentWaits, advance }) => {
  if (paymentWaits) return { status: gridStatus.paymentWaiting };
  if (!entry) return unit.status === unitStatus.unsold ? {} : { status: gridStatus.noBill };
  const { notification, status_id } = entry;
  return { notification, ...byInvoice[`${status_id}`]?.(entry), ...(same(status_id, invoiceStatus.unpaid) && advance) };
};

const collection: Rule = ({ entry, paymentWaits, advance }) => {
  if (paymentWaits) return { status: gridStatus.paymentWaiting, ...advance };
  return { ...(entry ? due(entry) : { status: gridStatus.paid }), ...advance };
};

/** A rented unit has room until it has both an owner and a tenant. */
const register: Rule = ({ unit, entry }) => {
  if (!entry) return {};
  const room = unit.status === unitStatus.rented && !(toNumber(entry.user_id) && toNumber(entry.rent_user_id));
  return room ? {} : { status: gridStatus.registered };
};

const attendance: Rule = ({ entry, notification }) => {
  const person_count = entry?.person_count;
  if (person_count == null) return { status: gridStatus.eventUnanswered, notification };
  return {
    status: toNumber(person_count) > 0 ? gridStatus.eventAttending : gridStatus.eventNotAttending,
    notification,
    person_count,
  };
};

const byMeetingAnswer: Record<number, number> = {
  [meetingAnswer.yes]: gridStatus.meetingAttending,
  [meetingAnswer.no]: gridStatus.meetingNotAttending,
};

const rules = {
  bills: bill,
  bills_collections: collection,
  bills_overdues: ({ entry }) => (entry ? { ...due(entry), status: gridStatus.due } : { status: gridStatus.paid }),
  members: register,
  register,
  members_multiple_owner: ({ entry, owner_id }) =>
    entry ? { status: same(entry.user_id, owner_id) ? gridStatus.chosen : gridStatus.registered } : {},
  event: attendance,
  meeting_request: ({ entry, notification }) => ({
    status: byMeetingAnswer[toNumber(entry?.is_attend)] ?? gridStatus.meetingUnanswered,
    notification,
  }),
  announcement_request: ({ entry }) => ({ status: same(entry?.is_read, 1) ? gridStatus.read : gridStatus.unread }),
  documents: ({ entry }) => (entry ? { document_count: entry.document_count, bg_color: entry.bg_color } : {}),
  // In these two the entry only has to be there, whatever it holds.
  poll: ({ entry, notification }) => ({
    status: entry === undefined ? gridStatus.notVoted : gridStatus.voted,
    notification,
  }),
  gatekeeper_member_select: ({ entry }) => (entry === undefined ? {} : { status: gridStatus.host }),
} satisfies Record<string, Rule>;

/** Each view derives the units' statuses from one feature's data. */
export type View = keyof typeof rules;

/** Returns a copy of the unit as the view shows it. Closed units stay as stored, and so does every unit without a view. */
export function displayOf(view: View | undefined, data: ViewData, unit: Unit): UnitShown {
  const { selected_unit, receiptArr, advancedArr, notification, owner_id } = data;
  if (!view || !selected_unit || unit.status === unitStatus.closed) return { ...unit };
  const key = `unit_${unit.id}`;
  const input: RuleInput = {
    unit,
    entry: selected_unit[key],
    paymentWaits: Boolean(receiptArr?.[key]),
    advance: advancedArr?.[key] ? { advanced_total_amount: advancedArr[key].total_amount } : {},
    notification: notification?.[key],
    owner_id,
  };
  return { ...unit, ...rules[view](input) };
}

/** The legend's entry for a unit's status, if it has one. */
export const get_status_color = (unit: Pick<Unit, 'status'>, legend: readonly UnitLegend[]) =>
  legend.find(entry => same(entry.id, unit.status));

export type UnitLine = { text: string; background?: string };

/** The small lines under a unit's number. Rows of houses word them a little differently than buildings. */
export function linesOf(unit: UnitShown, rows: boolean): UnitLine[] {
  const { status, total_amount, overdues, payment_type, advanced_total_amount, document_count, bg_color } = unit;
  const money = (amount?: Amount) => `${rows ? 'Rs' : '₹'} ${amountText(amount)}`;
  const withAdvance = (...texts: string[]) => [
    ...texts.filter(Boolean).map(text => ({ text })),
    ...(check_not_empty(advanced_total_amount) ? [{ text: money(advanced_total_amount), background: '#318ea0' }] : []),
  ];
  if (status === gridStatus.paid) return withAdvance(rows ? 'No Dues' : assign_empty(payment_type));
  if (status === gridStatus.overdue) return withAdvance(`${overdues} days`, money(total_amount));
  if (check_not_empty(total_amount)) return withAdvance(money(total_amount));
  const documents = toNumber(document_count);
  return documents ? [{ text: `Doc${documents > 1 && !rows ? 's' : ''} - ${documents}`, background: bg_color }] : [];
}

/**
 * How many units of a wing show each status; of an event, how many persons come. Closed units are a gap in a building,
 * but count in a society of single-row houses.
 */
export function legendCounts(floors: readonly (readonly UnitShown[])[], type: Amount): Record<number, number> {
  const counts: Record<number, number> = {};
  for (const { status, person_count } of floors.flat()) {
    if (status === unitStatus.closed && !same(type, societyType.rowHouses)) continue;
    counts[status] = (counts[status] ?? 0) + (toNumber(person_count) || 1);
  }
  return counts;
}
