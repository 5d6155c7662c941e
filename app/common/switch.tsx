import { StyleSheet, Text, View } from 'react-native';
import { ink, surface } from './colors.ts';
import { Press } from './press.tsx';
import { useTheme } from './role.tsx';
import { s, space } from './theme.ts';

type SwitchProps = {
  label: string;
  /** A record's flag: on for 1, "1" and true. */
  value: boolean | number | string | null | undefined;
  onChange: (value: 0 | 1) => void;
  disabled?: boolean;
};

function pressOf({ label, value, onChange, disabled }: SwitchProps) {
  const checked = Number(value) === 1;
  return { role: 'switch', label, checked, disabled, onPress: () => onChange(checked ? 0 : 1) } as const;
}

/** A label with a switch at its right. A tap on either flips it. */
export function SwitchField({ note, ...props }: SwitchProps & { note?: string }) {
  const theme = useTheme();
  const press = pressOf(props);
  return (
    <Press {...press} style={[s.between, s.gapWide, styles.field]}>
      <View style={s.fill}>
        <Text style={theme.textLabel}>{props.label}</Text>
        {!!note && <Text style={theme.caption}>{note}</Text>}
      </View>
      <Track on={press.checked} />
    </Press>
  );
}

function Track({ on }: { on: boolean }) {
  const { primary } = useTheme();
  return (
    <View style={[styles.track, on && { backgroundColor: primary, borderColor: primary }]}>
      <View style={on ? styles.knobOn : styles.knobOff} />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { minHeight: 44, paddingHorizontal: space.small, marginHorizontal: -space.small },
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
