import { useState, type ReactElement, type ReactNode } from 'react';
import { Keyboard, View } from 'react-native';
import type { ApiResponse } from '../../protocol/endpoint.ts';
import { BLOOD_GROUP_URL, NUMBER_DIRECTORY_LIST_URL } from '../../protocol/facilities/directory.ts';
import { VENDOR_LIST_URL } from '../../protocol/facilities/vendors.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, fullName } from '../../protocol/values.ts';
import { ListScreen } from '../common/blocks/list.tsx';
import { SearchBox } from '../common/blocks/search-box.tsx';
import { Tabs } from '../common/blocks/tabs.tsx';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { useLoad, type Load } from '../common/requests/loading.ts';
import { listOf, rowsOf } from '../common/requests/responses.ts';
import { useCommitteeMay } from '../common/requests/session.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { CallRow } from './call-row.tsx';

/** One list of the directory. All have the same shape, so that the tabs share one screen and its search box. */
type Listing = {
  alertTitle: string;
  load: Load<ApiResponse>;
  rows: { id?: number; element: ReactElement }[];
  onAdd?: () => void;
};

function useNumbers(search?: string): Listing {
  const { navigate } = useNavigation();
  const role = useRole();
  const may = useCommitteeMay();
  const load = useLoad(NUMBER_DIRECTORY_LIST_URL, { search });
  const rows = rowsOf(load.response ?? {}).map(data => ({
    id: data.id,
    element: (
      <CallRow
        title={data.name}
        lines={[data.number]}
        contact={data.number}
        onPress={role === 'admin' ? () => navigate('NumberDirectoryView', { data }) : undefined}
      />
    ),
  }));
  const add = () => navigate('NumberDirectoryManage', { data: {} });
  return { alertTitle: 'Number Directory', load, rows, onAdd: may(adminMay.addDirectoryEntry) ? add : undefined };
}

function useVendors(search?: string): Listing {
  const { navigate } = useNavigation();
  const role = useRole();
  const may = useCommitteeMay();
  const load = useLoad(VENDOR_LIST_URL, { search });
  const category = listOf(load.response?.category);
  const rows = rowsOf(load.response ?? {}).map(data => ({
    id: data.id,
    element: (
      <CallRow
        title={data.name}
        lines={[data.company_name, data.description]}
        tags={[data.cat_name]}
        contact={data.contact}
        onPress={role === 'visitor' ? undefined : () => navigate('VendorView', { data, category })}
      />
    ),
  }));
  const add = () => navigate('VendorManage', { data: {}, category });
  return {
    alertTitle: 'Vendors',
    load,
    rows,
    onAdd: load.response && may(adminMay.addDirectoryEntry) ? add : undefined,
  };
}

function useBloodGroups(search: string): Listing {
  const load = useLoad(BLOOD_GROUP_URL, { search });
  const rows = rowsOf(load.response ?? {}).map(member => ({
    element: (
      <CallRow
        title={`${member.flat_number}  ${fullName(member)}`}
        tags={assign_empty(member.blood_group).split(',')}
        country_code_1={member.country_code_1}
        contact={member.contact}
      />
    ),
  }));
  return { alertTitle: 'Blood Group', load, rows };
}

const Entries = (props: Listing & { title: string; above?: ReactNode }) => (
  <ListScreen {...props} row={({ element }) => element} />
);

type TabbedProps = { title: string; listings: Record<string, Listing>; children?: ReactNode };

function Tabbed({ title, listings, children }: TabbedProps) {
  const names = Object.keys(listings);
  const [tab, setTab] = useState(names[0]);
  const above = (
    <>
      {children}
      <Tabs names={names} chosen={tab} onChoose={setTab} />
    </>
  );
  return <Entries title={title} above={above} {...listings[tab]} />;
}

export function Directory() {
  const theme = useTheme();
  const [search, setSearch] = useState('');
  const listings = { Emergency: useNumbers(search), Vendor: useVendors(search), 'Blood Group': useBloodGroups(search) };
  const searchAgain = () => {
    Keyboard.dismiss();
    for (const { load } of Object.values(listings)) load.reload();
  };
  return (
    <Tabbed title="Emergency Directory" listings={listings}>
      <View style={{ backgroundColor: theme.primary }}>
        <SearchBox placeholder="Search" value={search} onChange={setSearch} onSubmit={searchAgain} />
      </View>
    </Tabbed>
  );
}

export function GatekeeperDirectory() {
  return <Tabbed title="Directory" listings={{ Emergency: useNumbers(), Vendor: useVendors() }} />;
}

export function NumberDirectory() {
  return <Entries title="Number Directory" {...useNumbers('')} />;
}

export function VendorList() {
  return <Entries title="Vendors" {...useVendors()} />;
}
