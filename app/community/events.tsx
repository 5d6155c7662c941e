import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { EVENT_LIST_URL, EVENT_SAVE_URL, type SocietyEvent } from '../../protocol/community/events.ts';
import { format, format_date } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import { assign_empty, check_not_empty, same, toNumber } from '../../protocol/values.ts';
import { DetailsPage, Facts, RecordName } from '../common/blocks/details.tsx';
import { DateField, FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Empty } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useMarksRead } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { textFact } from './announcement-blocks.tsx';
import { UnitReplied } from './meeting-reply.tsx';

export function AdminEventList({ navigation }: ScreenProps) {
  const theme = useTheme();
  const { isDenied } = useRights();
  const events = useLoad(EVENT_LIST_URL, {});
  return (
    <ListScreen
      title="Event"
      load={events}
      onAdd={isDenied(adminMay.addEvent) ? undefined : () => navigation.navigate('EventManage', { data: {} })}
      row={event => (
        <EventRow event={event} onPress={() => navigation.navigate('EventWings', { data: event })}>
          <Text style={[theme.cardLabel, { color: theme.primary }]}>{`Total : ${toNumber(event.total_count)}`}</Text>
        </EventRow>
      )}
    />
  );
}

export function UserEventList({ navigation }: ScreenProps) {
  const events = useLoad(EVENT_LIST_URL, {});
  useMarksRead(events);
  return (
    <ListScreen
      title="Event"
      load={events}
      row={event => (
        <EventRow event={event} onPress={() => navigation.navigate('EventView', { data: event })}>
          {event.person_count != null && <Going yes={toNumber(event.person_count) > 0} />}
          {!!toNumber(event.unit_replied) && (
            <Going label="Your unit:  " yes={same(event.unit_replied, meetingAnswer.yes)} />
          )}
        </EventRow>
      )}
    />
  );
}

function Going({ label = 'Going?  ', yes }: { label?: string; yes: boolean }) {
  const theme = useTheme();
  return (
    <Text style={theme.cardLabel}>
      {label}
      <Text style={{ color: yes ? theme.credit_color : theme.debit_color }}>{yes ? 'Yes' : 'No'}</Text>
    </Text>
  );
}

/** `children` show below the date. */
function EventRow({ event, onPress, children }: { event: SocietyEvent; onPress: () => void; children: ReactNode }) {
  const theme = useTheme();
  const when = format(event.date, 'DD MMM YYYY HH:mm');
  const right = !!when && (
    <View style={styles.right}>
      <Text style={theme.caption}>{when}</Text>
      {children}
    </View>
  );
  return (
    <Row onPress={onPress} right={right}>
      <Text numberOfLines={1} style={theme.cardTitle}>
        {event.name}
      </Text>
      {check_not_empty(event.desc) && (
        <Text numberOfLines={2} style={theme.description}>
          {event.desc}
        </Text>
      )}
    </Row>
  );
}

export function AdminEventManage({ navigation, route }: ScreenProps<{ data?: Partial<SocietyEvent> }>) {
  const { data } = route.params;
  const form = useForm<Partial<SocietyEvent>>(data?.id ? data : {});
  const save = useAction(EVENT_SAVE_URL, { title: 'Event', done: () => navigation.exitTo('EventList') });
  return (
    <FormPage title={data?.id ? 'Update Event' : 'Add Event'} busy={save.busy} onSave={() => save.run(form.values)}>
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Description" kind="lines" {...form.of('desc')} />
      <DateField withTime label="Event Date" placeholder="Select Event Date" {...form.of('date')} />
    </FormPage>
  );
}

export function UserEventView({ navigation, route }: ScreenProps<{ data?: SocietyEvent }>) {
  const theme = useTheme();
  const event = route.params.data;
  const title = assign_empty(event?.name) || 'Event';
  const decline = useAction(EVENT_SAVE_URL, { title, silent: true, done: () => navigation.exitTo('EventList') });
  return (
    <DetailsPage title={title} onBack={() => navigation.backTo('EventList')}>
      {event?.id ? (
        <>
          <RecordName isPrimary name={event.name} />
          <Facts
            facts={[{ icon: 'calendar', label: 'Event Date', value: format_date(event.date) }, textFact(event.desc)]}
          />
          <UnitReplied {...event} />
          {!same(event.may_reply, 0) && (
            <>
              <Text style={[theme.main_title, s.centered]}>Going?</Text>
              <View style={[s.row, s.gapWide]}>
                <Button
                  text="Yes"
                  color={theme.paid_color}
                  style={s.fill}
                  disabled={decline.busy}
                  onPress={() => navigation.navigate('EventManage', { data: event })}
                />
                <Button
                  text="No"
                  color={theme.debit_color}
                  style={s.fill}
                  busy={decline.busy}
                  onPress={() => decline.run({ ...event, person_count: 0, notes: '' })}
                />
              </View>
            </>
          )}
        </>
      ) : (
        <Empty text="There is nothing to show." />
      )}
    </DetailsPage>
  );
}

const styles = StyleSheet.create({
  right: { alignSelf: 'flex-start', alignItems: 'flex-end', gap: space.tiny, paddingTop: 2 },
});
