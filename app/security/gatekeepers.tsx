import type { Upload } from '../../protocol/endpoint.ts';
import { adminMay } from '../../protocol/permissions.ts';
import {
  GATE_KEEPER_USER_DELETE_URL,
  GATE_KEEPER_USER_LIST_URL,
  GATE_KEEPER_USER_SAVE_URL,
  inactiveGuard,
  type GatekeeperAccount,
} from '../../protocol/security/gatekeepers.ts';
import { formStatus } from '../../protocol/security/staff.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { DetailsPage, emailFact, Facts, phoneFact } from '../common/blocks/details.tsx';
import { FormPage, PhoneField, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useRow } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { Avatar, CallButton, PersonCover, personPicture } from '../common/society/people.tsx';
import { StaffLines } from '../common/society/staff.tsx';
import { useRole } from '../common/theme/role.tsx';

const { addAdminOrGatekeeper: toAdd, editAdminOrGatekeeper: toEdit, deleteAdminOrGatekeeper: toDelete } = adminMay;

export function GateKeeperUserList({ navigation }: ScreenProps) {
  const { isDenied } = useRights();
  const mayAdd = useRole() === 'admin' && !isDenied(toAdd);
  const load = useLoad(GATE_KEEPER_USER_LIST_URL, {});
  return (
    <ListScreen
      title="Gate Keeper"
      load={load}
      rows={load.response?.data?.users}
      message={load.response?.data?.message}
      onAdd={mayAdd ? () => navigation.navigate('GateKeeperUserManage', { data: {} }) : undefined}
      row={(guard: GatekeeperAccount) => (
        <Row
          left={<Avatar person={guard} />}
          beside={<CallButton person={guard} />}
          status={same(guard.status, inactiveGuard) ? 'Not active' : undefined}
          onPress={() => navigation.navigate('GateKeeperUserView', { data: guard })}
        >
          <StaffLines person={guard} />
        </Row>
      )}
    />
  );
}

export function GateKeeperUserView({ navigation, route }: ScreenProps<{ data: GatekeeperAccount }>) {
  const guard = useRow(route.params.data, GATE_KEEPER_USER_LIST_URL, {});
  const title = 'Gate Keeper Details';
  const remove = useAction(GATE_KEEPER_USER_DELETE_URL, {
    title,
    question: deleteQuestion,
    done: () => navigation.exitTo('GateKeeperUserList'),
  });
  const edit = () => navigation.navigate('GateKeeperUserManage', { data: guard });
  const menu = <EditMenu edit={[toEdit, edit]} remove={[toDelete, () => remove.run({ id: guard.id })]} />;
  return (
    <DetailsPage title={title} busy={remove.busy} right={menu}>
      <PersonCover person={guard} />
      <Facts facts={[phoneFact(guard.contact, guard.country_code_1), emailFact(guard.email)]} />
    </DetailsPage>
  );
}

export function GateKeeperUserManage({ navigation, route }: ScreenProps<{ data?: Partial<GatekeeperAccount> }>) {
  const guard = route.params.data ?? {};
  const title = guard.id ? 'Update' : 'Add';
  const form = useForm<Partial<Omit<GatekeeperAccount, 'image'>> & { image?: Upload }>({
    ...(guard.id ? { ...guard, email: assign_empty(guard.email) } : { country_code_1: '91', notes: '' }),
    image: undefined,
  });
  const save = useAction(GATE_KEEPER_USER_SAVE_URL, { title, done: () => navigation.exitTo('GateKeeperUserList') });
  const status = guard.id ? formStatus.update : formStatus.add;
  return (
    <FormPage title={title} busy={save.busy} onSave={() => save.run({ ...form.values, status, action: '' })}>
      <PictureField round title="Profile Image" stored={personPicture(guard)} busy={save.busy} {...form.of('image')} />
      <TextField label="First Name" {...form.of('first_name')} />
      <TextField label="Last Name" {...form.of('last_name')} />
      <PhoneField label="Mobile Number" code={form.of('country_code_1')} number={form.of('contact')} />
      <TextField label="Email (optional)" kind="email" {...form.of('email')} />
      <TextField label="Note (optional)" kind="lines" {...form.of('notes')} />
    </FormPage>
  );
}
