import { Image, StyleSheet, Text, View, type ImageSourcePropType } from 'react-native';
import type { UnreadCount } from '../../../protocol/community/notifications.ts';
import { search_count } from '../../../protocol/values.ts';
import { useNavigation } from '../navigation/navigation.tsx';
import type { MenuRoute } from '../navigation/route-params.ts';
import { listOf } from '../requests/responses.ts';
import { Icon, type IconFamily } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { s } from '../theme/theme.ts';
import { Press } from './press.tsx';

/** One entry of a menu, a grid of tiles or a side bar. */
export type MenuItem = {
  name: string;
  route: MenuRoute;
  /** The route parameters of a tile. */
  params?: object;
  /** What a tile does in place of opening its route. */
  onPress?: () => void;
  icon?: string;
  type?: IconFamily;
  /** One of the app's own pictures, drawn in place of an icon. */
  image?: ImageSourcePropType;
  /** The permission ids that it stands for. */
  module_id?: readonly number[];
  /** The notification kinds whose unread entries it counts. */
  notification_id?: readonly number[];
};

type Ids = number | readonly number[];

/** A row of a menu's table. An icon given as a plain name is from SimpleLineIcons. */
export const entry = (
  name: string,
  route: MenuRoute,
  icon: string | Pick<MenuItem, 'icon' | 'type' | 'image'>,
  module_id: Ids = [],
  notification_id: Ids = [],
): MenuItem => ({
  name,
  route,
  ...(typeof icon === 'string' ? { type: 'SimpleLineIcons', icon } : icon),
  module_id: [module_id].flat(),
  notification_id: [notification_id].flat(),
});

type TilesProps = {
  items: readonly MenuItem[];
  columns: 2 | 3;
  unread?: readonly UnreadCount[];
  /** Parameters for the opened screen. */
  params?: object;
};

/** Entries as tiles, each leading to its screen. */
export function Tiles({ items, columns, unread, params }: TilesProps) {
  const { navigate } = useNavigation();
  const theme = useTheme();
  const rows = Math.ceil(items.length / columns);
  // The tiles of a row that is not full are as wide as all others.
  const cells = (row: number) => Array.from({ length: columns }, (_, column) => items[row * columns + column]);
  return (
    <View>
      {Array.from({ length: rows }, (_, row) => (
        <View key={row} style={theme.dashboard_main_container}>
          {cells(row).map((item, column) =>
            item ? (
              <Tile
                key={column}
                {...item}
                count={search_count(listOf(unread), item.notification_id ?? [])}
                onPress={item.onPress ?? (() => navigate(item.route, item.params ?? params))}
              />
            ) : (
              <View key={column} style={s.fill} />
            ),
          )}
        </View>
      ))}
    </View>
  );
}

type TileProps = Pick<MenuItem, 'name' | 'icon' | 'type' | 'image'> & { count: number; onPress: () => void };

function Tile({ name, icon, type, image, count, onPress }: TileProps) {
  const theme = useTheme();
  const label = count > 0 ? `${name.trim()}, ${count} unread` : name.trim();
  return (
    <Press label={label} onPress={onPress} style={theme.dashboard_container}>
      <View style={theme.dashboard_item}>
        <View style={[s.center, styles.plate, { backgroundColor: pale(theme.primary) }]}>
          {image ? (
            <Image source={image} style={theme.dashboard_box_custom_icon} />
          ) : (
            <Icon family={type} name={icon} style={theme.dashboard_box_icon} />
          )}
        </View>
        <View style={styles.nameBox}>
          <Text numberOfLines={2} style={theme.dashboard_box_title}>
            {name.trim()}
          </Text>
        </View>
      </View>
      <Badge count={count} inset={8} />
    </Press>
  );
}

/** A pale version of a colour, as the background of an icon in that colour. */
const pale = (color: string) => `${color}17`;

/** The red number of unread entries, in the top right corner of its parent. */
export function Badge({ count, inset = 6 }: { count: number; inset?: number }) {
  const theme = useTheme();
  if (count <= 0) return null;
  return (
    <View pointerEvents="none" style={[theme.dashboard_notification_box, { top: inset, right: inset }]}>
      <Text style={theme.dashboard_notification_text}>{count}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  plate: { width: 56, height: 56, borderRadius: 28 },
  nameBox: { minHeight: 34, justifyContent: 'center' },
});
