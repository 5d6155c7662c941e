import DateTimePicker, { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import { useState, type ReactNode } from 'react';
import { Button, Keyboard, Modal, Platform, Pressable, StyleSheet, View } from 'react-native';
import { localDate, serverDate } from '../../protocol/dates.ts';

/** Days are "YYYY-MM-DD", or empty. */
export type DateInputProps = {
  label: string;
  value: string;
  onChange: (date: string) => void;
  earliest?: string;
  latest?: string;
  /** The box that shows the day. */
  children: (focused: boolean) => ReactNode;
};

/** A tap on the box opens the phone's own calendar. Only "Confirm" changes the day. */
export function DateInput({ label, value, onChange, earliest, latest, children }: DateInputProps) {
  // iOS has no date dialog, so we show its calendar in our own. This is the day selected there, until it is confirmed.
  const [selected, setSelected] = useState<Date>();
  const bounds = { minimumDate: localDate(earliest), maximumDate: localDate(latest) };
  const open = () => {
    Keyboard.dismiss();
    const wanted = value || serverDate();
    const first = earliest && wanted < earliest ? earliest : latest && wanted > latest ? latest : wanted;
    const day = localDate(first) ?? new Date();
    if (Platform.OS === 'ios') return setSelected(day);
    DateTimePickerAndroid.open({
      ...bounds,
      value: day,
      mode: 'date',
      positiveButton: { label: 'Confirm' },
      negativeButton: { label: 'Cancel' },
      onValueChange: (_event, chosen) => onChange(serverDate(chosen)),
    });
  };
  const close = () => setSelected(undefined);
  const confirm = () => {
    close();
    onChange(serverDate(selected));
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
                mode="date"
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
