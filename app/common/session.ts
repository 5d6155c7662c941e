import { useMemo, useSyncExternalStore } from 'react';
import type { Endpoint } from '../../protocol/endpoint.ts';
import { is_permission_check, type PermissionMap } from '../../protocol/permissions.ts';
import { onChange, read } from '../platform/storage';

/** The person's record as the server sent it at login. */
export type AccountUser = { first_name: string; last_name: string; image: string; contact: string; email: string };
/** The entered membership as the server sent it: the society's name and type, the member's names and picture. */
export type MemberUser = AccountUser & { name: string; type: number | string; role_id: number };

/** The token that an endpoint's requests carry. */
export const tokenFor = ({ by }: Pick<Endpoint, 'by'>) => read(by === 'person' ? 'primary_token' : 'token');

export const useStored = (key: string) => useSyncExternalStore(onChange, () => read(key));

function useStoredRecord<Kind>(key: string): Kind | undefined {
  const stored = useStored(key);
  return useMemo(() => parse(stored), [stored]);
}

export const useAccountUser = () => useStoredRecord<AccountUser>('primary_user');
export const useMemberUser = () => useStoredRecord<MemberUser>('user');

/** What the entered membership may do, and the wing that it is limited to ("0" = none). */
export function useRights() {
  const map = useStoredRecord<PermissionMap>('roles');
  const pwid = useStored('pwid') ?? '0';
  return { map: map ?? {}, pwid, isDenied: (ids: number | readonly number[]) => is_permission_check(map, ids, pwid) };
}

export function parse(stored: string | null) {
  try {
    return stored ? JSON.parse(stored) : undefined;
  } catch {
    return undefined;
  }
}
