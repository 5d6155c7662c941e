import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SOCIETY_NOTIFICATION_LIST_URL, type PersonNotification } from '../../protocol/community/notifications.ts';
import { same } from '../../protocol/values.ts';
import { ListScreen, Tag } from '../common/blocks/list.tsx';
import { usePages } from '../common/requests/loading.ts';
import { NotificationRow, paramsOf } from '../common/society/notifications.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { useEntering } from './entering.ts';

const title = 'Notification';

/** The notifications of all the person's societies. A tap enters the row's membership and opens its screen. */
export function SocietyNotification() {
  const theme = useTheme();
  const [seed, setSeed] = useState(1);
  const pages = usePages(SOCIETY_NOTIFICATION_LIST_URL, { seed });
  // A notification that arrives between two page requests shifts the pages, so a row can come twice.
  const rows = [...new Map(pages.rows.map(row => [row.id, row])).values()];
  const { enter, entering } = useEntering(title);
  return (
    <ListScreen
      title={title}
      background="soft"
      load={{ ...pages, reload: () => setSeed(seed + 1) }}
      rows={rows}
      row={(row: PersonNotification) => (
        <NotificationRow
          entry={row}
          onPress={() => enter(row, { ...row, id: row.user_id }, [row.navigate, paramsOf(row)])}
        >
          <View style={[s.wrap, s.gap, styles.tags]}>
            <Tag text={row.apartment_name} color={theme.primary} />
            {same(row.is_read, 0) && <Tag text="New" color={theme.debit_color} />}
            {entering === row && <ActivityIndicator size="small" color={theme.primary} />}
          </View>
        </NotificationRow>
      )}
    />
  );
}

const styles = StyleSheet.create({ tags: { marginTop: space.tiny } });
