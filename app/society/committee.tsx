import { useState, type ComponentProps } from 'react';
import { Text, View } from 'react-native';
import { adminMay } from '../../protocol/permissions.ts';
import { unlimitedRole } from '../../protocol/society/access.ts';
import {
  ADMIN_USER_DELETE_URL,
  ADMIN_USER_LIST_URL,
  ADMIN_USER_SAVE_URL,
  adminSaveMode,
  roleChange,
  SOCIETY_MEMBER_DD_LIST_URL,
  USER_ROLE_REQUIRED_INFO,
  USER_ROLE_SAVE,
  type AdminUser,
  type GrantableRights,
  type RoleChange,
} from '../../protocol/society/committee.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { assign_empty, fullName, same, toNumber } from '../../protocol/values.ts';
import { MultiPicker, Picker } from '../common/blocks/choices.tsx';
import { DetailsPage, emailFact, Facts, phoneFact } from '../common/blocks/details.tsx';
import { FormPage, PhoneField, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row, Tag } from '../common/blocks/list.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Page, useFailureAlert, Waiting } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { showMessage } from '../common/requests/alerts.ts';
import { useAction, useLoad, useRow } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { Avatar, CallButton, PersonCover } from '../common/society/people.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

type RowProps = Omit<ComponentProps<typeof Row>, 'left' | 'children'> & { user: AdminUser; name: string };

function CommitteeRow({ user, name, ...row }: RowProps) {
  const theme = useTheme();
  return (
    <Row left={<Avatar person={user} />} {...row}>
      <Text style={theme.cardTitle}>{name}</Text>
      <View style={[s.wrap, s.gap]}>
        <Tag text={user.role_name} color={theme.primary} />
        <Tag text={`Wing: ${user.wing_name}`} color={theme.credit_color} />
      </View>
    </Row>
  );
}

export function AdminUserList({ navigation }: ScreenProps) {
  const load = useLoad(ADMIN_USER_LIST_URL, {});
  const { isDenied } = useRights();
  const { data: committee, roles = [], wings = [] } = load.response ?? {};
  const add = () => navigation.navigate('AdminUserManage', { data: {}, roles, wings });
  return (
    <ListScreen
      title="Admin"
      load={load}
      rows={committee?.users}
      message={committee?.message}
      onAdd={committee && !isDenied(adminMay.addAdminOrGatekeeper) ? add : undefined}
      row={(user: AdminUser) => (
        <CommitteeRow
          user={user}
          name={fullName(user)}
          status={same(user.status, memberStatus.waiting) ? 'Not active' : undefined}
          onPress={() => navigation.navigate('AdminUserView', { data: user, roles, wings })}
        />
      )}
    />
  );
}

/** The read-only committee list for residents, with a call button in each row. */
export function UserCommiteeList() {
  const load = useLoad(ADMIN_USER_LIST_URL, {});
  const committee = load.response?.data;
  return (
    <ListScreen
      title="Committee Member"
      load={load}
      rows={committee?.users}
      message={committee?.message}
      row={(user: AdminUser) => (
        <CommitteeRow
          user={user}
          name={`${assign_empty(user.flat_number)} ${fullName(user)}`.trim()}
          beside={<CallButton person={user} />}
        />
      )}
    />
  );
}

export function AdminUserView({ navigation, route }: ScreenProps<{ data: AdminUser } & GrantableRights>) {
  const user = useRow(route.params.data, ADMIN_USER_LIST_URL, {});
  const remove = useAction(ADMIN_USER_DELETE_URL, {
    title: 'Admin Details',
    question: deleteQuestion,
    done: () => navigation.exitTo('AdminUserList'),
  });
  const menu = (
    <EditMenu
      record={user}
      edit={[
        adminMay.editAdminOrGatekeeper,
        () => navigation.navigate('AdminUserManage', { ...route.params, data: user }),
      ]}
      remove={[adminMay.deleteAdminOrGatekeeper, () => remove.run({ id: user.id })]}
    />
  );
  return (
    <DetailsPage title="Admin Details" right={menu}>
      <PersonCover person={user} />
      <Facts facts={[phoneFact(user.contact, user.country_code_1), emailFact(user.email)]} />
    </DetailsPage>
  );
}

export function AdminUserManage({ navigation, route }: ScreenProps<{ data: Partial<AdminUser> } & GrantableRights>) {
  const { data: user = {}, roles = [], wings = [] } = route.params;
  const title = user.id ? 'Update' : 'Add';
  const [status, setStatus] = useState<number | undefined>(user.id ? adminSaveMode.person : undefined);
  const { permission_id = '', permission_wing_id = 0 } = user;
  const hasNoRole = user.id !== undefined && !toNumber(permission_id) && !toNumber(permission_wing_id);
  const form = useForm({
    first_name: user.first_name,
    last_name: user.last_name,
    country_code_1: user.country_code_1 ?? '91',
    contact: user.contact?.toString(),
    email: user.email,
    selectedItems: undefined as number[] | undefined,
    permission_id: (hasNoRole ? unlimitedRole : permission_id) as number,
    permission_wing_id,
  });
  const save = useAction(ADMIN_USER_SAVE_URL, { title, done: () => navigation.exitTo('AdminUserList') });
  if (!status)
    return (
      <Page title={title}>
        <Button text="Add From Society Members" icon="users" onPress={() => setStatus(adminSaveMode.members)} />
        <Button text="Add New" icon="user-plus" onPress={() => setStatus(adminSaveMode.person)} />
      </Page>
    );
  return (
    <FormPage title={title} busy={save.busy} onSave={() => save.run({ ...user, ...form.values, status })}>
      {status === adminSaveMode.members ? (
        <MembersField {...form.of('selectedItems')} />
      ) : (
        <>
          <TextField label="First Name" {...form.of('first_name')} />
          <TextField label="Last Name" {...form.of('last_name')} />
          <PhoneField label="Mobile Number" code={form.of('country_code_1')} number={form.of('contact')} />
          <TextField label="Email (optional)" kind="email" {...form.of('email')} />
        </>
      )}
      <Picker label="Role" options={roles} {...form.of('permission_id')} />
      {!same(form.values.permission_id, unlimitedRole) && (
        <Picker label="Wing" options={wings} {...form.of('permission_wing_id')} />
      )}
    </FormPage>
  );
}

function MembersField({ value = [], onChange }: { value?: number[]; onChange: (ids: number[]) => void }) {
  const members = useLoad(SOCIETY_MEMBER_DD_LIST_URL, {});
  useFailureAlert('Admin', members);
  if (!members.response) return <Waiting load={members} />;
  return (
    <MultiPicker
      label="Members"
      placeholder="Select Members"
      options={members.response.data ?? []}
      value={value}
      onChange={onChange}
    />
  );
}

type Candidate = { id: number; flat_number: string; permission_id: number; permission_wing_id: number };

/** Gives a member a committee role or takes it away. Only the server opens this route. */
export function AdminUserRole({ navigation, route }: ScreenProps<{ data: Candidate }>) {
  const { data: member } = route.params;
  const theme = useTheme();
  const title = 'Assign Role';
  const lists = useLoad(USER_ROLE_REQUIRED_INFO, {});
  const { roles = [], wings = [] } = lists.response ?? {};
  const form = useForm({
    permission_id: member.permission_id ?? 0,
    permission_wing_id: member.permission_wing_id ?? 0,
  });
  const role = roles.find(({ id }) => same(id, form.values.permission_id))?.name;
  const save = useAction(USER_ROLE_SAVE, {
    title,
    question: ({ type_request }) =>
      type_request === roleChange.assign
        ? `Are you sure to assign ${role} role to ${member.flat_number}?`
        : `Are you sure remove ${role} access and assign as normar User?`,
    done: () => navigation.exitTo('MemberList'),
  });
  const submit = (type_request: RoleChange) =>
    role
      ? save.run({ ...member, ...form.values, type_request })
      : showMessage({ title, message: 'Select Role', buttons: ['Ok'] });
  return (
    <Page title={title} load={lists} isForm saving={save.busy}>
      <Picker label="Wing" options={wings} {...form.of('permission_wing_id')} />
      <Picker label="Role" options={roles} {...form.of('permission_id')} />
      <Button text="Submit" color={theme.credit_color} busy={save.busy} onPress={() => submit(roleChange.assign)} />
      {!!toNumber(member.permission_id) && (
        <Button
          text="Assign Back to User Role"
          color={theme.debit_color}
          busy={save.busy}
          onPress={() => submit(roleChange.remove)}
        />
      )}
    </Page>
  );
}
