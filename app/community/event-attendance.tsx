import { Text } from 'react-native';
import {
  EVENT_ATTEND_SAVE_URL,
  EVENT_DELETE_URL,
  EVENT_DETAILS_URL,
  EVENT_REMINDER_URL,
  EVENT_SAVE_URL,
  type AttendingUnit,
  type EventAttendance,
  type PostedAttendance,
  type SocietyEvent,
} from '../../protocol/community/events.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { unitName, type Unit, type Wing } from '../../protocol/units.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import type { FrameProps } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { UnitStatusScreen } from './unit-status.tsx';

const title = 'Event';

export function AdminEventWings({ navigation, route }: ScreenProps<{ data: SocietyEvent; wing_id?: number }>) {
  const { data: event, wing_id } = route.params;
  const { isDenied } = useRights();
  const attendance = useLoad(EVENT_DETAILS_URL, { id: event.id });
  const answers = attendance.response?.data?.event_users;
  const remove = useAction(EVENT_DELETE_URL, {
    title,
    question: deleteQuestion,
    done: () => navigation.exitTo('EventList'),
  });
  const openUnit = (unit: Unit, wing: Wing) => {
    if (isDenied(adminMay.recordAttendance)) return void inform(title, "Don't have access");
    const data = { ...event, unit_id: unit.id!, wing_id: wing.id, flat_number: unitName(wing, unit) };
    navigation.navigate('EventManageAttend', { data, obj: answers?.[`unit_${unit.id}`] ?? {} });
  };
  return (
    <UnitStatusScreen
      title={assign_empty(event.name) || title}
      alertTitle={title}
      view="event"
      load={attendance}
      entries={answers}
      wing_id={wing_id}
      reminder={[EVENT_REMINDER_URL, event.id]}
      busy={remove.busy}
      onBack={() => navigation.backTo('EventList')}
      isOver={same(event.may_reply, 0)}
      onUnit={openUnit}
      right={
        <EditMenu
          mayDelete={!same(attendance.response?.data?.may_delete, 0)}
          edit={[adminMay.editEvent, () => navigation.navigate('EventManage', { data: event })]}
          remove={[adminMay.deleteEvent, () => remove.run(event)]}
        />
      }
    />
  );
}

type AttendParams = { data: SocietyEvent & AttendingUnit; obj?: Partial<EventAttendance> };

/** The committee answers for a unit. */
export function AdminEventAttend({ navigation, route }: ScreenProps<AttendParams>) {
  const { data, obj } = route.params;
  const { unit_id: _unit, wing_id: _wing, flat_number, ...event } = data;
  const save = useAction(EVENT_ATTEND_SAVE_URL, {
    title,
    done: () => navigation.exitTo('EventWings', { data: event }),
  });
  return (
    <AttendanceForm
      title={event.name}
      flat_number={flat_number}
      answeredBy={obj?.name}
      stored={obj?.id ? obj : {}}
      busy={save.busy}
      onSave={values => save.run({ ...data, ...values, version: obj?.version, event_user_id: obj?.id })}
    />
  );
}

/** A resident answers for their own. */
export function UserEventManage({ navigation, route }: ScreenProps<{ data: SocietyEvent }>) {
  const event = route.params.data;
  const save = useAction(EVENT_SAVE_URL, { title, done: () => navigation.exitTo('EventList') });
  return (
    <AttendanceForm
      title={event.name}
      stored={event}
      onBack={() => navigation.backTo('EventList')}
      busy={save.busy}
      onSave={values => save.run({ ...event, ...values })}
    />
  );
}

type FormProps = Pick<FrameProps, 'title' | 'onBack'> & {
  flat_number?: string;
  answeredBy?: string;
  stored: PostedAttendance;
  busy: boolean;
  onSave: (values: PostedAttendance) => void;
};

function AttendanceForm({ flat_number, answeredBy, stored, onSave, ...page }: FormProps) {
  const theme = useTheme();
  const form = useForm({ person_count: assign_empty(stored.person_count), notes: stored.notes });
  return (
    <FormPage {...page} onSave={() => onSave(form.values)}>
      {!!flat_number && <Text style={theme.main_title}>Flat Number : {flat_number}</Text>}
      {!!answeredBy && <Text style={theme.caption}>Replied By: {answeredBy}</Text>}
      <TextField label="How many persons attend?" kind="digits" {...form.of('person_count')} />
      <TextField label="Notes (optional)" kind="lines" {...form.of('notes')} />
    </FormPage>
  );
}
