import { Image, StyleSheet, Text, View, type ImageSourcePropType, type ImageStyle } from 'react-native';
import { Icon, type IconFamily } from './icon.tsx';
import { useNavigation } from './navigation.tsx';
import { Press } from './press.tsx';
import { useTheme } from './role.tsx';
import { s, space } from './theme.ts';
import type { RouteName } from '../../protocol/routes.ts';

/** One entry of a menu, a grid of tiles or a side bar. */
export type MenuItem = {
  name: string;
  route: RouteName;
  icon: string;
  type?: IconFamily;
  /** One of the app's own pictures, drawn in place of the icon. */
  image?: ImageSourcePropType;
  /** The permission ids that it stands for. */
  module_id?: readonly number[];
  /** The notification kinds whose unread entries it counts. */
  notification_id?: readonly number[];
};

type TilesProps = {
  items: readonly MenuItem[];
  columns: 2 | 3;
  /** How many unread entries an item has. */
  countOf?: (item: MenuItem) => number;
  /** Parameters for the opened screen. */
  params?: object;
};

/** Entries as tiles, each leading to its screen. */
export function Tiles({ items, columns, countOf, params }: TilesProps) {
  const { navigate } = useNavigation();
  const theme = useTheme();
  const rows = Array.from({ length: Math.ceil(items.length / columns) }, (_, row) =>
    items.slice(row * columns, (row + 1) * columns),
  );
  return (
    <View>
      {rows.map(row => (
        <View key={row[0].name} style={theme.dashboard_main_container}>
          {row.map(item => (
            <Tile key={item.name} {...item} count={countOf?.(item)} onPress={() => navigate(item.route, params)} />
          ))}
        </View>
      ))}
    </View>
  );
}

type TileProps = Pick<MenuItem, 'name' | 'icon' | 'type' | 'image'> & { count?: number; onPress: () => void };

function Tile({ name, icon, type, image, count = 0, onPress }: TileProps) {
  const theme = useTheme();
  const label = count > 0 ? `${name.trim()}, ${count} unread` : name.trim();
  return (
    <Press label={label} onPress={onPress} style={theme.dashboard_container}>
      <View style={theme.dashboard_item}>
        {image ? (
          <Image source={image} style={theme.dashboard_box_custom_icon as ImageStyle} />
        ) : (
          <Icon family={type} name={icon} style={theme.dashboard_box_icon} />
        )}
        <Text style={theme.dashboard_box_title}>{name}</Text>
      </View>
      <Badge count={count} />
    </Press>
  );
}

/** The red number of unread entries, in the top right corner of what it stands in. */
export function Badge({ count }: { count: number }) {
  const theme = useTheme();
  if (count <= 0) return null;
  return (
    <View style={[theme.dashboard_notification_box, styles.badge]}>
      <Text style={theme.dashboard_notification_text}>{count > 99 ? '99+' : count}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { ...s.center, minWidth: 25, paddingHorizontal: space.tiny, width: 'auto' },
});
