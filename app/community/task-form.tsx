import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { GET_CATEGORY_LISTS } from '../../protocol/community/tasks.ts';
import type { AssigneeChoice, AssigneeGroup, TicketDraft, TicketOption } from '../../protocol/community/tickets.ts';
import { toNumber, withIds } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { DateField, FormPage, Labelled, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { Tag } from '../common/blocks/list.tsx';
import { Press } from '../common/blocks/press.tsx';
import { useFailureAlert } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useToday } from '../common/requests/today.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { draftOf, useSave, type FormParams } from './ticket-forms.tsx';

type Opened = FormParams & { assign_dd?: AssigneeGroup[]; task_assign?: AssigneeChoice };
/** What the assignee picker hands back to the open form. */
type Picked = { data: AssigneeChoice; assign_lists: AssigneeGroup[] };

const asChoice = (id?: number) => (id && toNumber(id) ? [id] : []);

function taskDraftOf(opened: Opened): TicketDraft {
  const draft = draftOf(opened);
  if (!draft.id) return draft;
  return { ...draft, selectedCategory: asChoice(draft.category_id), selectedSubCat: asChoice(draft.sub_category_id) };
}

export function AdminTaskManage({ navigation, route: { params } }: ScreenProps<Opened | Picked>) {
  const [opened] = useState<Opened>('assign_lists' in params ? {} : params);
  const { data: choice = {}, assign_lists: groups } =
    'assign_lists' in params ? params : { data: opened.task_assign, assign_lists: opened.assign_dd };
  const form = useForm(taskDraftOf(opened));
  const { image: _picture, ...record } = form.values;
  const save = useSave('task');
  /** The record as it was when the category was last chosen. Until then the sub types are those handed in. */
  const [categorised, setCategorised] = useState<TicketDraft>();
  const today = useToday();

  const chooseCategory = (id: number) => {
    const change = { selectedCategory: [id], selectedSubCat: [] };
    form.set(change);
    setCategorised({ ...record, ...change });
  };
  const subType = { value: record.selectedSubCat?.[0], onChange: (id: number) => form.set({ selectedSubCat: [id] }) };

  return (
    <FormPage title="Add Task" busy={save.busy} onSave={() => save.run({ ...form.values, ...choice })}>
      <TextField label="Task Name" {...form.of('name')} />
      <TextField label="Description" kind="lines" {...form.of('desc')} />
      <Picker
        label="Category"
        placeholder="Select Category"
        search="Search Category"
        options={listOf(opened.task_types)}
        value={record.selectedCategory?.[0]}
        onChange={chooseCategory}
      />
      {categorised ? (
        <LoadedSubTypes record={categorised} {...subType} />
      ) : (
        <SubTypes options={opened.task_sub_types} {...subType} />
      )}
      <Picker label="Status" options={listOf(opened.status)} {...form.of('status_id')} />
      <Picker label="Priority" options={listOf(opened.task_prorities)} {...form.of('prority_id')} />
      <View style={[s.row, s.gap]}>
        <View style={s.fill}>
          <DateField label="Start Date" earliest={today} {...form.of('start_date')} />
        </View>
        <View style={s.fill}>
          <DateField
            label="End Date"
            earliest={record.start_date && record.start_date > today ? record.start_date : today}
            {...form.of('end_date')}
          />
        </View>
      </View>
      <Assignees
        people={listOf(groups).flatMap(({ key, data }) => withIds(listOf(data), listOf(choice[key])))}
        disabled={save.busy}
        onPress={() => navigation.navigate('TaskAssign', { data: record, task_assign: choice })}
      />
      <PictureField title="Choose Image" busy={save.busy} {...form.of('image')} />
    </FormPage>
  );
}

type SubTypeProps = { value: number | undefined; onChange: (id: number) => void };

const SubTypes = ({ options, ...field }: SubTypeProps & { options?: TicketOption[] }) => (
  <Picker
    label="Sub Type"
    placeholder="Select Sub type"
    search="Search Sub Type"
    options={listOf(options)}
    {...field}
  />
);

function LoadedSubTypes({ record, ...field }: SubTypeProps & { record: TicketDraft }) {
  const load = useLoad(GET_CATEGORY_LISTS, record);
  useFailureAlert('Task', load);
  return <SubTypes options={load.stale ? [] : load.response?.sub_category} {...field} />;
}

function Assignees({ people, ...press }: { people: TicketOption[]; disabled: boolean; onPress: () => void }) {
  const theme = useTheme();
  const label = 'Assign User(s)';
  return (
    <Labelled label={label}>
      <Press
        {...press}
        label={`${label}: ${people.map(({ name }) => name).join(', ') || 'Select'}`}
        style={[theme.ddInput, s.between, s.gap, styles.box]}
      >
        <View style={[s.wrap, s.fill, s.gap]}>
          {people.map(({ name }, at) => (
            <Tag key={at} text={name} />
          ))}
          {!people.length && <Text style={[theme.entry, theme.unset]}>Select</Text>}
        </View>
        <Icon name="chevron-right" style={theme.field_icon} />
      </Press>
    </Labelled>
  );
}

const styles = StyleSheet.create({ box: { height: 'auto', minHeight: 50, paddingVertical: space.small } });
