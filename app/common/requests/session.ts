import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { Endpoint } from '../../../protocol/endpoint.ts';
import { is_permission_check, type Guarded, type PermissionMap } from '../../../protocol/permissions.ts';
import { same } from '../../../protocol/values.ts';
import { pushToken } from '../../platform/push';
import { onChange, read, remove, write } from '../../platform/storage.ts';
import { useRole } from '../theme/role.tsx';

/** The person's record as the server sent it at login. */
export type AccountUser = { first_name: string; last_name: string; image: string; contact: string; email: string };
/** The entered membership as the server sent it: the society's name, type and time zone, the member's names and picture. */
export type MemberUser = AccountUser & {
  name: string;
  type: number | string;
  role_id: number;
  app_image?: string;
  time_zone?: string;
};

/** Stores the person who has signed in. The token belongs in the phone's secure store and nowhere else. */
export const storeAccount = ({ token, ...person }: { token: string }) =>
  write({ primary_token: token, primary_user: JSON.stringify(person) });

type Entered = { data: { token: string; id: number }; roles: string; pwid: string | number };

/** Stores the entered membership with its rights. */
export const storeMembership = ({ data: { token, ...member }, roles, pwid }: Entered) =>
  write({ token, id: String(member.id), user: JSON.stringify(member), roles, pwid: String(pwid) });

/** Updates the stored record of the person. */
export const changeAccountUser = (change: Partial<AccountUser>) =>
  write({ primary_user: JSON.stringify({ ...parse<AccountUser>(read('primary_user')), ...change }) });

/** Updates the stored record of the entered membership. */
export const changeMemberUser = (change: Partial<MemberUser>) =>
  write({ user: JSON.stringify({ ...parse<MemberUser>(read('user')), ...change }) });

/** The token that an endpoint's requests carry. */
export const tokenFor = ({ by }: Pick<Endpoint, 'by'>) => read(by === 'person' ? 'primary_token' : 'token');

const membershipKeys = ['token', 'id', 'user', 'roles', 'pwid', 'rid'];
export const clearMembership = () => remove(...membershipKeys);
/** Removes the person's session and that of the entered membership. */
export const clearPerson = () => remove('primary_token', 'primary_user', ...membershipKeys);

export const useStored = (key: string) => useSyncExternalStore(onChange, () => read(key));

function useStoredRecord<Kind>(key: string): Kind | undefined {
  const stored = useStored(key);
  return useMemo(() => parse<Kind>(stored), [stored]);
}

export const useAccountUser = () => useStoredRecord<AccountUser>('primary_user');
export const useMemberUser = () => useStoredRecord<MemberUser>('user');

type Permission = number | readonly number[];

/** What the entered membership may do, in general or with a `record`, and the wing that it is limited to ("0" = none). */
export function useRights() {
  const map = useStoredRecord<PermissionMap>('roles');
  const pwid = useStored('pwid') ?? '0';
  const isDenied = (ids: Permission, record?: Guarded) =>
    is_permission_check(map, ids, pwid) || same(record?.may_change, 0);
  return { map: map ?? {}, pwid, isDenied };
}

/** Tells whether this is the committee's app and the member has the permission. */
export function useCommitteeMay() {
  const role = useRole();
  const { isDenied } = useRights();
  return (permission: Permission, record?: Guarded) => role === 'admin' && !isDenied(permission, record);
}

/** The phone's push token, empty until the push service has given one. */
export function usePushToken() {
  const [token, setToken] = useState('');
  useEffect(() => void pushToken().then(setToken), []);
  return token;
}

/** Parses JSON without validating it. Returns nothing for a missing or broken text. */
export function parse<Value = unknown>(stored?: string | null): Value | undefined {
  try {
    return stored ? JSON.parse(stored) : undefined;
  } catch {
    return undefined;
  }
}
