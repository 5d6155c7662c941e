import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import {
  bookingDates,
  bookingStatus,
  movesOf,
  presetMethod,
  PROPERTY_BOOKING_STATUS_UPDATE_URL,
  type Refund,
  type ResourceBooking,
} from '../../protocol/facilities/bookings.ts';
import { PaymentMethodOptions } from '../../protocol/options.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { amountText, same } from '../../protocol/values.ts';
import { Picker, type Choice } from '../common/blocks/choices.tsx';
import { DetailsPage, Facts, RecordName } from '../common/blocks/details.tsx';
import { FootButton, TextField, useForm } from '../common/blocks/form.tsx';
import { Tag } from '../common/blocks/list.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useCommitteeMay } from '../common/requests/session.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

const { pending, confirmed, cancelled } = bookingStatus;
const title = 'Booking Details';

const decisions: Record<number, { text: string; question: string }> = {
  [confirmed]: { text: 'Confirm', question: 'Do you want to confirm this booking?' },
  [cancelled]: { text: 'Cancel', question: 'Do you want to cancle this booking?' },
};

type BookingPageProps = {
  /** With what the screen's fields hold. */
  booking: ResourceBooking & Partial<Refund>;
  /** The decisions that the screen is for. */
  offers: number[];
  /** Fields in place of the amount and the status. */
  children?: ReactNode;
};

function BookingPage({ booking, offers, children }: BookingPageProps) {
  const navigation = useNavigation();
  const theme = useTheme();
  const role = useRole();
  const may = useCommitteeMay();
  const update = useAction(PROPERTY_BOOKING_STATUS_UPDATE_URL, {
    title,
    done: () => navigation.exitTo('PropertyBookingList'),
  });
  const decide = async (status_id: number) =>
    (await confirm('', decisions[status_id].question)) && update.run({ ...booking, status_id });
  const moves = role === 'user' || may(adminMay.decideBooking) ? movesOf(role, booking.status_id) : [];
  const buttons = moves
    .filter(move => offers.includes(move))
    .map(move => (
      <View key={move} style={s.fill}>
        <FootButton
          text={decisions[move].text}
          color={move === cancelled ? theme.debit_color : undefined}
          onPress={() => decide(move)}
        />
      </View>
    ));
  const status = (
    <View style={s.row}>
      <Tag text={booking.status_name} color={booking.color} />
    </View>
  );
  return (
    <DetailsPage title={title} busy={update.busy} footer={<View style={s.row}>{buttons}</View>}>
      <RecordName name={booking.name} />
      {role === 'admin' && <Text style={theme.cardLabel}>Booked By : {booking.flat_number}</Text>}
      <Facts
        facts={[
          { icon: 'calendar', label: 'Booking Date', value: bookingDates(booking) },
          !children && { icon: 'tag', label: 'Amount', value: `₹ ${amountText(booking.amount)}` },
          !children && { icon: 'check', label: 'Status', value: status },
          role === 'user' &&
            same(booking.status_id, confirmed) && { icon: 'user', label: 'Confirmed By', value: booking.confirm_name },
        ]}
      />
      {children}
    </DetailsPage>
  );
}

export function PropertyBookingView({ route }: ScreenProps<{ data: ResourceBooking }>) {
  return <BookingPage booking={route.params.data} offers={[confirmed, cancelled]} />;
}

export function PropertyBookingConfirm({ route }: ScreenProps<{ data: ResourceBooking }>) {
  const form = useForm(route.params.data);
  return (
    <BookingPage booking={form.values} offers={[confirmed]}>
      {same(form.values.status_id, pending) && <TextField label="Amount *" kind="amount" {...form.of('amount')} />}
    </BookingPage>
  );
}

export function PropertyBookingCancel({ route }: ScreenProps<{ data: ResourceBooking; balancesheet?: Choice[] }>) {
  const books = listOf(route.params.balancesheet);
  const form = useForm<ResourceBooking & Partial<Refund>>({
    ...route.params.data,
    balancesheet_id: books[0]?.id,
    payment_method: presetMethod,
  });
  return (
    <BookingPage booking={form.values} offers={[cancelled]}>
      <TextField label="Amount *" kind="amount" {...form.of('amount')} />
      {books.length > 0 && <Picker label="Balance Sheet" options={books} {...form.of('balancesheet_id')} />}
      <Picker label="Payment Method" options={PaymentMethodOptions} {...form.of('payment_method')} />
      <TextField label="Notes" kind="lines" {...form.of('payment_notes')} />
    </BookingPage>
  );
}
