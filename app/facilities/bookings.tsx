import { useState } from 'react';
import { Text } from 'react-native';
import { addDays, type Period } from '../../protocol/dates.ts';
import {
  bookingDates,
  holdingStatuses,
  noDays,
  presetMethod,
  pressDay,
  PROPERTY_BOOKING_LIST_URL,
  PROPERTY_BOOKING_REQUIRED_DATA_URL,
  PROPERTY_BOOKING_SAVE_URL,
  selectionMarks,
} from '../../protocol/facilities/bookings.ts';
import { PROPERTY_LIST_URL, type SocietyResource } from '../../protocol/facilities/resources.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { unitName } from '../../protocol/units.ts';
import { amountText, same } from '../../protocol/values.ts';
import { PeriodBar, useFilter } from '../common/blocks/filter.tsx';
import { Form } from '../common/blocks/form-keys.tsx';
import { FootButton, Heading, Labelled, TextField } from '../common/blocks/form.tsx';
import { ListScreen, Row, Tag } from '../common/blocks/list.tsx';
import { Amount } from '../common/blocks/money.tsx';
import { MonthCalendar } from '../common/blocks/month-calendar.tsx';
import { Frame, Page, Waiting } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction, useLoad, useMarksRead, useRow } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useCommitteeMay } from '../common/requests/session.ts';
import { today } from '../common/requests/today.ts';
import { UnitGrid } from '../common/society/unit-grid.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';

/** A notification gives the `period` of its booking, which may lie beyond the coming month. */
export function PropertyBookingList({ navigation, route }: ScreenProps<{ period?: Period }>) {
  const { period } = route.params;
  return <Bookings key={JSON.stringify(period)} navigation={navigation} period={period} />;
}

function Bookings({ navigation, period }: Pick<ScreenProps, 'navigation'> & { period?: Period }) {
  const theme = useTheme();
  const isCommittee = useRole() === 'admin';
  const may = useCommitteeMay();
  const filter = useFilter(period ?? { start_date: today(), end_date: addDays(today(), 31) });
  const bookings = filter.applyOnReload(useLoad(PROPERTY_BOOKING_LIST_URL, filter.applied));
  useMarksRead(bookings);
  return (
    <ListScreen
      title="Resource Booking"
      load={bookings}
      above={<PeriodBar filter={filter} onGo={bookings.reload} />}
      onAdd={!isCommittee || may(adminMay.seeResources) ? () => navigation.navigate('PropertyList') : undefined}
      row={booking => (
        <Row
          onPress={() => navigation.navigate('PropertyBookingView', { data: booking })}
          right={<Tag text={booking.status_name} color={booking.color} />}
        >
          <Text numberOfLines={2} style={theme.cardTitle}>
            {bookingDates(booking)}
          </Text>
          <Text style={theme.cardLabel}>
            {isCommittee ? `${booking.name} booked by ${booking.flat_number}` : booking.name}
          </Text>
        </Row>
      )}
    />
  );
}

const title = 'Booking Details';

/** The committee first chooses the unit, and may change the price. A resident books for their own. */
export function PropertyBookingManage({ navigation, route }: ScreenProps<{ data: SocietyResource }>) {
  // After a refusal it has the new price.
  const resource = useRow(route.params.data, PROPERTY_LIST_URL, {});
  const theme = useTheme();
  const isCommittee = useRole() === 'admin';
  const record = {
    ...resource,
    counter: 0,
    total_amount: 0,
    amount: amountText(resource.amount),
    status_id: holdingStatuses,
    ...(isCommittee && { payment_method: presetMethod }),
  };
  const load = useLoad(PROPERTY_BOOKING_REQUIRED_DATA_URL, record);
  const [unit, setUnit] = useState<{ id?: number; name: string }>();
  const [typedAmount, setAmount] = useState<string>();
  const amount = typedAmount ?? record.amount;
  const [chosen, setChosen] = useState(noDays);
  const save = useAction(PROPERTY_BOOKING_SAVE_URL, {
    title,
    done: () => navigation.exitTo('PropertyBookingList'),
  });
  const { response } = load;
  const frame = { title: resource.name || title, alertTitle: title, load };

  if (isCommittee && !unit)
    return (
      <Frame {...frame}>
        {response ? (
          <UnitGrid
            view="members"
            wings={listOf(response.wings)}
            legend={listOf(response.legend)}
            load={load}
            onUnit={(tapped, wing) => setUnit({ id: tapped.id, name: unitName(wing, tapped) })}
          />
        ) : (
          <Waiting load={load} />
        )}
      </Frame>
    );

  const booked = (!same(response?.total, 0) && response?.data) || {};
  const selected_date = selectionMarks(chosen);
  // A single day is posted as a last day only, which would be drawn as half of a range.
  const first = chosen.start_date && {
    [chosen.start_date]: { ...selected_date[chosen.start_date], startingDay: true },
  };
  const onDay = (day: string) => {
    const next = pressDay(chosen, day, booked);
    setChosen(next.chosen);
    if (next.isBooked) void inform(title, 'Already booked');
  };
  const onSave = () => save.run({ ...record, amount, unit_id: unit?.id, selected_date, ...chosen });
  // Not a `FormPage`, which can't be reloaded: others book days while this one is open.
  return (
    <Page
      {...frame}
      saving={save.busy}
      footer={response && <FootButton text="Save" busy={save.busy} onPress={onSave} />}
    >
      <Form onSubmit={onSave} busy={save.busy}>
        {unit ? (
          <Heading text={`Flat Number : ${unit.name}`} />
        ) : (
          <Labelled label="Amount">
            <Amount value={amount} />
          </Labelled>
        )}
        <MonthCalendar
          marks={{ ...booked, ...selected_date, ...first }}
          earliest={isCommittee ? null : today()}
          onDay={onDay}
        />
        <Text role="status" style={theme.cardLabel}>
          {chosen.start_date ? bookingDates(chosen) : 'Choose the first and the last day. Crossed days are booked.'}
        </Text>
        {isCommittee && <TextField label="Booking Amount" kind="amount" value={amount} onChange={setAmount} />}
      </Form>
    </Page>
  );
}
