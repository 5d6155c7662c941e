import { useEffect, type ReactNode } from 'react';
import { Text, View } from 'react-native';
import type { UnreadCount } from '../../../protocol/community/notifications.ts';
import type { DataResponse } from '../../../protocol/endpoint.ts';
import { showsEntry, showsTile } from '../../../protocol/permissions.ts';
import type { MenuResponse } from '../../../protocol/shell/dashboards.ts';
import { check_not_empty } from '../../../protocol/values.ts';
import { system } from '../../platform/device.ts';
import { logEvent } from '../../platform/events.ts';
import { IconButton, Loading } from '../blocks/press.tsx';
import { DrawerButton, Frame, Page, Scroll } from '../blocks/screen.tsx';
import { Badge, Tiles, type MenuItem } from '../blocks/tiles.tsx';
import { useNavigation } from '../navigation/navigation.tsx';
import type { Load } from '../requests/loading.ts';
import { useMemberUser, useRights } from '../requests/session.ts';
import { useRole, useTheme } from '../theme/role.tsx';

type DashboardProps = {
  /** The name of the app event that is logged when the dashboard opens. */
  event: string;
  load: Load<Partial<DataResponse<{ unread_count: number; notification?: UnreadCount[] }>>>;
  items: readonly MenuItem[];
  /** The society's name unless given. */
  title?: string;
  /** Shown above the tiles. */
  children?: ReactNode;
};

/** The home of a role app. Its title leads back to the person's memberships. */
export function Dashboard({ event, load, items, title, children }: DashboardProps) {
  const { navigate } = useNavigation();
  const { map } = useRights();
  const role = useRole();
  // Those who work here have no side bar on this screen, and larger tiles for one-handed use.
  const isMember = role === 'admin' || role === 'user';
  // A worker comes from "My Jobs", and gets the back button.
  const inPlaceOfMenu = role === 'worker' ? undefined : null;
  const society = useMemberUser()?.name;
  const { response, loading } = load;
  const { unread_count = 0, notification } = response?.data ?? {};
  useEffect(() => {
    if (system === 'android') logEvent(event);
  }, [event]);

  return (
    <Frame
      title={title || society || 'Dashboard'}
      onTitle={() => navigate('SocietyAll')}
      left={isMember ? <DrawerButton /> : inPlaceOfMenu}
      right={<Bell count={unread_count} onPress={() => navigate('Notification')} />}
      background="soft"
      load={load}
    >
      {loading && !response ? (
        <Loading />
      ) : (
        <Scroll load={load}>
          {children}
          <Tiles
            items={items.filter(({ module_id }) => showsTile(map, module_id))}
            columns={isMember ? 3 : 2}
            unread={notification}
            params={role === 'user' ? { notification: notification ?? [] } : undefined}
          />
        </Scroll>
      )}
    </Frame>
  );
}

export const Bell = ({ count, onPress }: { count: number; onPress: () => void }) => (
  <View>
    <IconButton icon="bell" label={count > 0 ? `Notifications, ${count} unread` : 'Notifications'} onPress={onPress} />
    <Badge count={count} inset={1} />
  </View>
);

type MenuPageProps = { title: string; items: readonly MenuItem[]; load?: Load<MenuResponse> };

/** A page of tiles that a dashboard opens. The server's storage warning, if any, is shown below them. */
export function MenuPage({ title, items, load }: MenuPageProps) {
  const theme = useTheme();
  const { map } = useRights();
  const { notification, warning_storage_msg } = load?.response ?? {};
  return (
    <Page title={title} background="soft" load={load}>
      <Tiles
        items={items.filter(({ module_id: [id] = [] }) => showsEntry(map, id))}
        columns={2}
        unread={notification}
      />
      {check_not_empty(warning_storage_msg) && <Text style={theme.member_notes_text}>{warning_storage_msg}</Text>}
    </Page>
  );
}
