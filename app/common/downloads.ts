/*
 * Builds the address of a download from its filters, the session's token and the role's path, then
 * hands it to `openLink`.
 */
import { pathFor, queryOf, type Download } from '../../protocol/endpoint.ts';
import { api_base_url } from '../../protocol/settings.ts';
import { openLink } from '../platform/phone.ts';
import { useRole } from './role.tsx';
import { tokenFor } from './session.ts';

/** Has the browser fetch and save a file. */
export function useDownload<Key extends string>(download: Download<Key>) {
  const role = useRole();
  return (filters: { [Name in Exclude<Key, 'token'>]?: string | number } = {}) => {
    // The token comes after the filters, so none can replace it.
    const query = queryOf(download, { ...filters, token: tokenFor(download) ?? '' } as Record<Key, string | number>);
    return openLink(api_base_url + pathFor(download, role) + query);
  };
}
