import { Text, View } from 'react-native';
import {
  optionKeys,
  POLL_DELETE_URL,
  POLL_LIST_URL,
  POLL_SAVE_URL,
  PollAudience,
  PollChoiceMode,
  pollChoiceModes,
  pollSecrecies,
  PollSecrecy,
  type PollDraft,
} from '../../protocol/community/polls.ts';
import type { Named } from '../../protocol/options.ts';
import { same } from '../../protocol/values.ts';
import { MultiPicker, Picker, Radios, type Choice } from '../common/blocks/choices.tsx';
import { DateField, FormPage, Heading, TextField, useForm } from '../common/blocks/form.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { Frame, Waiting } from '../common/blocks/screen.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { today } from '../common/requests/today.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { useTheme } from '../common/theme/role.tsx';

type Params = { data?: PollDraft; wings?: Named[]; types?: Named[] };

const audiences: Choice[] = [
  { id: '', name: 'Select Type' },
  { id: PollAudience.members, name: 'Society Members' },
  { id: PollAudience.committee, name: 'Commitee' },
];

const titleOf = (poll?: PollDraft) => (poll?.id ? 'Update Voting Details' : 'Add Voting Details');

export function AdminPollManage({ route: { params } }: ScreenProps<Params>) {
  return params.wings && params.types ? <PollForm {...params} /> : <FormWithOwnChoices data={params.data} />;
}

/** For an opener that has no wings and types to hand over. */
function FormWithOwnChoices({ data }: Params) {
  const polls = useLoad(POLL_LIST_URL, { type: 'ios' });
  if (polls.response) return <PollForm data={data} wings={polls.response.wings} types={polls.response.types} />;
  return (
    <Frame title={titleOf(data)} load={polls} isForm>
      <Waiting load={polls} />
    </Frame>
  );
}

/** Deletes a poll after a question, and returns to the list. */
export function DeletePollButton({ poll }: { poll: { id: number } }) {
  const navigation = useNavigation();
  const remove = useAction(POLL_DELETE_URL, {
    title: 'Voting Details',
    question: deleteQuestion,
    done: () => navigation.exitTo('PollList'),
  });
  return remove.busy ? null : <IconButton icon="trash" label="Delete" onPress={() => remove.run(poll)} />;
}

function PollForm({ data, wings, types }: Params) {
  const theme = useTheme();
  const navigation = useNavigation();
  const earliest = today();
  const defaults = {
    option_1: '',
    option_2: '',
    is_result_confidential: PollSecrecy.secret,
    is_multiple: PollChoiceMode.single,
    wing_id: listOf(wings).map(({ id }) => id),
    types: listOf(types).map(({ id }) => id),
  };
  const form = useForm<PollDraft>(data?.id ? data : defaults);
  const { id, member_type_id, is_result_confidential } = form.values;
  const save = useAction(POLL_SAVE_URL, { title: 'Voting Details', done: () => navigation.exitTo('PollList') });
  return (
    <FormPage
      title={titleOf(data)}
      onBack={() => navigation.backTo('PollList')}
      right={id ? <DeletePollButton poll={{ ...form.values, id }} /> : undefined}
      busy={save.busy}
      onSave={() => save.run(form.values)}
    >
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Description" kind="lines" {...form.of('notes')} />
      <DateField label="Closing Date" placeholder="select date" earliest={earliest} {...form.of('transaction_date')} />
      <Picker label="Participate Type" options={audiences} {...form.of('member_type_id')} />
      {same(member_type_id, PollAudience.committee) && (
        <MultiPicker
          label="Type"
          placeholder="Select types"
          search="Search Type"
          options={listOf(types)}
          value={listOf(form.values.types)}
          onChange={chosen => form.set({ types: chosen })}
        />
      )}
      <View>
        <Radios label="Secret or Open" options={pollSecrecies} {...form.of('is_result_confidential')} />
        <Text style={theme.caption}>
          {same(is_result_confidential, PollSecrecy.secret)
            ? "Voter's identity will stay hidden."
            : "Voter's identity will be visible."}
        </Text>
      </View>
      <Radios label="Single or Multiple Choice" options={pollChoiceModes} {...form.of('is_multiple')} />
      <Heading text="Options" />
      {optionKeys.map((key, index) => (
        <TextField key={key} label={`Option ${index + 1}`} {...form.of(key)} />
      ))}
    </FormPage>
  );
}
