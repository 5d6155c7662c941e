import { ActivityIndicator, Text, View } from 'react-native';
import { SOCIETY_NOTIFICATION_LIST_URL, type PersonNotification } from '../../protocol/notifications.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { same } from '../../protocol/values.ts';
import { ListScreen } from '../common/list.tsx';
import { usePages } from '../common/loading.ts';
import { NotificationRow, paramsOf } from '../common/notifications.tsx';
import { useTheme } from '../common/role.tsx';
import { s } from '../common/theme.ts';
import { useEntering } from './entering.ts';

const title = 'Notification';

/** What the person has been told in all their societies. Each row leads into the membership that it belongs to. */
export function SocietyNotification() {
  const theme = useTheme();
  const pages = usePages(SOCIETY_NOTIFICATION_LIST_URL, {});
  const { enter, entering } = useEntering(title);
  return (
    <ListScreen
      title={title}
      load={pages}
      row={(row: PersonNotification) => (
        <NotificationRow
          entry={row}
          onPress={() => enter(row, { ...row, id: row.user_id }, [row.navigate as RouteName, paramsOf(row)])}
        >
          <View style={[s.row, s.gap]}>
            <Label text={row.apartment_name} />
            {same(row.is_read, 0) && <Label text="New" isNew />}
            {entering === row && <ActivityIndicator size="small" color={theme.primary} />}
          </View>
        </NotificationRow>
      )}
    />
  );
}

function Label({ text, isNew }: { text: string; isNew?: boolean }) {
  const theme = useTheme();
  const color = isNew ? theme.debit_color : theme.primary;
  return (
    <View style={[theme.badge_main, { backgroundColor: color, borderColor: color }]}>
      <Text numberOfLines={1} style={theme.badge_text_label}>
        {text}
      </Text>
    </View>
  );
}
