import { useState, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { NO_IMAGE_URL } from '../../../protocol/pictures.ts';
import { fullName } from '../../../protocol/values.ts';
import { pullToRefresh } from '../../platform/refresh';
import { Picture } from '../blocks/picture.tsx';
import { Press } from '../blocks/press.tsx';
import type { MenuItem } from '../blocks/tiles.tsx';
import { useNavigation } from '../navigation/navigation.tsx';
import type { MenuRoute } from '../navigation/route-params.ts';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { personPicture, type PersonLike } from './people.tsx';

type SideBarProps = {
  /** The signed-in person. Without one the side bar is empty. */
  person?: PersonLike;
  /** Where the person's picture leads. */
  profile: MenuRoute;
  items: readonly MenuItem[];
  /** Rows below the items that open no screen, such as "Logout". */
  children?: ReactNode;
};

/** The content of a drawer: the person and a short menu. */
export function SideBar({ person, profile, items, children }: SideBarProps) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const { navigate, closeDrawer } = useNavigation();
  const [pulls, setPulls] = useState(0);
  if (!person) return null;
  const open = (route: MenuRoute) => {
    closeDrawer();
    navigate(route);
  };
  const onRefresh = () => setPulls(pulls + 1);
  return (
    <ScrollView
      style={s.fill}
      refreshControl={pullToRefresh({ refreshing: false, onRefresh, colors: theme.loadingColors })}
    >
      <View
        style={[
          s.center,
          s.gapWide,
          styles.cover,
          { backgroundColor: theme.primary, paddingTop: insets.top + space.huge },
        ]}
      >
        <Press label="My profile" onPress={() => open(profile)}>
          {/* Pulling down reloads the picture, as its thumbnail. */}
          <Picture
            key={pulls}
            uri={personPicture(person, pulls ? 'thumbnail/' : '')}
            fallback={NO_IMAGE_URL}
            style={styles.picture}
          />
        </Press>
        <Text style={[theme.headerTitleText, s.centered]}>{fullName(person)}</Text>
      </View>
      <View style={styles.rows}>
        {items.map(item => (
          <SideBarRow key={item.name} {...item} onPress={() => open(item.route)} />
        ))}
        {children}
      </View>
    </ScrollView>
  );
}

type RowProps = Pick<MenuItem, 'name' | 'icon' | 'type'> & { onPress: () => void };

export function SideBarRow({ name, icon, type, onPress }: RowProps) {
  const theme = useTheme();
  return (
    <Press role="link" onPress={onPress} style={[s.row, s.gapWide, styles.row]}>
      <Icon family={type} name={icon} style={[styles.icon, { color: theme.primary }]} />
      <Text style={theme.cardTitle}>{name}</Text>
    </Press>
  );
}

const styles = StyleSheet.create({
  cover: { paddingBottom: space.huge, paddingHorizontal: space.large },
  picture: { width: 150, height: 150, borderRadius: 75 },
  rows: { paddingVertical: space.small },
  row: { minHeight: 48, paddingHorizontal: space.huge },
  icon: { fontSize: 18, width: 24, textAlign: 'center' },
});
