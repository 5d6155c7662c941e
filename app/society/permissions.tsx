import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { adminMay, type PermissionModule } from '../../protocol/permissions.ts';
import {
  PERMISSION_LIST_URL,
  PERMISSION_ROLE_SAVE_URL,
  PERMISSION_SAVE_URL,
  unlimitedRole,
  type AdminRole,
  type MemberType,
} from '../../protocol/society/access.ts';
import { same } from '../../protocol/values.ts';
import { CheckBox, Tick } from '../common/blocks/check-box.tsx';
import { FootButton, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Press } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { Tabs } from '../common/blocks/tabs.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { parse, useRights } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

/** Whether the member has this permission and is not limited to one wing. */
function useMay(permission: number) {
  const { isDenied, pwid } = useRights();
  return !isDenied(permission) && same(pwid, 0);
}

export function AdminPermissionList({ navigation }: ScreenProps) {
  const load = useLoad(PERMISSION_LIST_URL, {});
  const theme = useTheme();
  const [tab, setTab] = useState<'User' | 'Admin'>('User');
  const mayAdd = useMay(adminMay.addRole);
  const { unit_status = [], roles = [], module = [], admin_module = [] } = load.response?.data ?? {};
  const openType = (data: MemberType) =>
    navigation.navigate('PermissionManage', { data, module, unit_status_id: data.id });
  const openRole = (data: Partial<AdminRole>) => navigation.navigate('RoleManage', { data, module: admin_module });
  const isAdmin = tab === 'Admin';
  return (
    <ListScreen
      title="Setup Permission"
      load={load}
      above={<Tabs names={['User', 'Admin']} chosen={tab} onChoose={setTab} />}
      rows={isAdmin ? roles : unit_status}
      onAdd={isAdmin && load.response && mayAdd ? () => openRole({}) : undefined}
      row={(entry: MemberType | AdminRole) => (
        <Row onPress={() => ('data' in entry ? openRole(entry) : openType(entry))}>
          <Text style={theme.cardTitle}>{entry.name}</Text>
        </Row>
      )}
    />
  );
}

type PermissionValues = Record<string, number | string>;
type Edited = { permission: PermissionValues; type?: number };

function useSave<Body>(endpoint: Endpoint<Body, ApiResponse>, title: string) {
  const { exitTo } = useNavigation();
  return useAction(endpoint, { title, done: () => exitTo('Permission') });
}

type Modules = { module: PermissionModule[] };

export function AdminPermissionManage({ route }: ScreenProps<{ data: MemberType; unit_status_id: number } & Modules>) {
  const { data, module, unit_status_id } = route.params;
  const title = 'Access Permission';
  const save = useSave(PERMISSION_SAVE_URL, title);
  const mayChange = useMay(adminMay.changePermissions);
  return (
    <Editor
      title={title}
      groups={module}
      stored={data?.permission?.data}
      missing={1}
      mayChange={mayChange}
      busy={save.busy}
      onSave={edited => save.run({ ...(data?.permission && data), unit_status_id, ...edited })}
    />
  );
}

export function AdminRoleManage({ route }: ScreenProps<{ data: Partial<AdminRole> } & Modules>) {
  const { data: role = {}, module } = route.params;
  const title = 'Role';
  const theme = useTheme();
  const save = useSave(PERMISSION_ROLE_SAVE_URL, title);
  const form = useForm({ name: role.name });
  const isUnlimited = same(role.id, unlimitedRole);
  const mayChange = useMay(adminMay.changePermissions) && !isUnlimited;
  return (
    <Editor
      title={title}
      groups={module}
      stored={role.data}
      missing={0}
      mayChange={mayChange}
      busy={save.busy}
      onSave={edited => save.run({ ...role, ...form.values, ...edited })}
    >
      <View style={theme.shadow_container}>
        {mayChange ? (
          <TextField label="Role Name" {...form.of('name')} />
        ) : (
          <Text style={theme.main_title}>{role.name}</Text>
        )}
        {isUnlimited && <Text style={theme.cardDescription}>This role may always do everything.</Text>}
      </View>
    </Editor>
  );
}

type EditorProps = {
  title: string;
  groups?: readonly PermissionModule[];
  /** The map as JSON text. */
  stored?: string;
  /** The value of a permission that is missing from the map. */
  missing: 0 | 1;
  mayChange: boolean;
  busy: boolean;
  onSave: (edited: Edited) => void;
  children?: ReactNode;
};

/** Every permission as a check box, group by group. */
function Editor({ title, groups = [], stored, missing, mayChange, busy, onSave, children }: EditorProps) {
  const [edited, setEdited] = useState<Edited>(() => {
    const ids = groups.flatMap(({ permissions }) => permissions.map(({ id }) => id));
    return { permission: { ...mapOf(ids, missing), ...parse(stored ?? null) } };
  });
  const change = (ids: number[], value: number, type = edited.type) =>
    setEdited({ permission: { ...edited.permission, ...mapOf(ids, value) }, type });
  return (
    <Page
      title={title}
      background="soft"
      saving={busy}
      footer={mayChange && <FootButton text="Save" busy={busy} onPress={() => onSave(edited)} />}
    >
      {children}
      {groups.map(group => (
        <Group key={group.name} group={group} map={edited.permission} disabled={!mayChange} onChange={change} />
      ))}
    </Page>
  );
}

const mapOf = (ids: readonly number[], value: number): PermissionValues =>
  Object.fromEntries(ids.map(id => [`md${id}`, value]));

type GroupProps = {
  group: PermissionModule;
  map: PermissionValues;
  disabled: boolean;
  onChange: (ids: number[], value: number, type?: number) => void;
};

/** The group's own box allows all of its permissions at the first press, and none at the next. */
function Group({ group: { name, permissions }, map, disabled, onChange }: GroupProps) {
  const theme = useTheme();
  const [all, setAll] = useState(false);
  const isAllowed = (id: number) => same(map[`md${id}`], 1);
  const changeAll = () => {
    const ids = permissions.map(({ id }) => id);
    onChange(ids, all ? 0 : 1);
    setAll(!all);
  };
  return (
    <View role="group" aria-label={name} style={theme.shadow_container}>
      <Press
        role="checkbox"
        label={name}
        checked={all}
        disabled={disabled}
        onPress={changeAll}
        style={[s.row, s.gap, styles.head]}
      >
        <Tick checked={all} />
        <Text style={[theme.main_title, s.fill]}>{name}</Text>
      </Press>
      <View style={styles.permissions}>
        {permissions.map(({ id, name }) => (
          <CheckBox
            key={id}
            text={name}
            checked={isAllowed(id)}
            disabled={disabled}
            onPress={() => onChange([id], isAllowed(id) ? 0 : 1, id)}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ head: { minHeight: 44 }, permissions: { paddingLeft: space.large } });
