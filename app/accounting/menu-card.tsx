import { StyleSheet, Text, View } from 'react-native';
import { ink, surface } from '../common/colors.ts';
import { Icon, type IconFamily } from '../common/icon.tsx';
import { Press } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { font, s, space } from '../common/theme.ts';

/** `type` is the icon's family: SimpleLineIcons unless given. */
export type MenuCardRow = { name: string; desc: string; icon: string; type?: IconFamily };

/** An entry of the accounting menus, for a `Page` with a shaded background. */
export function MenuCard({
  name,
  desc,
  icon,
  type = 'SimpleLineIcons',
  onPress,
}: MenuCardRow & { onPress: () => void }) {
  const color = useTheme().primaryColor;
  return (
    <Press onPress={onPress} style={styles.card}>
      <View style={[s.row, s.gap]}>
        <Icon family={type} name={icon} style={[styles.icon, { color }]} />
        <Text style={[styles.name, s.fill, { color }]}>{name}</Text>
      </View>
      <Text style={styles.description}>{desc}</Text>
    </Press>
  );
}

const styles = StyleSheet.create({
  card: { gap: space.tiny, padding: space.large, borderRadius: 12, backgroundColor: surface.card },
  icon: { fontSize: 16 },
  name: { fontFamily: font.medium, fontSize: 16 },
  description: { color: ink.muted, fontFamily: font.regular, fontSize: 13, lineHeight: 18 },
});
