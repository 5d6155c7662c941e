import { StyleSheet, Text, View } from 'react-native';
import { useTheme } from '../theme/role.tsx';
import { s } from '../theme/theme.ts';
import { Press } from './press.tsx';

type TabsProps<Name extends string> = { names: readonly Name[]; chosen: Name; onChoose: (name: Name) => void };

/** A row of tabs below a screen's header. */
export function Tabs<Name extends string>({ names, chosen, onChoose }: TabsProps<Name>) {
  const theme = useTheme();
  return (
    <View role="tablist" style={[s.row, styles.bar, { backgroundColor: theme.tabHeaderColor }]}>
      {names.map(name => (
        <Press
          key={name}
          role="tab"
          checked={name === chosen}
          onPress={() => onChoose(name)}
          style={[s.touch, s.fill, styles.tab, name === chosen && { borderColor: theme.bright }]}
        >
          <Text style={theme.buttonText}>{name}</Text>
        </Press>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  // Or the white mark of the chosen tab would melt into a white page.
  bar: { paddingBottom: 3 },
  tab: { borderBottomWidth: 3, borderColor: 'transparent' },
});
