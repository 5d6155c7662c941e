import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import {
  POLL_MEMBER_VOTING_RESULT,
  POLL_PARTICIPATE_STATISTICS_URL,
  POLL_REMINDER_URL,
  type Voter,
} from '../../protocol/community/polls.ts';
import { assign_empty, check_not_empty, fullName } from '../../protocol/values.ts';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { listOf, rowsOf } from '../common/requests/responses.ts';
import { WingTabs } from '../common/society/wings.tsx';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { CommitteeRow, UnitStatusScreen } from './unit-status.tsx';

type Props = ScreenProps<{ data: { id: number } }>;

/** Who has voted so far. */
export function AdminPollWing({ route }: Props) {
  const { id } = route.params.data;
  const participation = useLoad(POLL_PARTICIPATE_STATISTICS_URL, { id });
  const { poll_users, admin_lists } = participation.response?.data ?? {};
  return (
    <UnitStatusScreen
      title="Statistics"
      view="poll"
      load={participation}
      entries={poll_users}
      reminder={[POLL_REMINDER_URL, id]}
      committee={listOf(admin_lists).map(admin => (
        <CommitteeRow key={admin.id} person={admin} lines={admin.voter_id == null ? [] : ['Voted']} />
      ))}
    />
  );
}

/** Who chose what in a closed poll with open voting, wing by wing. */
export function PollResult({ route }: Props) {
  const [wing_id, setWing] = useState<number | string>(0);
  const result = useLoad(POLL_MEMBER_VOTING_RESULT, { ...route.params.data, wing_id });
  const { data, total } = result.response ?? {};
  // The response for a wing without voters may come without wings.
  const [wings, setWings] = useState(listOf(data?.wings));
  if (!wings.length && listOf(data?.wings).length) setWings(listOf(data?.wings));
  return (
    <ListScreen
      title="Voting Result"
      load={result}
      above={<WingTabs wings={wings} wing_id={wing_id} onChoose={({ id }) => setWing(id)} />}
      rows={rowsOf({ data: data?.poll_users, total })}
      row={voter => <VoterRow voter={voter} />}
    />
  );
}

function VoterRow({ voter }: { voter: Voter }) {
  const theme = useTheme();
  const name = check_not_empty(voter.first_name) ? fullName(voter) : '';
  return (
    <Row>
      <Text numberOfLines={1} style={theme.cardTitle}>
        {`${assign_empty(voter.show_number)} ${name}`.trim()}
      </Text>
      <View style={[s.wrap, s.gap, styles.chips]}>
        {listOf(voter.options).map(({ id, option }) => (
          <View key={id} style={[s.row, styles.chip, { borderColor: theme.primary }]}>
            <Icon name="check" style={{ fontSize: 14, color: theme.credit_color }} />
            <Text style={[theme.cardLabel, s.shrink]}>{option}</Text>
          </View>
        ))}
      </View>
      <Text style={theme.caption}>Remark: {assign_empty(voter.remark)}</Text>
    </Row>
  );
}

const styles = StyleSheet.create({
  chips: { paddingVertical: space.tiny },
  chip: {
    maxWidth: '100%',
    gap: space.tiny,
    paddingHorizontal: space.small,
    paddingVertical: space.tiny,
    borderWidth: 1,
    borderRadius: 14,
  },
});
