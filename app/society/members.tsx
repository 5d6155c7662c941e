import { useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { format_date_time } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { DOWNLOAD_MEMBER_URL, inactiveText, MEMBER_LIST_URL, type MemberRow } from '../../protocol/society/members.ts';
import { assign_empty, check_not_empty, fullName, same } from '../../protocol/values.ts';
import { Menu } from '../common/blocks/details.tsx';
import { ListScreen, Row, Tag } from '../common/blocks/list.tsx';
import { IconButton, Press } from '../common/blocks/press.tsx';
import { SearchForm } from '../common/blocks/search-box.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownload } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useCommitteeMay } from '../common/requests/session.ts';
import { Avatar, CallButton } from '../common/society/people.tsx';
import { WingTabs } from '../common/society/wings.tsx';
import { surface } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

type Filter = { wing_id: number } | { search: string };

/** The committee's response is nested and includes the unit grid for its form; the residents' is flat. */
function useMembers(filter: Filter) {
  const load = useLoad(MEMBER_LIST_URL, filter);
  const { response } = load;
  if (!response) return { load, rows: [], wings: [] };
  if ('inactive_users' in response) {
    const { users, message, wings, wings_data, legend, selected_unit } = response.data ?? {};
    const grid = { wings: wings_data, members: selected_unit, legend };
    return { load, rows: users, message, wings: listOf(wings), grid, waiting: listOf(response.inactive_users) };
  }
  if (!('contact_hide' in response))
    return { load, rows: response.data?.users, message: response.data?.message, wings: [] };
  const { data, message, wings, contact_hide } = response;
  return { load, rows: data, message, wings: listOf(wings), hidesNumbers: same(contact_hide, 0) };
}

/** The people of the society, wing by wing. The committee also sees join requests, and adds members. */
export function MemberList({ navigation: { navigate } }: ScreenProps) {
  const isCommittee = useRole() === 'admin';
  const may = useCommitteeMay();
  const [wing_id, setWing] = useState(0);
  const { load, rows, message, wings, grid, waiting = [], hidesNumbers } = useMembers({ wing_id });
  const row = (member: MemberRow) => (
    <MemberItem
      member={member}
      hidesNumber={hidesNumbers}
      onPress={() => navigate(isCommittee ? 'MemberDetails' : 'MemberDetail', { data: member, ...grid })}
    />
  );
  const totals = load.response && 'total_member' in load.response && (
    <Totals {...load.response} onPress={isCommittee ? () => navigate('OverView') : undefined} />
  );
  return (
    <ListScreen
      title="Members"
      load={load}
      right={
        <>
          <IconButton icon="search" label="Search" onPress={() => navigate('MemberSearch')} />
          {/* The menu's place is kept while loading, so that the buttons beside it do not move. */}
          {may(adminMay.downloadMembers) && (load.loading ? <View style={s.touch} /> : <Downloads />)}
        </>
      }
      above={
        <>
          {isCommittee && totals}
          {waiting.length > 0 && (
            <FlatList data={waiting} keyExtractor={keyOf} renderItem={({ item }) => row(item)} style={styles.waiting} />
          )}
          <WingTabs wings={wings} wing_id={wing_id} onChoose={wing => setWing(wing.id)} />
        </>
      }
      rows={rows}
      message={message}
      row={row}
      onAdd={
        grid && may(adminMay.addMember) ? () => navigate('MemberManage', { data: {}, wing_id, ...grid }) : undefined
      }
      footer={!isCommittee && totals}
    />
  );
}

const keyOf = ({ id }: MemberRow) => String(id);

function Downloads() {
  const download = useDownload(DOWNLOAD_MEMBER_URL);
  const entry = (text: string, type: string) => ({
    text,
    icon: 'file-excel-o',
    onPress: () => void download({ type, download: 'members' }),
  });
  return (
    <Menu actions={[entry('Download Owner', 'owner'), entry('Download Rent', 'rent'), entry('Download All', 'all')]} />
  );
}

type TotalsProps = { total_member: number; total_family: number; onPress?: () => void };

function Totals({ total_member, total_family, onPress }: TotalsProps) {
  const theme = useTheme();
  return (
    <Press onPress={onPress} style={[s.between, styles.totals]}>
      <Text style={theme.cardTitle}>{`Members : ${assign_empty(total_member)}`}</Text>
      <Text style={theme.cardTitle}>{`Population: ${assign_empty(total_family)}`}</Text>
      {onPress && <Icon name="angle-right" style={theme.card_next_icon} />}
    </Press>
  );
}

type MemberItemProps = { member: MemberRow; hidesNumber?: boolean; onPress: () => void };

/** The committee sees join requests in red. */
function MemberItem({ member, hidesNumber, onPress }: MemberItemProps) {
  const theme = useTheme();
  const isCommittee = useRole() === 'admin';
  const status = isCommittee ? inactiveText(member.status) : undefined;
  const white = !!status && { color: theme.bright };
  const { flat_number, house_type, box_bg_color, last_login } = member;
  return (
    <Row
      left={<Avatar person={member} />}
      status={status}
      statusColor={theme.debit_color}
      beside={!hidesNumber && <CallButton person={member} color={status ? theme.bright : undefined} />}
      onPress={onPress}
    >
      <Text style={[theme.cardTitle, white]}>{fullName(member)}</Text>
      <Text style={[theme.cardDescription, white]}>{flat_number}</Text>
      {isCommittee ? (
        <Text style={[theme.cardLabel, { color: box_bg_color }, white]}>{house_type}</Text>
      ) : (
        <View style={s.row}>
          <Tag text={house_type} color={box_bg_color} />
        </View>
      )}
      {isCommittee && check_not_empty(last_login) && (
        <Text style={[theme.notification_desc, white]}>{`Last Login: ${format_date_time(last_login)}`}</Text>
      )}
    </Row>
  );
}

/** Finds members in all wings. Typing alone does not search. */
export function MemberSearch({ navigation: { navigate } }: ScreenProps) {
  const theme = useTheme();
  const isCommittee = useRole() === 'admin';
  const [text, setText] = useState('');
  const [search, setSearch] = useState('');
  const { load, rows, message, hidesNumbers } = useMembers({ search });
  const find = () => (text === search ? load.reload() : setSearch(text));
  const open = (data: MemberRow) => navigate(isCommittee ? 'MemberDetails' : 'MemberDetail', { data });
  return (
    <ListScreen
      title="Search Member"
      load={{ ...load, reload: find }}
      above={<SearchForm value={text} onChange={setText} onSubmit={find} />}
      rows={rows}
      message={message}
      row={(member: MemberRow) =>
        isCommittee ? (
          <Row left={<Avatar person={member} />} status={inactiveText(member.status)} onPress={() => open(member)}>
            <Text style={theme.cardTitle}>{`${member.flat_number} ${fullName(member)}`}</Text>
          </Row>
        ) : (
          <MemberItem member={member} hidesNumber={hidesNumbers} onPress={() => open(member)} />
        )
      }
    />
  );
}

const styles = StyleSheet.create({
  // Many join requests must not push the register off the screen.
  waiting: { flexGrow: 0, flexShrink: 0, maxHeight: '35%' },
  totals: { minHeight: 48, paddingHorizontal: space.large, backgroundColor: surface.shaded },
});
