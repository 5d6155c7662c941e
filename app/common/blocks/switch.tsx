import { StyleSheet, Text, View } from 'react-native';
import { ink, surface } from '../theme/colors.ts';
import { useTheme } from '../theme/role.tsx';
import { s } from '../theme/theme.ts';
import { Press } from './press.tsx';

type SwitchProps = {
  label: string;
  /** A record's flag: on for 1, "1" and true. */
  value: boolean | number | string | null | undefined;
  onChange: (value: 0 | 1) => void;
  note?: string;
};

/** A label with a switch at its right. A tap on either flips it. */
export function SwitchField({ label, value, onChange, note }: SwitchProps) {
  const theme = useTheme();
  const on = Number(value) === 1;
  return (
    <Press
      role="switch"
      label={label}
      checked={on}
      onPress={() => onChange(on ? 0 : 1)}
      style={[s.between, s.gapWide, s.focusRoom, styles.field]}
    >
      <View style={s.fill}>
        <Text style={theme.textLabel}>{label}</Text>
        {!!note && <Text style={theme.caption}>{note}</Text>}
      </View>
      <View style={[styles.track, on && { backgroundColor: theme.primary, borderColor: theme.primary }]}>
        <View style={on ? styles.knobOn : styles.knobOff} />
      </View>
    </Press>
  );
}

const styles = StyleSheet.create({
  field: { minHeight: 44 },
  track: {
    width: 44,
    height: 26,
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 13,
    borderColor: ink.muted,
    backgroundColor: surface.shaded,
  },
  knobOff: { width: 14, height: 14, marginLeft: 4, borderRadius: 7, backgroundColor: ink.muted },
  knobOn: { width: 20, height: 20, marginLeft: 19, borderRadius: 10, backgroundColor: surface.card },
});
