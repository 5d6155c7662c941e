import { useState, type CSSProperties } from 'react';
import { View } from 'react-native';
import type { DateInputProps } from './date-input.tsx';

/** The browser's own date field lies unseen over the box, and opens its calendar on a click. */
export function DateInput({ label, value, onChange, earliest, latest, children }: DateInputProps) {
  const [focused, setFocused] = useState(false);
  return (
    <View>
      <View aria-hidden>{children(focused)}</View>
      <input
        type="date"
        aria-label={label}
        value={value}
        min={earliest}
        max={latest || '9999-12-31'}
        onClick={({ currentTarget }) => currentTarget.showPicker?.()}
        // The calendar keeps to the bounds, but keys do not.
        onChange={({ target }) => target.validity.valid && onChange(target.value)}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        style={unseen}
      />
    </View>
  );
}

const unseen: CSSProperties = {
  position: 'absolute',
  boxSizing: 'border-box',
  width: '100%',
  height: '100%',
  opacity: 0,
  cursor: 'pointer',
};
