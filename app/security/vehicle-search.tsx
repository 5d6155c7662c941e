import { useState } from 'react';
import { VEHICLE_LIST_URL, VEHICLE_SEARCH_URL, type VehicleOwner } from '../../protocol/security/vehicles.ts';
import { same } from '../../protocol/values.ts';
import { List } from '../common/blocks/list.tsx';
import { Frame, useFailureAlert } from '../common/blocks/screen.tsx';
import { SearchForm } from '../common/blocks/search-box.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { OwnerRow } from '../common/society/vehicle-row.tsx';
import { useRole } from '../common/theme/role.tsx';

const title = 'Search Vehicle';

/** Whose vehicle is this? Typing alone does not search, and the guard's screen requests nothing before the first search. */
export function VehicleSearch() {
  const isGuard = useRole() === 'visitor';
  const [text, setText] = useState('');
  // Counted, so that the same text can be searched again.
  const [asked, setAsked] = useState(isGuard ? undefined : { search: '', count: 0 });
  const find = () => setAsked({ search: text, count: (asked?.count ?? 0) + 1 });
  return (
    <Frame title={title}>
      <SearchForm value={text} onChange={setText} onSubmit={find} />
      {asked && <Results key={asked.count} search={asked.search} reload={find} />}
    </Frame>
  );
}

function Results({ search, reload }: { search: string; reload: () => void }) {
  const role = useRole();
  const load = useLoad(role === 'visitor' ? VEHICLE_SEARCH_URL : VEHICLE_LIST_URL, { search });
  useFailureAlert(title, load);
  const hidesNumbers = role === 'user' && same(load.response?.contact_hide, 0);
  return (
    <List
      load={{ ...load, reload }}
      // A member and a visitor may have the same id.
      keyOf={({ id, is_visitor }: VehicleOwner) => `${is_visitor} ${id}`}
      row={(owner: VehicleOwner) => (
        <OwnerRow owner={owner} contact={hidesNumbers ? undefined : owner.contact} tagged />
      )}
    />
  );
}
