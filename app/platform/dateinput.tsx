import DateTimePicker, { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import { useState } from 'react';
import { Platform, Pressable, Text, type StyleProp, type TextStyle } from 'react-native';
import { localDate, format, serverDate } from '../../protocol/dates.ts';

export type DateInputProps = {
  label: string;
  /** "YYYY-MM-DD", or the empty text. */
  value: string;
  onChange: (date: string) => void;
  placeholder?: string;
  style?: StyleProp<TextStyle>;
};

/** The phone's own way to choose a day. */
export function DateInput({ label, value, onChange, placeholder = '', style }: DateInputProps) {
  const [today] = useState(() => new Date());
  const day = localDate(value) ?? today;
  const choose = (_event: unknown, chosen?: Date) => chosen && onChange(serverDate(chosen));
  if (Platform.OS === 'ios')
    return <DateTimePicker accessibilityLabel={label} value={day} mode="date" display="compact" onChange={choose} />;
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => DateTimePickerAndroid.open({ value: day, mode: 'date', onChange: choose })}
    >
      <Text style={style}>{format(value, 'DD MMM YYYY') || placeholder}</Text>
    </Pressable>
  );
}
