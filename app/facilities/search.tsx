import { useState } from 'react';
import { Keyboard, StyleSheet, Text, View } from 'react-native';
import { GLOBAL_SEARCH_URL, visitorKind, type GlobalSearchResult } from '../../protocol/facilities/search.ts';
import { check_not_empty, same } from '../../protocol/values.ts';
import { TextEntry } from '../common/form.tsx';
import { ListScreen, Tag } from '../common/list.tsx';
import { useAction, type Load } from '../common/loading.ts';
import { Avatar, fullName } from '../common/people.tsx';
import { Button } from '../common/press.tsx';
import { listOf } from '../common/responses.ts';
import { useTheme } from '../common/role.tsx';
import { s, space } from '../common/theme.ts';
import { VehicleIcon } from '../common/vehicles.tsx';
import { CallRow } from './call-row.tsx';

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
      <Button text="Search" busy={request.busy} onPress={reload} />
    </View>
  );
  return <ListScreen title="Search" load={load} above={form} row={person => <Result person={person} />} />;
}

function Result({ person }: { person: GlobalSearchResult }) {
  const theme = useTheme();
  const { first_name, show_number, is_visitor, visitor_color, contact, vehicle_contact, vehicle } = person;
  return (
    <CallRow
      left={<Avatar person={person} />}
      title={check_not_empty(first_name) ? fullName(person) : 'No Name'}
      lines={[show_number]}
      contact={check_not_empty(contact) ? vehicle_contact || contact : undefined}
    >
      {is_visitor === undefined ? (
        <Tag text="Member" color="#2A7F4B" />
      ) : (
        <Tag text={same(is_visitor, visitorKind.other) ? 'Other' : 'Guest'} color={visitor_color} />
      )}
      {listOf(vehicle).map(({ number, icon, vcolor }) => (
        <View key={number} style={[s.row, styles.vehicle, { backgroundColor: vcolor }]}>
          <VehicleIcon icon={icon} mode="lists" styles={theme.vehicle_list_icon} />
          <Text style={theme.badge_text_label}>{number}</Text>
        </View>
      ))}
    </CallRow>
  );
}

const styles = StyleSheet.create({ vehicle: { gap: space.tiny, paddingHorizontal: space.small, borderRadius: 4 } });
