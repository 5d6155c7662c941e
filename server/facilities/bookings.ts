import { noticeKinds } from '../../protocol/community/notifications.ts';
import { addDays, format_date, type Period } from '../../protocol/dates.ts';
import {
  bookingDates,
  bookingStatus,
  daysOf,
  movesOf,
  PROPERTY_BOOKING_LIST_URL,
  PROPERTY_BOOKING_REQUIRED_DATA_URL,
  PROPERTY_BOOKING_SAVE_URL,
  PROPERTY_BOOKING_STATUS_UPDATE_URL,
  type Refund,
  type ResourceBooking,
} from '../../protocol/facilities/bookings.ts';
import { PaymentMethodOptions } from '../../protocol/options.ts';
import { palette } from '../../protocol/palette.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { fullName } from '../../protocol/values.ts';
import { sql, when } from '../core/database/sql.ts';
import { markRead, notify } from '../core/messages/notify.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, date, text } from '../core/requests/read.ts';
import { committeeOf, isDenied, notAllowed, own, ownRows } from '../core/requests/rights.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { unitLabel, unitLegend, wingTextsOf } from '../core/society/layout.ts';
import { householdOf } from '../core/society/occupancy.ts';
import { membershipsOfOthers } from '../core/society/people.ts';
import { Memberships } from '../core/society/records.ts';
import { money } from '../money/amounts.ts';
import { Books } from '../money/tables.ts';
import { Bookings, heldPeriods, readPrice, Resources, type BookingRow } from './booking-records.ts';
import { chosenUnit } from './units.ts';

const { pending, confirmed, cancelled } = bookingStatus;
const statuses: Record<number, { status_name: string; color: string }> = {
  [pending]: { status_name: 'Pending', color: palette.amber },
  [confirmed]: { status_name: 'Confirmed', color: palette.green },
  [cancelled]: { status_name: 'Cancelled', color: palette.red },
};
const maxDays = 366;
const asResident = { permission: residentMay.seeResources };

/** The household that it was for has left, so it must not look like the next one's. */
const isOfFormer = sql`(resident_id is null and exists (
  select 1 from past_members
  where past_members.unit_id = bookings.unit_id and past_members.end_date >= date(bookings.created_at)))`;

/** The committee gets the bookings of all wings, a resident their own. Either date may be empty. */
function listBookings(call: MemberCall<Period>) {
  const { db, body } = call;
  const from = date(body.start_date, 'Start Date');
  const to = date(body.end_date, 'End Date');
  if (to && from > to) throw new Refusal('The end date is before the start date.');
  const data = db.all<ResourceBooking & Pick<BookingRow, 'amount'>>`
    select bookings.id, bookings.name, wing_id, start_date, end_date, amount, status_id, confirm_name,
      wings.name || ' ' || units.number || iif(${isOfFormer}, ' (moved out)', '') as flat_number
    from bookings join units on units.id = unit_id join wings on wings.id = wing_id
    where ${ownRows(call, Bookings)} and end_date >= ${from} ${when(to, sql`and start_date <= ${to}`)}
    order by start_date, bookings.id`.map(booking => ({
    ...booking,
    ...statuses[booking.status_id],
    amount: booking.amount / 100,
    version: versionOf(booking, ['status_id', 'amount']),
  }));
  for (const { id } of data) markRead(call, noticeKinds.booking, id);
  return { total: data.length, data, message: 'No bookings between these dates.' };
}
answer('admin', PROPERTY_BOOKING_LIST_URL, { permission: adminMay.seeBookings }, listBookings);
answer('user', PROPERTY_BOOKING_LIST_URL, asResident, listBookings);

const bookedMark = { selected: true, selectedColor: palette.red, crossed: true, accessibilityLabel: 'booked' };

function bookedDays(call: MemberCall<{ id: number }>, from: string) {
  const days = heldPeriods(call, own(call, Resources, call.body.id).id, from).flatMap(daysOf);
  return { total: days.length, data: Object.fromEntries(days.map(day => [day, bookedMark])) };
}
answer('admin', PROPERTY_BOOKING_REQUIRED_DATA_URL, { permission: adminMay.bookResource }, call => ({
  ...bookedDays(call, ''),
  wings: wingTextsOf(call.db, call.society.id),
  legend: unitLegend,
}));
answer('user', PROPERTY_BOOKING_REQUIRED_DATA_URL, asResident, call => bookedDays(call, call.today));

/** Tells the others whom it concerns. The notification opens the list, which shows the booking as it is by then. */
function tell(call: MemberCall, booking: BookingRow, subject: string, { committee }: { committee: boolean }) {
  const { db, society, member, person } = call;
  const { id, name, unit_id, resident_id, start_date, end_date } = booking;
  const household = member.role === 'admin' && db.find(Memberships, { id: resident_id });
  const recipients = [
    ...(committee ? committeeOf(db, society.id, adminMay.seeBookings).map(admin => admin.id) : []),
    ...(household && !isDenied(db, household, residentMay.seeResources) ? [household.id] : []),
  ];
  notify(call, membershipsOfOthers(db, recipients, person), {
    kind: noticeKinds.booking,
    record_id: id,
    subject,
    message: `${name} for ${unitLabel(db, unit_id)}, ${bookingDates(booking)}`,
    route: 'PropertyBookingList',
    params: { period: { start_date, end_date } },
  });
}

/** A resident pays what their form has shown, or is told the price of today. Other apps may send none. */
function checkPrice({ db, society, body }: MemberCall<{ id: number; amount: number | string }>) {
  const { name, amount } = own({ db, society }, Resources, body.id);
  if (text(body.amount) && readPrice(body.amount, 'Amount') !== amount)
    throw outdated(`The price of ${name} has changed to Rs ${money(amount)}. Please look at it and save again.`);
}

type Household = Pick<BookingRow, 'unit_id' | 'resident_id'>;

/** The check for held days and the insert share a transaction, so of two people who want a day only one gets it. */
function book(call: MemberCall<Period & { id: number }>, household: Household, amount?: number) {
  const { db, society, member, body, now, today } = call;
  const resource = own(call, Resources, body.id);
  const start_date = date(body.start_date, 'The first day');
  const end_date = date(body.end_date, 'The last day');
  if (!start_date || !end_date) throw new Refusal('Please choose the days on the calendar.');
  if (end_date < start_date) throw new Refusal('The last day is before the first day.');
  if (start_date < addDays(end_date, 1 - maxDays) || end_date > addDays(today, 10 * maxDays))
    throw new Refusal('A booking can be a year long, and ten years ahead, at most.');
  if (member.role === 'user' && start_date < today) throw new Refusal("Days in the past can't be booked.");
  const [next] = heldPeriods(call, resource.id, start_date);
  if (next && next.start_date <= end_date) {
    const day = next.start_date > start_date ? next.start_date : start_date;
    throw outdated(`${resource.name} is already booked on ${format_date(day)}.`);
  }
  const id = db.insert(Bookings, {
    society_id: society.id,
    resource_id: resource.id,
    name: resource.name,
    ...household,
    start_date,
    end_date,
    amount: amount ?? resource.amount,
    created_at: now,
  });
  tell(call, db.get(Bookings, id), 'New booking request', { committee: true });
  return { message: 'The days are held. The booking now waits for the committee to confirm it.' };
}
answer('admin', PROPERTY_BOOKING_SAVE_URL, { permission: adminMay.bookResource }, call => {
  const { id: unit_id } = chosenUnit(call, call.body.unit_id);
  const resident_id = householdOf(call.db, unit_id)?.id ?? null;
  return book(call, { unit_id, resident_id }, readPrice(call.body.amount, 'Booking Amount'));
});
answer('user', PROPERTY_BOOKING_SAVE_URL, asResident, call => {
  checkPrice(call);
  return book(call, { unit_id: call.member.unit_id!, resident_id: call.member.id });
});

type Decision = MemberCall<ResourceBooking & Partial<Refund>>;

/** Only the cancellation form posts a payment method; a plain cancellation records no refund. */
function readRefund(call: Decision, booking: BookingRow) {
  const { body } = call;
  if (body.payment_method === undefined) return {};
  const refund_amount = readPrice(body.amount, 'Amount');
  if (refund_amount > booking.amount) throw new Refusal("The amount can't be more than that of the booking.");
  const methods = PaymentMethodOptions.map(method => Number(method.id));
  const payment_method = choice(body.payment_method, methods, 'Payment Method');
  if (refund_amount && !payment_method) throw new Refusal('Please choose a payment method.');
  const payment_notes = text(body.payment_notes, 'Notes');
  const balancesheet_id = body.balancesheet_id ? own(call, Books, body.balancesheet_id).id : null;
  return { refund_amount, payment_method, payment_notes, balancesheet_id };
}

function decide(call: Decision) {
  const { db, member, body } = call;
  const booking = own(call, Bookings, body.id);
  const isCommittee = member.role === 'admin';
  const status_id = choice(body.status_id, [confirmed, cancelled], 'Status');
  if (!movesOf(member.role, booking.status_id).includes(status_id))
    throw booking.status_id === pending
      ? new Refusal(notAllowed)
      : outdated(`This booking is already ${statuses[booking.status_id].status_name.toLowerCase()}.`);
  if (status_id === confirmed) {
    const amount = body.amount === undefined ? undefined : readPrice(body.amount, 'Amount');
    db.update(Bookings, booking.id, { ...edits(call, booking, { status_id, amount }), confirm_name: fullName(member) });
  } else {
    const refund = isCommittee && readRefund(call, booking);
    db.update(Bookings, booking.id, { ...edits(call, booking, { status_id }), ...refund });
  }
  const outcome = `Booking ${statuses[status_id].status_name.toLowerCase()}`;
  tell(call, booking, outcome, { committee: !isCommittee });
  const isTold = !isCommittee || booking.resident_id;
  return { message: isTold ? `${outcome}.` : `${outcome}. Nobody was told, because no member has this booking.` };
}
answer('admin', PROPERTY_BOOKING_STATUS_UPDATE_URL, { permission: adminMay.decideBooking }, decide);
answer('user', PROPERTY_BOOKING_STATUS_UPDATE_URL, asResident, decide);
