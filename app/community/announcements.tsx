import { StyleSheet, Text, View } from 'react-native';
import {
  ANNOUNCEMENT_DELETE_URL,
  ANNOUNCEMENT_DETAILS_URL,
  ANNOUNCEMENT_LIST_URL,
  type Announcement,
  type AudienceChoices,
} from '../../protocol/community/announcements.ts';
import { format_date_time } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, check_not_empty } from '../../protocol/values.ts';
import { DetailsPage } from '../common/details.tsx';
import { EditMenu } from '../common/edit-menu.tsx';
import { ListScreen, Row } from '../common/list.tsx';
import { useAction, useLoad, useMarksRead } from '../common/loading.ts';
import type { ScreenProps } from '../common/navigation.tsx';
import { Button } from '../common/press.tsx';
import { rowsOf } from '../common/responses.ts';
import { useRole, useTheme } from '../common/role.tsx';
import { useRights } from '../common/session.ts';
import { ItemAttachment, ItemFacts, ShareButton } from './announcement-blocks.tsx';

const title = 'Announcement';

export function AnnouncementList({ navigation }: ScreenProps) {
  const isAdmin = useRole() === 'admin';
  const { isDenied } = useRights();
  const load = useLoad(ANNOUNCEMENT_LIST_URL, { is_meeting: 0 });
  const { wings, types } = load.response ?? {};
  const mayAdd = isAdmin && load.response && !isDenied(adminMay.addAnnouncementOrMeeting);
  const Item = isAdmin ? CommitteeItem : AnnouncementItem;
  return (
    <ListScreen
      title={title}
      load={load}
      rows={rowsOf(load.response ?? {})}
      onAdd={mayAdd ? () => navigation.navigate('AnnouncementManage', { data: {}, wings, types }) : undefined}
      row={data => <Item data={data} onPress={() => navigation.navigate('AnnouncementView', { data, wings, types })} />}
    />
  );
}

type ItemProps = { data: Announcement; onPress: () => void };

function CommitteeItem({ data, onPress }: ItemProps) {
  const theme = useTheme();
  const when = format_date_time(data.meeting_datetime);
  return (
    <Row onPress={onPress} beside={<ShareButton item={data} pattern="DD MMM YYYY HH:mm" />}>
      <Text numberOfLines={1} style={theme.cardTitle}>
        {data.name}
      </Text>
      {!!when && <Text style={[theme.caption, { color: theme.primary }]}>{when}</Text>}
      {check_not_empty(data.desc) && (
        <Text numberOfLines={2} style={theme.cardLabel}>
          {data.desc}
        </Text>
      )}
      <Text style={theme.caption}>Created By: {assign_empty(data.created_name)}</Text>
    </Row>
  );
}

function AnnouncementItem({ data, onPress }: ItemProps) {
  const theme = useTheme();
  const when = format_date_time(data.meeting_datetime);
  const date = (
    <View style={styles.when}>
      <Text style={theme.caption}>When</Text>
      <Text style={[theme.caption, styles.date]}>{when}</Text>
    </View>
  );
  return (
    <Row onPress={onPress} right={when ? date : undefined}>
      <Text numberOfLines={1} style={theme.cardTitle}>
        {data.name}
      </Text>
      <Text numberOfLines={1} style={theme.cardDescription}>
        {assign_empty(data.desc)}
      </Text>
    </Row>
  );
}

export function AnnouncementView({ navigation, route }: ScreenProps<AudienceChoices & { data: { id: number } }>) {
  const { data: given, wings, types } = route.params;
  const isAdmin = useRole() === 'admin';
  const load = useLoad(ANNOUNCEMENT_DETAILS_URL, { id: given.id });
  useMarksRead(load);
  const remove = useAction(ANNOUNCEMENT_DELETE_URL, {
    title,
    question: 'Are you sure to delete?',
    done: () => navigation.exitTo('AnnouncementList'),
  });
  const data = load.response?.data;
  const menu = isAdmin && data && (
    <EditMenu
      edit={[
        adminMay.editMemberOrAnnouncement,
        () => navigation.navigate('AnnouncementManage', { data, wings, types }),
      ]}
      remove={[adminMay.deleteReceiptOrAnnouncement, () => remove.run(data)]}
    />
  );
  return (
    <DetailsPage title={title} load={load} busy={remove.busy} right={menu}>
      {({ data }) => (
        <>
          <ItemFacts item={data} />
          {isAdmin && /Owner|Rent|Tenant/.test(assign_empty(data.unit_status_name)) && (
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
