import DateTimePicker, { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import { useState, type ReactNode } from 'react';
import { Button, Keyboard, Modal, Platform, Pressable, StyleSheet, View } from 'react-native';
import { localDate, serverDate, serverDateTime } from '../../protocol/dates.ts';
import { now } from '../common/requests/today.ts';

/** Days are "YYYY-MM-DD", or empty. */
export type DateInputProps = {
  label: string;
  value: string;
  onChange: (date: string) => void;
  earliest?: string;
  latest?: string;
  /** Asks for a time too: the value is "YYYY-MM-DD HH:mm". `earliest` and `latest` stay days. */
  withTime?: boolean;
  /** The box that shows the day. */
  children: (focused: boolean) => ReactNode;
};

/** A tap on the box opens the phone's own calendar. Only "Confirm" changes the day. */
export function DateInput({ label, value, onChange, earliest, latest, withTime, children }: DateInputProps) {
  // iOS has no date dialog, so we show its calendar in our own. This is the day selected there, until it is confirmed.
  const [selected, setSelected] = useState<Date>();
  const bounds = { minimumDate: localDate(earliest), maximumDate: localDate(`${latest} 23:59`) };
  const textOf = withTime ? serverDateTime : serverDate;
  const open = () => {
    Keyboard.dismiss();
    let first = value || now();
    if (earliest && first < earliest) first = earliest;
    else if (latest && first.slice(0, 10) > latest) first = latest;
    const day = localDate(first) ?? new Date();
    if (Platform.OS === 'ios') return setSelected(day);
    ask('date', day);
  };
  // Android has one dialog for the day and another for the time.
  const ask = (mode: 'date' | 'time', start: Date) =>
    DateTimePickerAndroid.open({
      ...(mode === 'date' && bounds),
      value: start,
      mode,
      is24Hour: true,
      positiveButton: { label: 'Confirm' },
      negativeButton: { label: 'Cancel' },
      onValueChange: (_event, chosen) => (withTime && mode === 'date' ? ask('time', chosen) : onChange(textOf(chosen))),
    });
  const close = () => setSelected(undefined);
  const confirm = () => {
    close();
    if (selected) onChange(textOf(selected));
  };
  return (
    <>
      <Pressable role="button" aria-label={label} aria-valuetext={value} onPress={open}>
        {children(selected !== undefined)}
      </Pressable>
      {selected && (
        <Modal transparent animationType="fade" supportedOrientations={['portrait', 'landscape']}>
          <View style={styles.window}>
            <View style={styles.card}>
              <DateTimePicker
                {...bounds}
                value={selected}
                mode={withTime ? 'datetime' : 'date'}
                display="inline"
                themeVariant="light"
                onValueChange={(_event, day) => setSelected(day)}
              />
              <View style={styles.buttons}>
                <Button title="Cancel" onPress={close} />
                <Button title="Confirm" onPress={confirm} />
              </View>
            </View>
          </View>
        </Modal>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: 'rgba(20, 20, 40, 0.45)' },
  card: { padding: 8, borderRadius: 12, backgroundColor: '#fff' },
  buttons: { flexDirection: 'row', justifyContent: 'space-between' },
});
