import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { format_date } from '../../protocol/dates.ts';
import { DEFAULT_IMAGE_URL, NO_IMAGE_URL } from '../../protocol/pictures.ts';
import {
  attendanceStatus,
  STAFF_ATTENDANCE_STATUS_UPDATE_URL,
  STAFF_ATTENDANCE_URL,
  STAFF_USER_ATTENDANCE_URL,
  WORKER_ATTENDANCE_URL,
} from '../../protocol/security/attendance.ts';
import type { StaffMember } from '../../protocol/security/staff.ts';
import { APP_PICTURE_URL } from '../../protocol/society/societies.ts';
import type { WorkerEngagement } from '../../protocol/staffapps/jobs.ts';
import { assign_empty, fileAt, fullName, phoneNumber } from '../../protocol/values.ts';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { MonthCalendar } from '../common/blocks/month-calendar.tsx';
import { Picture } from '../common/blocks/picture.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Frame, Page, Scroll } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { today } from '../common/requests/today.ts';
import { CallButton, personPicture } from '../common/society/people.tsx';
import { ink } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { font, s, space } from '../common/theme/theme.ts';

const title = 'Attendance';

type BandProps = { name: string; lines: unknown[]; picture?: string; fallback: string; children?: ReactNode };

/** Whose attendance it is, or where. */
function Band({ name, lines, picture, fallback, children }: BandProps) {
  const { primary, bright } = useTheme();
  return (
    <View style={[s.row, s.pad, s.gapWide, { backgroundColor: primary }]}>
      <Picture uri={picture} fallback={fallback} style={[styles.picture, { backgroundColor: primary }]} />
      <View style={s.fill}>
        <Text style={[styles.name, { color: bright }]}>{name}</Text>
        <Text style={[styles.line, { color: bright }]}>{lines.map(assign_empty).filter(Boolean).join(' · ')}</Text>
      </View>
      {children}
    </View>
  );
}

const PersonBand = ({ person }: { person: StaffMember }) => (
  <Band
    name={fullName(person)}
    lines={[phoneNumber(person.contact, person.country_code_1)]}
    picture={personPicture(person, '')}
    fallback={NO_IMAGE_URL}
  >
    <CallButton person={person} color={useTheme().bright} />
  </Band>
);

type MonthProps = {
  endpoint: typeof STAFF_ATTENDANCE_URL;
  of: { id: number; apartment_id?: number };
  onDay?: (day: string) => void;
  children: ReactNode;
};

function Month({ endpoint, of, onDay, children }: MonthProps) {
  const theme = useTheme();
  const [shown, setShown] = useState(() => {
    const [year, month] = today().split('-').map(Number);
    return { month, year };
  });
  const load = useLoad(endpoint, { ...of, ...shown });
  const { data, start_date, presence_count, absent_count } = load.response ?? {};
  const isCounted = load.response && !load.stale;
  return (
    <Frame title={title} background="shaded" load={load}>
      {children}
      <Scroll load={load}>
        <View style={[s.row, s.gapWide]}>
          {Object.entries({ Presence: presence_count, Absent: absent_count }).map(([label, count]) => (
            <View
              key={label}
              accessible
              role="img"
              aria-label={isCounted ? `${label}: ${count ?? 'not recorded'}` : label}
              style={[s.fill, s.center, s.card, styles.card]}
            >
              <Text style={theme.caption}>{label}</Text>
              <Text style={styles.count}>{(isCounted ? count : null) ?? '–'}</Text>
            </View>
          ))}
        </View>
        <View style={[s.card, styles.card]}>
          <MonthCalendar marks={data} earliest={start_date} onDay={onDay} onMonth={setShown} />
        </View>
      </Scroll>
    </Frame>
  );
}

/** What a screen shows that was opened for nobody. */
const EmptyMonth = () => (
  <Page title={title}>
    <MonthCalendar />
  </Page>
);

export function AdminStaffUserAttendance({ route }: ScreenProps<{ data?: StaffMember }>) {
  const person = route.params.data;
  const theme = useTheme();
  const [day, setDay] = useState<string>();
  const mark = useAction(STAFF_ATTENDANCE_STATUS_UPDATE_URL, {
    title,
    silent: true,
    // By now the dialog may ask about another day, and closing it would look as if that one were marked.
    done: (_, { selected_day }) => setDay(open => (open === selected_day ? undefined : open)),
  });
  const answers = [
    { text: 'Yes', color: theme.credit_color, status_id: attendanceStatus.present },
    { text: 'No', color: theme.debit_color, status_id: attendanceStatus.absent },
  ];
  if (!person) return <EmptyMonth />;
  return (
    <Month endpoint={STAFF_ATTENDANCE_URL} of={{ id: person.id }} onDay={setDay}>
      <PersonBand person={person} />
      {day && (
        <Dialog title="Attend Status" onClose={() => setDay(undefined)}>
          <Text style={theme.paragraph}>{`Is this come on the date  ${format_date(day)} ?`}</Text>
          <View style={[s.row, s.gapWide]}>
            {answers.map(({ status_id, ...button }) => (
              <Button
                key={status_id}
                {...button}
                style={s.fill}
                disabled={mark.busy}
                onPress={() => mark.run({ ...person, selected_day: day, status_id })}
              />
            ))}
          </View>
        </Dialog>
      )}
    </Month>
  );
}

export function UserStaffUserAttendance({ route }: ScreenProps<{ data?: StaffMember }>) {
  const person = route.params.data;
  if (!person) return <EmptyMonth />;
  return (
    <Month endpoint={STAFF_USER_ATTENDANCE_URL} of={{ id: person.id }}>
      <PersonBand person={person} />
    </Month>
  );
}

export function WorkerAttendance({ route }: ScreenProps<{ data?: WorkerEngagement }>) {
  if (!route.params.data) return <EmptyMonth />;
  const { id, apartment_id, name, show_number, contact, image } = route.params.data;
  return (
    <Month endpoint={WORKER_ATTENDANCE_URL} of={{ id, apartment_id }}>
      <Band
        name={name}
        lines={[show_number, contact]}
        picture={fileAt(APP_PICTURE_URL, image)}
        fallback={`${DEFAULT_IMAGE_URL}apartment_white.png`}
      />
    </Month>
  );
}

const styles = StyleSheet.create({
  picture: { width: 56, height: 56, borderRadius: 28 },
  name: { fontSize: 18, fontFamily: font.medium },
  line: { fontSize: 14, fontFamily: font.regular },
  card: { padding: space.small },
  count: { fontSize: 24, fontFamily: font.bold, color: ink.strong },
});
