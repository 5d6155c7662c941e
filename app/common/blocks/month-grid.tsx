import { createContext, use, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Calendar, type DateData } from 'react-native-calendars';
import type { DayMark, DayMarks } from '../../../protocol/calendar.ts';
import { format } from '../../../protocol/dates.ts';
import { useToday } from '../requests/today.ts';
import { ink, surface } from '../theme/colors.ts';
import { useTheme } from '../theme/role.tsx';
import { font, s } from '../theme/theme.ts';
import { IconButton, Press } from './press.tsx';

export type MonthCalendarProps = {
  marks?: DayMarks;
  /** Days before this one can't be pressed. */
  earliest?: string | null;
  /** Without it no day can be pressed. */
  onDay?: (day: string) => void;
  /** Another month is shown. January is 1. */
  onMonth?: (shown: { month: number; year: number }) => void;
};

const Days = createContext<MonthCalendarProps & { today?: string }>({});
const monday = 1;

/** Screens use `MonthCalendar`. Header and days are our own, because the library's can't be reached by keyboard. */
export default function MonthGrid(props: MonthCalendarProps) {
  const today = useToday();
  const [initial] = useState(today);
  return (
    <Days value={{ ...props, today }}>
      <Calendar
        initialDate={initial}
        firstDay={monday}
        hideExtraDays
        customHeader={Header}
        dayComponent={Day}
        theme={{ weekVerticalMargin: 0 }}
        onMonthChange={({ month, year }) => props.onMonth?.({ month, year })}
      />
    </Days>
  );
}

type HeaderProps = { month: { toString: (pattern: string) => string }; addMonth: (count: number) => void };

function Header({ month, addMonth }: HeaderProps) {
  const theme = useTheme();
  return (
    <View>
      <View style={s.between}>
        <IconButton icon="chevron-left" label="Previous month" color={ink.normal} onPress={() => addMonth(-1)} />
        <Text role="heading" aria-live="polite" style={theme.main_title}>
          {month.toString('MMMM yyyy')}
        </Text>
        <IconButton icon="chevron-right" label="Next month" color={ink.normal} onPress={() => addMonth(1)} />
      </View>
      <View aria-hidden style={s.row}>
        {['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'].map(name => (
          <Text key={name} style={[theme.caption, styles.weekday]}>
            {name}
          </Text>
        ))}
      </View>
    </View>
  );
}

function Day({ date }: { date?: DateData }) {
  const theme = useTheme();
  const { marks, earliest, onDay, today } = use(Days);
  const day = date!.dateString;
  const mark: DayMark = marks?.[day] ?? {};
  const tooEarly = day < format(earliest, 'YYYY-MM-DD');
  const fill = mark.color ?? (mark.selected ? (mark.selectedColor ?? theme.primary) : undefined);
  const unfilled = tooEarly || mark.disabled ? '#A5A8B3' : ink.strong;
  const color = mark.textColor ?? (fill ? surface.card : unfilled);
  const label = [format(day, 'D MMMM YYYY'), mark.accessibilityLabel ?? (fill && 'marked')].filter(Boolean).join(', ');
  const face = (
    <View
      style={[
        s.center,
        mark.color ? [styles.run, mark.startingDay && styles.first, mark.endingDay && styles.last] : styles.round,
        fill ? { backgroundColor: fill } : day === today && { borderWidth: 1, borderColor: theme.primary },
      ]}
    >
      <Text style={[styles.number, { color }, mark.crossed && styles.crossed]}>{date!.day}</Text>
      {mark.marked && <View style={[styles.dot, { backgroundColor: mark.dotColor ?? color }]} />}
    </View>
  );
  return onDay && !tooEarly && !mark.disableTouchEvent ? (
    <Press label={label} onPress={() => onDay(day)} style={[s.center, styles.day]}>
      {face}
    </Press>
  ) : (
    <View accessible role="img" aria-label={label} style={[s.center, styles.day]}>
      {face}
    </View>
  );
}

const across = 36;
const radius = across / 2;

const styles = StyleSheet.create({
  weekday: { flex: 1, paddingVertical: 6, textAlign: 'center' },
  day: { alignSelf: 'stretch', height: 44 },
  round: { width: across, height: across, borderRadius: radius },
  run: { alignSelf: 'stretch', height: across },
  first: { marginLeft: 2, borderTopLeftRadius: radius, borderBottomLeftRadius: radius },
  last: { marginRight: 2, borderTopRightRadius: radius, borderBottomRightRadius: radius },
  number: { fontSize: 15, fontFamily: font.medium },
  crossed: { textDecorationLine: 'line-through' },
  dot: { position: 'absolute', bottom: 3, width: 5, height: 5, borderRadius: 3 },
});
