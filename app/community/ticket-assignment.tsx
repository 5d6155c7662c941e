import { useState } from 'react';
import { Text, View } from 'react-native';
import { COMPLAIN_ASSIGN_LIST_URL, COMPLAIN_ASSIGN_SAVE_URL } from '../../protocol/community/complaints.ts';
import { TASK_ASSIGN_LIST_URL } from '../../protocol/community/tasks.ts';
import type {
  AssigneeChoice,
  AssigneeGroup,
  AssigneesEndpoint,
  TicketDraft,
  TicketRef,
} from '../../protocol/community/tickets.ts';
import { same } from '../../protocol/values.ts';
import { MultiPicker } from '../common/blocks/choices.tsx';
import { FormPage } from '../common/blocks/form.tsx';
import { ListScreen, Row, Tag } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { CallButton } from '../common/society/people.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

type AssigneeFormProps = {
  endpoint: AssigneesEndpoint;
  record: Omit<TicketDraft, 'image'>;
  /** A choice that is not saved yet. It wins over the stored one. */
  unsaved?: AssigneeChoice;
  search?: string;
  busy?: boolean;
  onSave: (choice: AssigneeChoice, groups: AssigneeGroup[]) => void;
};

function AssigneeForm({ endpoint, record, unsaved = {}, search, busy = false, onSave }: AssigneeFormProps) {
  const load = useLoad(endpoint, record);
  const [changed, setChanged] = useState(unsaved);
  const groups = listOf(load.response?.data);
  // The first change keeps the other groups too, as they were shown with their `version`.
  const choice = { ...load.response?.assign_data, ...changed };
  return (
    <FormPage title="Assign" load={load} busy={busy} onSave={() => onSave(choice, groups)}>
      {groups.map(({ key, title, select_text, data }) => (
        <MultiPicker
          key={key}
          label={title}
          placeholder={select_text}
          search={search}
          options={listOf(data)}
          value={listOf(choice[key])}
          onChange={ids => setChanged({ ...choice, [key]: ids })}
        />
      ))}
    </FormPage>
  );
}

export function AdminComplainAssign({ navigation, route }: ScreenProps<{ data: TicketRef }>) {
  const { data } = route.params;
  const save = useAction(COMPLAIN_ASSIGN_SAVE_URL, { title: 'Assign', done: () => navigation.exitTo('ComplainList') });
  return (
    <AssigneeForm
      endpoint={COMPLAIN_ASSIGN_LIST_URL}
      record={data}
      busy={save.busy}
      onSave={choice => save.run({ ...data, ...choice })}
    />
  );
}

/** It stores nothing: the choice goes back to the task form, and to the server with the task. */
export function AdminTaskAssign({
  navigation,
  route,
}: ScreenProps<{ data: TicketDraft; task_assign: AssigneeChoice }>) {
  return (
    <AssigneeForm
      endpoint={TASK_ASSIGN_LIST_URL}
      record={route.params.data}
      unsaved={route.params.task_assign}
      search="Search Members"
      onSave={(data, assign_lists) => navigation.exitTo('TaskManage', { data, assign_lists })}
    />
  );
}

export function UserComplainAssignList({ route }: ScreenProps<{ data: TicketRef }>) {
  const theme = useTheme();
  const load = useLoad(COMPLAIN_ASSIGN_LIST_URL, route.params.data);
  const { total, assing_user } = load.response ?? {};
  const groups = same(total, 0) ? [] : Object.entries(assing_user ?? {});
  return (
    <ListScreen
      title="Assign"
      load={load}
      rows={groups.flatMap(([group, people]) => listOf(people).map(person => ({ ...person, group })))}
      keyOf={({ group, id }) => `${group} ${id}`}
      row={({ name, group, ...person }) => (
        <Row beside={<CallButton person={{ ...person, first_name: name }} />}>
          <Text style={theme.cardTitle}>{name}</Text>
          <View style={s.row}>
            <Tag text={group} color={theme.credit_color} />
          </View>
        </Row>
      )}
    />
  );
}
