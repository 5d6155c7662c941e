import {
  NUMBER_DIRECTORY_DELETE_URL,
  NUMBER_DIRECTORY_LIST_URL,
  NUMBER_DIRECTORY_SAVE_URL,
  type EmergencyNumber,
} from '../../protocol/facilities/directory.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useRow } from '../common/requests/loading.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';

export function AdminNumberDirectoryView({ navigation, route }: ScreenProps<{ data: EmergencyNumber }>) {
  const data = useRow(route.params.data, NUMBER_DIRECTORY_LIST_URL, {});
  const remove = useAction(NUMBER_DIRECTORY_DELETE_URL, {
    title: data.name,
    question: deleteQuestion,
    done: () => navigation.exitTo('Directory'),
  });
  return (
    <DetailsPage
      title={data.name}
      right={
        <EditMenu
          edit={[adminMay.editDirectoryEntry, () => navigation.navigate('NumberDirectoryManage', { data })]}
          remove={[adminMay.deleteDirectoryEntry, () => remove.run({ id: data.id })]}
        />
      }
    >
      <Facts
        facts={[
          { icon: 'tag', label: 'Name', value: data.name },
          { icon: 'phone', label: 'Contact', value: data.number },
        ]}
      />
    </DetailsPage>
  );
}

export function AdminNumberDirectoryManage({ navigation, route }: ScreenProps<{ data?: Partial<EmergencyNumber> }>) {
  const title = 'Number Directory';
  const form = useForm(route.params.data ?? {});
  const save = useAction(NUMBER_DIRECTORY_SAVE_URL, { title, done: () => navigation.exitTo('Directory') });
  return (
    <FormPage title={title} busy={save.busy} onSave={() => save.run(form.values)}>
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Number" kind="phone" max={12} {...form.of('number')} />
    </FormPage>
  );
}
