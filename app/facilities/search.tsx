import { useState } from 'react';
import { Keyboard, Text, View } from 'react-native';
import { GLOBAL_SEARCH_URL, visitorKind, type GlobalSearchResult } from '../../protocol/facilities/search.ts';
import { check_not_empty, same } from '../../protocol/values.ts';
import { TextEntry } from '../common/form.tsx';
import { ListScreen, Tag } from '../common/list.tsx';
import { useAction, type Load } from '../common/loading.ts';
import { Button } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { s } from '../common/theme.ts';
import { OwnerRow } from '../common/vehicle-row.tsx';

type Found = { message?: string; data?: GlobalSearchResult[] };

/** Searches only when asked: neither opening the screen nor typing sends anything. */
export function GlobalSearch() {
  const theme = useTheme();
  const [search, setSearch] = useState('');
  const [found, setFound] = useState<Found>({});
  const request = useAction(GLOBAL_SEARCH_URL, {
    title: 'Search',
    silent: true,
    readOnly: true,
    done: ({ total_result, data, message }) => setFound(same(total_result, 0) ? { message } : { data }),
  });
  const reload = () => {
    Keyboard.dismiss();
    setFound({});
    void request.run({ search });
  };
  const load: Load<Found> = { response: found, loading: request.busy, stale: false, outdated: false, reload };
  const form = (
    <View style={[s.pad, s.gap]}>
      <TextEntry
        kind="search"
        label="Search"
        placeholder="Search"
        value={search}
        onChange={setSearch}
        onSubmit={reload}
      />
      <Text style={theme.caption}>search by Flat number, First name, Last name or Vehicle number.</Text>
      <Button text="Search" icon="search" busy={request.busy} onPress={reload} />
    </View>
  );
  return <ListScreen title="Search" load={load} above={form} row={person => <Result person={person} />} />;
}

function Result({ person }: { person: GlobalSearchResult }) {
  const { is_visitor, visitor_color, contact, vehicle_contact } = person;
  const badge =
    is_visitor === undefined ? (
      <Tag text="Member" color="#2A7F4B" />
    ) : (
      <Tag text={same(is_visitor, visitorKind.other) ? 'Other' : 'Guest'} color={visitor_color} />
    );
  return (
    <OwnerRow
      owner={person}
      badge={badge}
      contact={check_not_empty(contact) ? vehicle_contact || contact : undefined}
    />
  );
}
