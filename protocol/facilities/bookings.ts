import type { DayMarks } from '../calendar.ts';
import { addDays, format_date, type Period } from '../dates.ts';
import { post, type DataResponse, type ListResponse, type Role, type Versioned } from '../endpoint.ts';
import { paymentMethod } from '../options.ts';
import type { SentWing, UnitLegend } from '../units.ts';
import type { SocietyResource } from './resources.ts';

export const bookingStatus = { pending: 1, confirmed: 2, cancelled: 3 } as const;
const { pending, confirmed, cancelled } = bookingStatus;

/** A booking in one of these holds its days. */
export const holdingStatuses = [pending, confirmed];

/** The `payment_method` that a committee's booking and a refund start with. */
export const presetMethod = Number(paymentMethod.cash);

export type ResourceBooking = Period &
  Versioned & {
    id: number;
    /** The resource's. */
    name: string;
    flat_number: string;
    wing_id: number;
    amount: number | string;
    status_id: number;
    status_name: string;
    color: string;
    confirm_name: string;
  };

/** The statuses to which a role may move a booking. */
export function movesOf(role: Role, status_id: number | string): number[] {
  if (Number(status_id) === pending) return role === 'admin' ? [confirmed, cancelled] : [cancelled];
  return Number(status_id) === confirmed && role === 'admin' ? [cancelled] : [];
}

export const bookingDates = ({ start_date, end_date }: Period) =>
  start_date === end_date ? format_date(start_date) : `${format_date(start_date)} - ${format_date(end_date)}`;

export const noDays: Period = { start_date: '', end_date: '' };

export function daysOf({ start_date, end_date }: Period) {
  const days: string[] = [];
  for (let day = start_date; day && day <= end_date; day = addDays(day, 1)) days.push(day);
  return days;
}

/** The chosen days after a press on one. A booked day keeps the choice as it is; a range around one is dropped. */
export function pressDay(before: Period, day: string, booked: DayMarks): { chosen: Period; isBooked: boolean } {
  if (day in booked) return { chosen: before, isBooked: true };
  const { start_date, end_date } = before;
  const chosen =
    start_date && start_date < day ? { start_date, end_date: day } : { start_date: day, end_date: end_date || day };
  const isBooked = daysOf(chosen).some(each => each in booked);
  return { chosen: isBooked ? noDays : chosen, isBooked };
}

/** The marks of the chosen days, as they are posted: the first day, the last, then those between. */
export function selectionMarks(chosen: Period): DayMarks {
  if (!chosen.start_date) return {};
  const mark = { selected: true, color: 'green' };
  const between = daysOf(chosen).slice(1, -1);
  return {
    [chosen.start_date]: { ...mark, startingDay: true },
    [chosen.end_date]: { ...mark, endingDay: true },
    ...Object.fromEntries(between.map(day => [day, mark])),
  };
}

/** The resource, whose `id` it keeps, with what the form adds. */
type BookingForm = SocietyResource & {
  counter: number;
  total_amount: number;
  status_id: number[];
  payment_method?: number;
  unit_id?: number;
};

/** How a cancelled booking was paid back. The decision's `amount` is then the refund. */
export type Refund = { balancesheet_id: number | string; payment_method: number | string; payment_notes: string };

type BookedDays = DataResponse<DayMarks> & { total: number; wings?: SentWing[]; legend?: UnitLegend[] };

const both = { roles: ['admin', 'user'] } as const;
export const PROPERTY_BOOKING_LIST_URL = post<Period, ListResponse<ResourceBooking>>('property/booking/all', both);
export const PROPERTY_BOOKING_REQUIRED_DATA_URL = post<BookingForm, BookedDays>('property/booking/required/info', both);
export const PROPERTY_BOOKING_SAVE_URL = post<BookingForm & Period & { selected_date: DayMarks }>(
  'property/booking/save',
  both,
);
export const PROPERTY_BOOKING_STATUS_UPDATE_URL = post<ResourceBooking & Partial<Refund>>(
  'property/booking/update/status',
  both,
);
