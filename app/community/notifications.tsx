import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { NOTIFICATION_LIST_URL, type NotificationEntry } from '../../protocol/community/notifications.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { same } from '../../protocol/values.ts';
import { ListScreen } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad, useMarksRead } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { NotificationRow, paramsOf } from '../common/society/notifications.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { space } from '../common/theme/theme.ts';

type Row = { entry: NotificationEntry; heading: string; isFirst: boolean };

const section = (heading: string, entries: readonly NotificationEntry[]): Row[] =>
  entries.map((entry, index) => ({ entry, heading, isFirst: index === 0 }));

/** Showing the list makes its entries old for the server. Here they stay new until the list is left. */
function useNewAndEarlier({ new_data, data }: { new_data?: NotificationEntry[]; data?: NotificationEntry[] } = {}) {
  const [wereNew, setWereNew] = useState<ReadonlySet<NotificationEntry['id']>>(new Set());
  const isNew = ({ id }: NotificationEntry) => wereNew.has(id);
  if (!listOf(new_data).every(isNew)) setWereNew(new Set([...wereNew, ...listOf(new_data).map(({ id }) => id)]));
  const earlier = listOf(data);
  return [[...listOf(new_data), ...earlier.filter(isNew)], earlier.filter(entry => !isNew(entry))];
}

/** A membership's notifications, in every role: the new ones above the earlier ones. */
export function Notifications({ navigation }: ScreenProps) {
  const theme = useTheme();
  const marksUnread = useRole() === 'user';
  const load = useLoad(NOTIFICATION_LIST_URL, {});
  const [news, earlier] = useNewAndEarlier(load.response);
  useMarksRead(load);
  return (
    <ListScreen
      title="Notification"
      background="soft"
      load={load}
      rows={[...section('NEW', news), ...section('EARLIER', earlier)]}
      keyOf={({ heading, entry }) => heading + entry.id}
      row={({ entry, heading, isFirst }) => (
        <>
          {isFirst && (
            <Text role="heading" style={[theme.main_title, styles.heading]}>
              {heading}
            </Text>
          )}
          <NotificationRow
            entry={entry}
            color={marksUnread && (heading === 'NEW' || !same(entry.is_read, 1)) ? theme.unread_bg_color : undefined}
            onPress={() => navigation.navigate(uncheckedRoute(entry.navigate), paramsOf(entry))}
          />
        </>
      )}
    />
  );
}

const styles = StyleSheet.create({
  heading: { marginHorizontal: space.large, marginTop: space.large, fontSize: 14 },
});
