import { StyleSheet, Text, View } from 'react-native';
import { announcementKind } from '../../protocol/community/announcement-kinds.ts';
import { ANNOUNCEMENT_DETAILS_URL } from '../../protocol/community/announcements.ts';
import { format_date_time } from '../../protocol/dates.ts';
import { assign_empty, check_not_empty } from '../../protocol/values.ts';
import { DetailsPage } from '../common/blocks/details.tsx';
import { Row } from '../common/blocks/list.tsx';
import { Button } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad, useMarksRead } from '../common/requests/loading.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import {
  ItemAttachment,
  ItemFacts,
  ItemList,
  ShareButton,
  useItemHeader,
  type ItemRowProps,
  type ViewParams,
} from './announcement-blocks.tsx';

const title = 'Announcement';

export const AnnouncementList = () => (
  <ItemList kind={announcementKind} title={title} ItemRow={useRole() === 'admin' ? CommitteeItem : AnnouncementItem} />
);

function CommitteeItem({ item, onPress }: ItemRowProps) {
  const theme = useTheme();
  const when = format_date_time(item.meeting_datetime);
  return (
    <Row onPress={onPress} beside={<ShareButton item={item} pattern="DD MMM YYYY HH:mm" />}>
      <Text numberOfLines={1} style={theme.cardTitle}>
        {item.name}
      </Text>
      {!!when && <Text style={[theme.caption, { color: theme.primary }]}>{when}</Text>}
      {check_not_empty(item.desc) && (
        <Text numberOfLines={2} style={theme.cardLabel}>
          {item.desc}
        </Text>
      )}
      <Text style={theme.caption}>Created By: {assign_empty(item.created_name)}</Text>
    </Row>
  );
}

function AnnouncementItem({ item, onPress }: ItemRowProps) {
  const theme = useTheme();
  const when = format_date_time(item.meeting_datetime);
  const date = (
    <View style={styles.when}>
      <Text style={theme.caption}>When</Text>
      <Text style={[theme.caption, styles.date]}>{when}</Text>
    </View>
  );
  return (
    <Row onPress={onPress} right={!!when && date}>
      <Text numberOfLines={1} style={theme.cardTitle}>
        {item.name}
      </Text>
      <Text numberOfLines={1} style={theme.cardDescription}>
        {assign_empty(item.desc)}
      </Text>
    </Row>
  );
}

export function AnnouncementView({ navigation, route: { params } }: ScreenProps<ViewParams>) {
  const isAdmin = useRole() === 'admin';
  const load = useLoad(ANNOUNCEMENT_DETAILS_URL, { id: params.data.id });
  useMarksRead(load);
  const header = useItemHeader(announcementKind, title, params, load.response?.data);
  return (
    <DetailsPage {...header} load={load}>
      {({ data }) => (
        <>
          <ItemFacts item={data} />
          {isAdmin && /Owner|Rent/.test(assign_empty(data.unit_status_name)) && (
            <Button text="View Status" onPress={() => navigation.navigate('AnnouncementStatistics', { data })} />
          )}
          <ItemAttachment item={data} />
        </>
      )}
    </DetailsPage>
  );
}

const styles = StyleSheet.create({
  when: { alignItems: 'flex-end', gap: 2 },
  date: { maxWidth: 76, textAlign: 'right' },
});
