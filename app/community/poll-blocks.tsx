import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { PollSecrecy, shareOf, type OptionCount, type Poll } from '../../protocol/community/polls.ts';
import { assign_empty, check_not_empty, same, toNumber } from '../../protocol/values.ts';
import { Facts, RecordName } from '../common/blocks/details.tsx';
import { Button } from '../common/blocks/press.tsx';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { listOf } from '../common/requests/responses.ts';
import { parse } from '../common/requests/session.ts';
import { surface } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { textFact } from './announcement-blocks.tsx';

/** What the committee's page of a poll and the ballot have in common. */

export const isClosed = ({ is_close }: Pick<Poll, 'is_close'>) => same(is_close, 1);
export const isSecret = (poll: Poll) => same(poll.is_result_confidential, PollSecrecy.secret);

export const hasVoted = ({ option_id }: Pick<Poll, 'option_id'>) => check_not_empty(option_id) && !same(option_id, 0);

export const PollQuestion = ({ poll }: { poll: Poll }) => (
  <>
    <RecordName name={poll.name} />
    <Facts facts={[textFact(poll.notes)]} />
  </>
);

export function Note({ text }: { text: string }) {
  return <Text style={[useTheme().paragraph, styles.note]}>{text}</Text>;
}

/** The result of a closed poll, and for open voting the way to each member's vote. `children` are further buttons. */
export function PollResults({ poll, children }: { poll: Poll; children?: ReactNode }) {
  const theme = useTheme();
  const { navigate } = useNavigation();
  const counts = listOf(parse<OptionCount[]>(poll.vote_result));
  const bars = counts.map(entry => ({ value: <OptionBar {...entry} voters={toNumber(poll.voting_count)} /> }));
  return (
    <>
      <Facts heading="Results" facts={bars.length ? bars : [{ value: 'There are no results.' }]} />
      {children}
      {!isSecret(poll) && (
        <Button text="View Result" color={theme.paid_color} onPress={() => navigate('PollResult', { data: poll })} />
      )}
    </>
  );
}

function OptionBar({ option, count, voters }: OptionCount & { voters: number }) {
  const theme = useTheme();
  const { fraction, percent } = shareOf(count, voters);
  return (
    <>
      <Text style={theme.cardTitle}>{assign_empty(option)}</Text>
      <View style={s.between}>
        <Text style={theme.cardLabel}>{`${toNumber(count)}/${voters}`}</Text>
        <Text style={theme.cardLabel}>{percent}</Text>
      </View>
      <View aria-hidden style={styles.track}>
        <View style={[s.fill, { width: `${fraction * 100}%`, backgroundColor: theme.primaryColor }]} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  note: { paddingHorizontal: space.tiny },
  track: { height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: surface.shaded },
});
