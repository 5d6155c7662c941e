import DateTimePicker, { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import { useState, type ReactNode } from 'react';
import { Button, Keyboard, Modal, Platform, Pressable, StyleSheet, View } from 'react-native';
import { localDate, serverDate } from '../../protocol/dates.ts';

/** Days are "YYYY-MM-DD", or the empty text. */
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
  // iOS has no dialog for it: its calendar stands on a card of ours, with the day that is marked so far.
  const [marked, setMarked] = useState<Date>();
  const bounds = { minimumDate: localDate(earliest), maximumDate: localDate(latest) };
  const open = () => {
    Keyboard.dismiss();
    const wished = value || serverDate();
    const first = earliest && wished < earliest ? earliest : latest && wished > latest ? latest : wished;
    const day = localDate(first) ?? new Date();
    if (Platform.OS === 'ios') return setMarked(day);
    DateTimePickerAndroid.open({
      ...bounds,
      value: day,
      mode: 'date',
      positiveButton: { label: 'Confirm' },
      negativeButton: { label: 'Cancel' },
      onValueChange: (_event, chosen) => onChange(serverDate(chosen)),
    });
  };
  const close = () => setMarked(undefined);
  const confirm = () => {
    close();
    onChange(serverDate(marked));
  };
  return (
    <>
      <Pressable role="button" aria-label={label} aria-valuetext={value} onPress={open}>
        {children(marked !== undefined)}
      </Pressable>
      {marked && (
        <Modal transparent animationType="fade" supportedOrientations={['portrait', 'landscape']}>
          <View style={styles.window}>
            <View style={styles.card}>
              <DateTimePicker
                {...bounds}
                value={marked}
                mode="date"
                display="inline"
                themeVariant="light"
                onValueChange={(_event, day) => setMarked(day)}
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
