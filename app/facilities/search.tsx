import { useState } from 'react';
import { GLOBAL_SEARCH_URL, type GlobalSearchResult } from '../../protocol/facilities/search.ts';
import { check_not_empty, same } from '../../protocol/values.ts';
import { ListScreen } from '../common/blocks/list.tsx';
import { SearchForm } from '../common/blocks/search-box.tsx';
import { useAction, type Load } from '../common/requests/loading.ts';
import { OwnerRow } from '../common/society/vehicle-row.tsx';

type Found = { message?: string; data?: GlobalSearchResult[] };

const numberOf = ({ contact, vehicle_contact }: GlobalSearchResult) =>
  check_not_empty(contact) ? vehicle_contact || contact : undefined;

/** Searches only when asked: neither opening the screen nor typing sends anything. */
export function GlobalSearch() {
  const [search, setSearch] = useState('');
  const [found, setFound] = useState<Found>({});
  const request = useAction(GLOBAL_SEARCH_URL, {
    title: 'Search',
    silent: true,
    readOnly: true,
    done: ({ total_result, data, message }) => setFound(same(total_result, 0) ? { message } : { data }),
  });
  const reload = () => {
    setFound({});
    void request.run({ search });
  };
  const load: Load<Found> = { response: found, loading: request.busy, stale: false, outdated: false, reload };
  const hint = 'search by Flat number, First name, Last name or Vehicle number.';
  const form = <SearchForm value={search} onChange={setSearch} onSubmit={reload} hint={hint} busy={request.busy} />;
  return (
    <ListScreen
      title="Search"
      load={load}
      above={form}
      row={person => <OwnerRow tagged owner={person} contact={numberOf(person)} />}
    />
  );
}
