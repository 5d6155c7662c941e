import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View, type ImageSourcePropType, type ViewStyle } from 'react-native';
import { divider, ink, surface } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';
import { Press } from './press.tsx';

/** `icon` is an icon's name or one of the app's own pictures. */
export type Action = {
  text: string;
  icon: string | ImageSourcePropType;
  onPress: () => void;
  destructive?: boolean;
  /** Its share of the row, or its background. */
  style?: ViewStyle;
};

/** Screen readers hear `name` after each action's text. Pass `false` for actions that are not offered. */
type ActionsProps = { name?: string; actions: (Action | false)[] };

/** Outlined buttons side by side. */
export const Actions = ({ name, actions }: ActionsProps) => (
  <View style={[s.row, s.gap]}>
    {actions.map(action => action && <ActionButton key={action.text} name={name} {...action} />)}
  </View>
);

function ActionButton({ name, text, icon, onPress, destructive, style }: Action & { name?: string }) {
  const { primary } = useTheme();
  const color = destructive ? ink.danger : primary;
  return (
    <Press label={name ? `${text}: ${name}` : text} onPress={onPress} style={[s.row, styles.action, style]}>
      {typeof icon === 'string' ? (
        <Icon name={icon} style={{ fontSize: 15, color }} />
      ) : (
        <Image source={icon} aria-hidden tintColor={color} style={styles.picture} />
      )}
      <Text style={[styles.text, destructive && { color }]}>{text}</Text>
    </Press>
  );
}

/** A row of a list as a card, with its buttons below it. For a list with the background "shaded". */
export const ActionCard = ({ children, ...actions }: ActionsProps & { children: ReactNode }) => (
  <View style={[s.card, s.inList, styles.card]}>
    {children}
    {actions.actions.some(Boolean) && (
      <View style={styles.foot}>
        <Actions {...actions} />
      </View>
    )}
  </View>
);

const styles = StyleSheet.create({
  card: { overflow: 'hidden' },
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
  picture: { width: 18, height: 18 },
  text: { color: ink.normal, fontSize: 14, fontFamily: font.medium },
});
