import { StyleSheet, Text, View } from 'react-native';
import { ADMIN_OVERVIEW_URL, type SocietyOverview } from '../../protocol/dashboards.ts';
import { pathFor, queryOf } from '../../protocol/endpoint.ts';
import { DOWNLOAD_MEMBER_URL } from '../../protocol/members.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { api_base_url } from '../../protocol/settings.ts';
import { WINGS_LISTS_URL } from '../../protocol/wings.ts';
import { useLoad } from '../common/loading.ts';
import { Button } from '../common/press.tsx';
import { useRole, useTheme } from '../common/role.tsx';
import { Frame, Page, Waiting } from '../common/screen.tsx';
import { tokenFor, useRights } from '../common/session.ts';
import { s } from '../common/theme.ts';
import { UnitGrid } from '../common/unitgrid.tsx';
import { openLink } from '../platform/phone.ts';

const figuresOf = (overview: SocietyOverview) => [
  { name: 'Active Members', total: overview.registered_count },
  { name: 'Total Population', total: overview.total_population },
  { name: 'Total Adults', total: overview.adult_total },
  { name: 'Total Children', total: overview.child_total },
  ...overview.vehicle,
];

/** The society in numbers. */
export function OverView() {
  const theme = useTheme();
  const { isDenied } = useRights();
  const mayDownload = useRole() === 'admin' && !isDenied([adminMay.downloadMembers, adminMay.downloadVehicles]);
  const overview = useLoad(ADMIN_OVERVIEW_URL, {});
  return (
    <Page title="Statistics" load={overview}>
      {({ data }) => (
        <>
          <View style={[s.wrap, s.gapWide]}>
            {figuresOf(data).map(({ name, total }) => (
              <View key={name} style={[theme.shadow_container, s.center, s.gap, styles.figure]}>
                <Text style={theme.dashboard_box_number}>{total}</Text>
                <Text style={theme.cardLabel}>{name}</Text>
              </View>
            ))}
          </View>
          {mayDownload && (
            <Button text="Download Members and Vehicle details" icon="download" onPress={downloadMembers} />
          )}
        </>
      )}
    </Page>
  );
}

function downloadMembers() {
  const token = tokenFor(DOWNLOAD_MEMBER_URL) ?? '';
  void openLink(api_base_url + pathFor(DOWNLOAD_MEMBER_URL, 'admin') + queryOf(DOWNLOAD_MEMBER_URL, { token }));
}

/** The wings with what each unit is. */
export function AdminStatistics() {
  const load = useLoad(WINGS_LISTS_URL, {});
  return (
    <Frame title="Statistics" load={load}>
      {load.answer ? <UnitGrid {...load.answer.data} /> : <Waiting load={load} />}
    </Frame>
  );
}

const styles = StyleSheet.create({ figure: { flexGrow: 1, flexBasis: '40%' } });
