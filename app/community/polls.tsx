import { StyleSheet, Text, View } from 'react-native';
import { POLL_LIST_URL, PollAudience, type PollRow } from '../../protocol/community/polls.ts';
import { format_date } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, check_not_empty, same } from '../../protocol/values.ts';
import elections from '../assets/elections.png';
import { ActionCard, type Action } from '../common/blocks/action-card.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { Press } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { hasVoted, isClosed } from './poll-blocks.tsx';

const badgeColors = { Open: '#329ACF', Closed: '#50B24D', Pending: '#329ACF', Voted: '#7d66c4', Result: '#50B24D' };

export function AdminPollList({ navigation }: ScreenProps) {
  const { isDenied } = useRights();
  const polls = useLoad(POLL_LIST_URL, { type: 'ios' });
  const { wings, types } = polls.response ?? {};
  const row = (data: PollRow) => {
    const open = () => navigation.navigate('PollView', { data });
    const vote = () => navigation.navigate('PollVote', { data });
    const actions = [
      same(data.member_type_id, PollAudience.committee) &&
        !same(data.may_vote, 0) && { text: 'Vote', icon: elections, onPress: vote },
      { text: 'Details', icon: 'eye', onPress: open },
    ];
    return <PollCard poll={data} badge={isClosed(data) ? 'Closed' : 'Open'} onPress={open} actions={actions} />;
  };
  const add = () => navigation.navigate('PollManage', { data: {}, wings, types });
  return (
    <ListScreen
      title="Voting"
      background="shaded"
      load={polls}
      row={row}
      onAdd={isDenied(adminMay.addPoll) ? undefined : add}
    />
  );
}

function badgeOf(poll: PollRow) {
  if (isClosed(poll)) return 'Result';
  return hasVoted(poll) || poll.unit_voted ? 'Voted' : 'Pending';
}

export function UserPollList({ navigation }: ScreenProps) {
  const polls = useLoad(POLL_LIST_URL, {});
  const row = (data: PollRow) => (
    <PollCard poll={data} badge={badgeOf(data)} onPress={() => navigation.navigate('PollView', { data })} />
  );
  return <ListScreen title="Voting" background="shaded" load={polls} row={row} />;
}

type CardProps = { poll: PollRow; badge: keyof typeof badgeColors; onPress: () => void; actions?: (Action | false)[] };

function PollCard({ poll, badge, onPress, actions = [] }: CardProps) {
  const theme = useTheme();
  const lines = { Choice: poll.choice_name, Vote: poll.type_name, 'Created By': poll.created_name };
  return (
    <ActionCard actions={actions}>
      <Press onPress={onPress} style={styles.body}>
        <View style={[s.fill, styles.lines]}>
          <Text numberOfLines={1} style={theme.cardTitle}>
            {poll.name}
          </Text>
          {check_not_empty(poll.desc) && (
            <Text numberOfLines={2} style={theme.description}>
              {poll.desc}
            </Text>
          )}
          {Object.entries(lines).map(([label, value]) => (
            <Text key={label} style={theme.caption}>{`${label}: ${assign_empty(value)}`}</Text>
          ))}
        </View>
        <View style={styles.state}>
          <Text style={theme.caption}>{format_date(poll.created_at)}</Text>
          <Text style={[theme.main_title, { color: badgeColors[badge] }]}>{badge}</Text>
        </View>
      </Press>
    </ActionCard>
  );
}

const styles = StyleSheet.create({
  body: { flexDirection: 'row', gap: space.medium, paddingVertical: space.medium, paddingHorizontal: space.large },
  lines: { gap: 2 },
  state: { alignItems: 'flex-end', gap: space.tiny, paddingTop: 2 },
});
