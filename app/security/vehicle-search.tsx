import { useState, type ReactNode } from 'react';
import { Keyboard, View } from 'react-native';
import { VEHICLE_LIST_URL, VEHICLE_SEARCH_URL, type VehicleOwner } from '../../protocol/security/vehicles.ts';
import { same } from '../../protocol/values.ts';
import { TextEntry } from '../common/form.tsx';
import { ListScreen, Tag } from '../common/list.tsx';
import { useLoad } from '../common/loading.ts';
import { Button } from '../common/press.tsx';
import { useRole, useTheme } from '../common/role.tsx';
import { Empty, Frame } from '../common/screen.tsx';
import { s } from '../common/theme.ts';
import { OwnerRow } from '../common/vehicle-row.tsx';

const title = 'Search Vehicle';

/** Whose vehicle is this? Typing alone does not search, and the guard's screen requests nothing before the first search. */
export function VehicleSearch() {
  const isGuard = useRole() === 'visitor';
  const [text, setText] = useState('');
  const [search, setSearch] = useState(isGuard ? undefined : '');
  const find = (again?: () => void) => {
    Keyboard.dismiss();
    if (text === search) again?.();
    else setSearch(text);
  };
  const box = (onFind: () => void) => (
    <View style={[s.pad, s.gap]}>
      <TextEntry label="Search" kind="search" placeholder="Search" value={text} onChange={setText} onSubmit={onFind} />
      <Button text="Search" icon="search" onPress={onFind} />
    </View>
  );
  if (search === undefined)
    return (
      <Frame title={title}>
        {box(() => find())}
        <Empty text="Search by a vehicle number, or a part of it." />
      </Frame>
    );
  return <Results search={search} find={find} box={box} />;
}

type ResultsProps = { search: string; find: (again: () => void) => void; box: (onFind: () => void) => ReactNode };

function Results({ search, find, box }: ResultsProps) {
  const role = useRole();
  const load = useLoad(role === 'visitor' ? VEHICLE_SEARCH_URL : VEHICLE_LIST_URL, { search });
  const reload = () => find(load.reload);
  const hidesNumbers = role === 'user' && same(load.response?.contact_hide, 0);
  return (
    <ListScreen
      title={title}
      load={{ ...load, reload }}
      above={box(reload)}
      // A member and a visitor may have the same id.
      keyOf={({ id, is_visitor }: VehicleOwner) => `${is_visitor} ${id}`}
      row={(owner: VehicleOwner) => (
        <OwnerRow owner={owner} contact={hidesNumbers ? undefined : owner.contact} badge={<Badge owner={owner} />} />
      )}
    />
  );
}

function Badge({ owner: { is_visitor, visitor_color } }: { owner: VehicleOwner }) {
  const theme = useTheme();
  if (is_visitor === undefined) return <Tag text="Member" color={theme.credit_color} />;
  return <Tag text={same(is_visitor, 1) ? 'Other' : 'Guest'} color={visitor_color || undefined} />;
}
