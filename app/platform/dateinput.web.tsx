import { createElement } from 'react';
import { StyleSheet } from 'react-native';
import type { DateInputProps } from './dateinput.tsx';

/** The browser's own way to choose a day. */
export const DateInput = ({ label, value, onChange, style }: DateInputProps) =>
  createElement('input', {
    type: 'date',
    'aria-label': label,
    value,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
    style: { boxSizing: 'border-box', width: '100%', ...cssOf(StyleSheet.flatten(style)) },
  });

/** The few style names that a plain element knows under another name. */
function cssOf({ paddingHorizontal, paddingVertical, ...style }: any = {}) {
  return {
    borderStyle: 'solid',
    ...style,
    paddingLeft: paddingHorizontal,
    paddingRight: paddingHorizontal,
    paddingTop: paddingVertical,
  };
}
