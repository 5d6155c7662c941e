import type { Upload } from '../../protocol/endpoint.ts';
import { DEFAULT_IMAGE_URL } from '../../protocol/pictures.ts';
import {
  GATE_NUMBER_DELETE_URL,
  GATE_NUMBER_IMAGE_URL,
  GATE_NUMBER_LIST_URL,
  GATE_NUMBER_SAVE_URL,
  type Gate,
} from '../../protocol/security/gates.ts';
import { fileAt } from '../../protocol/values.ts';
import { Cover, deleteEntry, DetailsPage, editEntry, Facts, Menu } from '../common/blocks/details.tsx';
import { FormPage, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, PictureRow } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useRow } from '../common/requests/loading.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';

const pictureOf = ({ image }: Partial<Gate>) => fileAt(GATE_NUMBER_IMAGE_URL, image);
const defaultPicture = `${DEFAULT_IMAGE_URL}apartment.png`;

export function GateKeeperGateList({ navigation }: ScreenProps) {
  const gates = useLoad(GATE_NUMBER_LIST_URL, {});
  return (
    <ListScreen
      title="Gate List"
      load={gates}
      onAdd={() => navigation.navigate('GateKeeperGateManage', { data: {} })}
      row={gate => (
        <PictureRow
          picture={pictureOf(gate)}
          fallback={defaultPicture}
          title={gate.name}
          onPress={() => navigation.navigate('GateKeeperGateDetail', { data: gate })}
        />
      )}
    />
  );
}

export function GateKeeperGateManage({ navigation, route }: ScreenProps<{ data?: Partial<Gate> }>) {
  const gate = route.params.data ?? {};
  const form = useForm({ name: gate.name ?? '', image: undefined as Upload | undefined });
  const save = useAction(GATE_NUMBER_SAVE_URL, {
    title: 'Gate Detail',
    done: () => navigation.exitTo('GateKeeperGateList'),
  });
  return (
    <FormPage
      title={gate.id ? 'Edit Gate Detail' : 'Add Gate Detail'}
      busy={save.busy}
      onSave={() => save.run({ ...gate, ...form.values })}
    >
      <TextField label="Gate Number" {...form.of('name')} />
      <PictureField title="Choose Image" stored={pictureOf(gate)} {...form.of('image')} />
    </FormPage>
  );
}

export function GateKeeperGateDetail({ navigation, route }: ScreenProps<{ data: Gate }>) {
  const gate = useRow(route.params.data, GATE_NUMBER_LIST_URL, {});
  const remove = useAction(GATE_NUMBER_DELETE_URL, {
    title: 'Gate Detail',
    question: deleteQuestion,
    done: () => navigation.exitTo('GateKeeperGateList'),
  });
  const menu = [
    editEntry(() => navigation.navigate('GateKeeperGateManage', { data: gate })),
    deleteEntry(() => remove.run(gate)),
  ];
  return (
    <DetailsPage title="Gate Detail" right={<Menu actions={menu} />}>
      <Cover title={gate.name} picture={pictureOf(gate)} fallback={defaultPicture} />
      <Facts facts={[{ icon: 'tag', label: 'Name', value: gate.name }]} />
    </DetailsPage>
  );
}
