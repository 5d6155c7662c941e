import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { adminMay } from '../../protocol/permissions.ts';
import {
  MY_VEHICLE_LIST_URL,
  VEHICLE_LIST_URL,
  VEHICLE_UNIT_LIST_URL,
  type Vehicle,
  type VehicleOwner,
  type VehicleTotal,
} from '../../protocol/security/vehicles.ts';
import { DOWNLOAD_MEMBER_URL } from '../../protocol/society/members.ts';
import { assign_empty, check_not_empty, same } from '../../protocol/values.ts';
import { Menu } from '../common/blocks/details.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { OwnerRow } from '../common/society/vehicle-row.tsx';
import { VehicleIcon } from '../common/society/vehicles.tsx';
import { WingTabs } from '../common/society/wings.tsx';
import { surface } from '../common/theme/colors.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

const alertTitle = 'Search Vehicle';

/** The register, wing by wing. "+" leads the committee to the form and a resident to their own vehicles. */
export function VehicleList({ navigation: { navigate } }: ScreenProps) {
  const isCommittee = useRole() === 'admin';
  const { pwid, isDenied } = useRights();
  const [wing_id, setWing] = useState(0);
  const load = useLoad(VEHICLE_LIST_URL, { wing_id });
  const download = useDownloadActions({ type: 'all', download: 'vehicle' });
  const { wings, total, my_vehicle, contact_hide } = load.response ?? {};

  const committeeRow = (owner: VehicleOwner) => {
    const mayOpen = !isDenied(adminMay.seeUnitVehicles) && (pwid === '0' || same(owner.wing_id, pwid));
    const contact = check_not_empty(owner.contact) ? assign_empty(owner.vehicle_contact) || owner.contact : undefined;
    return (
      <OwnerRow
        owner={owner}
        contact={contact}
        onPress={mayOpen ? () => navigate('UnitVehicle', { data: owner }) : undefined}
      />
    );
  };
  const residentRow = (owner: VehicleOwner) => (
    <OwnerRow owner={owner} contact={same(contact_hide, 0) ? undefined : owner.contact} />
  );
  const add = isCommittee
    ? !isDenied(adminMay.editVehicle) && (() => navigate('VehicleManage', { data: {}, wing_id }))
    : load.response && !same(my_vehicle, 0) && (() => navigate('MyVehicle'));
  return (
    <ListScreen
      title="Vehicles"
      alertTitle={alertTitle}
      load={load}
      right={
        <>
          <IconButton icon="search" label="Search" onPress={() => navigate('VehicleSearch')} />
          <Menu
            actions={[
              isCommittee && !isDenied(adminMay.downloadVehicles) && download.excel(DOWNLOAD_MEMBER_URL, 'Download'),
            ]}
          />
        </>
      }
      above={
        <>
          {isCommittee && <TypeTotals totals={total} />}
          <WingTabs wings={listOf(wings)} wing_id={wing_id} onChoose={wing => setWing(wing.id)} />
        </>
      }
      row={isCommittee ? committeeRow : residentRow}
      onAdd={add || undefined}
      footer={!isCommittee && <TypeTotals totals={total} />}
    />
  );
}

function TypeTotals({ totals }: { totals?: VehicleTotal[] }) {
  const theme = useTheme();
  if (!listOf(totals).length) return null;
  return (
    <View style={[s.wrap, styles.totals]}>
      {listOf(totals).map(({ icon, name = icon, total }, index) => (
        <View key={index} accessible role="img" aria-label={`${name}: ${total}`} style={s.row}>
          <VehicleIcon icon={icon} mode="unit" styles={theme.vehicle_st_unit_icon} />
          <Text style={theme.cardTitle}>{` : ${total}`}</Text>
        </View>
      ))}
    </View>
  );
}

export function AdminUnitVehicle({ navigation: { navigate }, route }: ScreenProps<{ data: VehicleOwner }>) {
  const unit = route.params.data;
  const mayEdit = !useRights().isDenied(adminMay.editVehicle);
  const load = useLoad(VEHICLE_UNIT_LIST_URL, { unit_id: unit.unit_id });
  return (
    <ListScreen
      title={unit.show_number}
      alertTitle={alertTitle}
      load={load}
      row={data => (
        <VehicleRow
          vehicle={data}
          lines={[data.parking_allotment, data.note]}
          onPress={mayEdit ? () => navigate('VehicleManage', { data }) : undefined}
        />
      )}
      onAdd={mayEdit ? () => navigate('VehicleManage', { data: unit, screen: 'UnitView' }) : undefined}
    />
  );
}

export function UserMyVehicle({ navigation: { navigate } }: ScreenProps) {
  const load = useLoad(MY_VEHICLE_LIST_URL, {});
  return (
    <ListScreen
      title="My Vehicles"
      alertTitle={alertTitle}
      load={load}
      row={data => <VehicleRow vehicle={data} onPress={() => navigate('VehicleManage', { data })} />}
      onAdd={() => navigate('VehicleManage', { data: {} })}
    />
  );
}

function VehicleRow({ vehicle, lines = [], onPress }: { vehicle: Vehicle; lines?: string[]; onPress?: () => void }) {
  const theme = useTheme();
  const icon = (
    <View style={[s.center, styles.icon]}>
      <VehicleIcon icon={vehicle.icon} mode="unit" styles={theme.vehicle_st_unit_icon} />
    </View>
  );
  return (
    <Row left={icon} onPress={onPress}>
      <Text style={theme.cardTitle}>{vehicle.number}</Text>
      {lines.filter(check_not_empty).map((line, index) => (
        <Text key={index} style={theme.caption}>
          {line}
        </Text>
      ))}
    </Row>
  );
}

const styles = StyleSheet.create({
  totals: { justifyContent: 'space-evenly', gap: space.medium, padding: space.medium, backgroundColor: surface.shaded },
  icon: { width: 44, height: 44, borderRadius: 22, backgroundColor: surface.shaded },
});
