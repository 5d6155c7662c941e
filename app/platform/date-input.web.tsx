import { useRef, useState, type CSSProperties } from 'react';
import { View } from 'react-native';
import type { DateInputProps } from './date-input.tsx';
import { isKeyboardInUse } from './focus.web.ts';

/** The browser's own date field lies over the box. It is invisible to a click, which opens its calendar, and shows for typing. */
export function DateInput({ label, value, onChange, earliest, latest, withTime, children }: DateInputProps) {
  const [focused, setFocused] = useState(false);
  // While a year is typed it passes through 0002, 0020 and 0202, which must stay in the field and out of the form.
  const [draft, setDraft] = useState<string>();
  // Each part that is typed makes a date with the rest of the old one. If the whole is out of bounds, the old one holds.
  const before = useRef(value);
  const shown = (draft ?? value).replace(' ', 'T');
  return (
    <View>
      <View aria-hidden>{children(focused)}</View>
      <input
        // React would also write its `value` into the attribute, and "Reset" in an iPhone's calendar goes back to that.
        ref={input => {
          if (input && input.value !== shown) input.value = shown;
        }}
        type={withTime ? 'datetime-local' : 'date'}
        aria-label={label}
        min={(earliest || '1900-01-01') + (withTime ? 'T00:00' : '')}
        max={(latest || '9999-12-31') + (withTime ? 'T23:59' : '')}
        onClick={({ currentTarget }) => {
          if (draft === undefined) currentTarget.showPicker?.();
          // The calendar of some browsers has no time, which is then typed.
          if (withTime) setDraft(draft ?? value);
        }}
        onKeyDown={() => setDraft(draft ?? value)}
        onChange={({ target }) => {
          if (draft !== undefined) setDraft(target.value);
          onChange(target.validity.valid ? target.value.replace('T', ' ') : before.current);
        }}
        onFocus={() => {
          setFocused(true);
          before.current = value;
          if (isKeyboardInUse()) setDraft(value);
        }}
        onBlur={({ target }) => {
          // Whoever types "26" means 2026, and not the old date, which would hold for a year that is out of bounds.
          const isShort = /^00[1-4]/.test(target.value);
          if (isShort) target.value = target.value.replace('00', '20');
          // No change is reported for the last part that is deleted, since the first one has emptied the value already.
          if ((isShort || (value && !target.value)) && target.validity.valid) onChange(target.value.replace('T', ' '));
          setFocused(false);
          setDraft(undefined);
        }}
        style={{ ...overBox, opacity: draft === undefined ? 0 : 1 }}
      />
    </View>
  );
}

const overBox: CSSProperties = {
  position: 'absolute',
  inset: 2,
  boxSizing: 'border-box',
  width: 'calc(100% - 4px)',
  padding: '0 10px',
  border: 0,
  borderRadius: 4,
  font: '16px sans-serif',
  cursor: 'pointer',
};
