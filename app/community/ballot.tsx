import { useState } from 'react';
import { View } from 'react-native';
import {
  POLL_DETAILS_URL,
  POLL_SAVE_URL,
  POLL_VOTE_DETAILS_URL,
  POLL_VOTE_SAVE_URL,
  PollChoiceMode,
  type Poll,
  type PollVote,
} from '../../protocol/community/polls.ts';
import type { Endpoint } from '../../protocol/endpoint.ts';
import { same } from '../../protocol/values.ts';
import { CheckBox } from '../common/blocks/check-box.tsx';
import { Radios } from '../common/blocks/choices.tsx';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { TextField } from '../common/blocks/form.tsx';
import { Button, Held } from '../common/blocks/press.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm, inform } from '../common/requests/alerts.ts';
import { useAction, useLoad, useMarksRead } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { hasVoted, isClosed, isSecret, Note, PollQuestion, PollResults } from './poll-blocks.tsx';

const title = 'Voting Details';

function useEndpoints() {
  return useRole() === 'admin'
    ? { details: POLL_VOTE_DETAILS_URL, vote: POLL_VOTE_SAVE_URL }
    : { details: POLL_DETAILS_URL, vote: POLL_SAVE_URL as Endpoint<PollVote> };
}

/** A resident's or a committee member's vote, and the result once the poll is closed. */
export function Ballot({ route }: ScreenProps<{ data: { id: number } }>) {
  const details = useLoad(useEndpoints().details, { id: route.params.data.id });
  useMarksRead(details);
  const stateOf = (poll: Poll) => {
    if (isClosed(poll)) return <PollResults poll={poll} />;
    if (same(poll.may_vote, 0)) return <Facts facts={[{ value: 'Your role does not take part in this poll.' }]} />;
    if (!hasVoted(poll) && !poll.unit_voted) return <VoteForm key={poll.id} poll={poll} />;
    const done = hasVoted(poll) ? 'Thank you for submitting your vote.' : 'Your unit has voted already.';
    return (
      <Facts
        facts={[
          { icon: 'check', value: done },
          { icon: 'bell', value: 'You will be notified about results after voting closed.' },
        ]}
      />
    );
  };
  return (
    <DetailsPage title={title} load={details}>
      {({ data: poll }) => (
        <>
          <PollQuestion poll={poll} />
          {stateOf(poll)}
        </>
      )}
    </DetailsPage>
  );
}

function VoteForm({ poll }: { poll: Poll }) {
  const theme = useTheme();
  const navigation = useNavigation();
  const [pressed, setPressed] = useState<number[]>([]);
  const [remarks, setRemarks] = useState(poll.remarks);
  const vote = useAction(useEndpoints().vote, { title, done: () => navigation.exitTo('PollList') });
  const isSingle = same(poll.is_multiple, PollChoiceMode.single);
  const options = listOf(poll.options).map(({ value, label }) => ({ id: value, name: label }));
  // A reload may bring other options, when the poll was edited.
  const chosen = pressed.flatMap(id => options.find(option => option.id === id) ?? []);
  const values = chosen.map(({ id }) => id);

  const submit = async () => {
    if (!chosen.length) return void (await inform('', 'Select atleast one option.'));
    const question = isSingle ? `Your Vote : ${chosen[0].name}\n\nAre you sure?` : 'Are you sure to submit your vote?';
    if (await confirm('', question)) await vote.run({ ...poll, remarks, selected_options: JSON.stringify(values) });
  };
  const toggle = (id: number) =>
    setPressed(values.includes(id) ? values.filter(other => other !== id) : [...values, id]);
  const choices = isSingle ? (
    <Radios stacked label="Options" options={options} value={values[0]} onChange={id => setPressed([id])} />
  ) : (
    <View role="group" aria-label="Options">
      {options.map(({ id, name }) => (
        <CheckBox key={id} text={name} checked={values.includes(id)} onPress={() => toggle(id)} />
      ))}
    </View>
  );
  const secrecy = isSecret(poll)
    ? 'This is secret voting. Your vote will not be visible.'
    : 'This is open voting. Your vote will be visible.';
  const remarksField = <TextField label="Remarks" kind="lines" value={remarks} onChange={setRemarks} />;
  return (
    <>
      {!isSingle && <Note text={secrecy} />}
      <Held when={vote.busy}>
        <Facts facts={[{ value: choices }, !isSecret(poll) && { value: remarksField }]} />
      </Held>
      <Button text="Vote" color={theme.paid_color} busy={vote.busy} onPress={submit} />
    </>
  );
}
