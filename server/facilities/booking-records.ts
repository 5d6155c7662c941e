import type { Period } from '../../protocol/dates.ts';
import { bookingStatus, holdingStatuses } from '../../protocol/facilities/bookings.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { anyOf } from '../core/database/sql.ts';
import { required } from '../core/requests/read.ts';
import { Memberships, Societies, Units } from '../core/society/records.ts';
import { amount as readAmount } from '../money/amounts.ts';
import { Books } from '../money/tables.ts';

const { id, text, integer, amount, of, maybe } = types;

export const Resources = table(
  'resources',
  { id, society_id: of(Societies), name: text, notes: text, amount },
  { indexes: ['society_id'] },
);

export const Bookings = table(
  'bookings',
  {
    id,
    society_id: of(Societies),
    resource_id: maybe(Resources, 'set null'),
    /** The resource's name, which stays when it is deleted. */
    name: text,
    unit_id: of(Units),
    /** The household that it is for. */
    resident_id: maybe(Memberships, 'set null'),
    start_date: text,
    end_date: text,
    amount,
    status_id: types.oneOf<number>(Object.values(bookingStatus), bookingStatus.pending),
    confirm_name: text,
    /** How a cancelled booking was paid back. It is only recorded here: no entry is made in the books. */
    refund_amount: amount,
    balancesheet_id: maybe(Books, 'set null'),
    payment_method: integer,
    payment_notes: text,
    created_at: text,
  },
  { indexes: ['society_id, end_date', 'resource_id, end_date', 'unit_id, end_date', 'resident_id', 'balancesheet_id'] },
);
export type BookingRow = Row<typeof Bookings>;

/** A posted price in paise. It may be 0, but not left empty. */
export const readPrice = (value: unknown, label: string) => readAmount(required(value, label), label);

/** The held periods of a resource that end on the day `from` or later, the earliest first. */
export const heldPeriods = ({ db }: { db: ReadOnlyDatabase }, resource_id: number, from: string) => db.all<Period>`
  select start_date, end_date from bookings
  where resource_id = ${resource_id} and end_date >= ${from} and status_id in ${anyOf(holdingStatuses)}
  order by end_date`;
