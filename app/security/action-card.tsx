import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { divider, surface } from '../common/colors.ts';
import { Icon } from '../common/icon.tsx';
import { Press } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { font, s, space } from '../common/theme.ts';

export type Action = { text: string; icon: string; onPress: () => void };
type ActionsProps = { name: string; actions: Action[] };

/** Outlined buttons side by side. Screen readers hear whom each is about. */
export function Actions({ name, actions }: ActionsProps) {
  const { primary, cardTitle } = useTheme();
  return (
    <View style={[s.row, s.gap]}>
      {actions.map(({ text, icon, onPress }) => (
        <Press key={text} label={`${text}: ${name}`} onPress={onPress} style={[s.row, styles.action]}>
          <Icon name={icon} style={{ fontSize: 15, color: primary }} />
          <Text style={[styles.actionText, { color: cardTitle.color }]}>{text}</Text>
        </Press>
      ))}
    </View>
  );
}

/** A person's row as a card, with buttons below it. */
export const ActionCard = ({ children, ...actions }: ActionsProps & { children: ReactNode }) => (
  <View style={styles.card}>
    {children}
    <View style={styles.foot}>
      <Actions {...actions} />
    </View>
  </View>
);

const styles = StyleSheet.create({
  card: {
    marginHorizontal: space.small,
    marginTop: space.small,
    borderRadius: 12,
    overflow: 'hidden',
    backgroundColor: surface.card,
  },
  foot: { padding: space.small },
  action: {
    flexGrow: 1,
    justifyContent: 'center',
    gap: 6,
    minHeight: 44,
    borderWidth: 1,
    borderColor: divider,
    borderRadius: 8,
    backgroundColor: surface.card,
  },
  actionText: { fontSize: 14, fontFamily: font.medium },
});
