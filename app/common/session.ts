import { useMemo, useSyncExternalStore } from 'react';
import type { Endpoint } from '../../protocol/endpoint.ts';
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

export function parse(stored: string | null) {
  try {
    return stored ? JSON.parse(stored) : undefined;
  } catch {
    return undefined;
  }
}
