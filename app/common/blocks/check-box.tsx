import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { Press } from './press.tsx';

type Checked = boolean | 'mixed';

type CheckBoxProps = { text: string; checked: Checked; disabled?: boolean; onPress: () => void };

export function CheckBox({ text, ...box }: CheckBoxProps) {
  const theme = useTheme();
  return (
    <Press role="checkbox" label={text} {...box} style={[s.row, styles.check, s.focusRoom]}>
      <Tick checked={box.checked} />
      <Text style={[theme.cardLabel, s.fill]}>{text}</Text>
    </Press>
  );
}

/** A check box without its label; "mixed" when it stands for a group that is partly ticked. */
export function Tick({ checked }: { checked: Checked }) {
  const theme = useTheme();
  return (
    <View style={[s.center, styles.box, checked && { backgroundColor: theme.primary, borderColor: theme.primary }]}>
      {checked && <Icon name={checked === 'mixed' ? 'minus' : 'check'} style={styles.tick} />}
    </View>
  );
}

const styles = StyleSheet.create({
  check: { minHeight: 44, gap: space.medium },
  box: { width: 20, height: 20, borderWidth: 1.5, borderColor: '#9A9AAE', borderRadius: 4 },
  tick: { fontSize: 15, color: '#fff' },
});
