import { StyleSheet, Text, View } from 'react-native';
import { adminMay } from '../../protocol/permissions.ts';
import { ADMIN_OVERVIEW_URL, type SocietyOverview } from '../../protocol/shell/dashboards.ts';
import { DOWNLOAD_MEMBER_URL } from '../../protocol/society/members.ts';
import { WINGS_LISTS_URL } from '../../protocol/society/wings.ts';
import { Button } from '../common/blocks/press.tsx';
import { Frame, Page, Waiting } from '../common/blocks/screen.tsx';
import { useDownload } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useCommitteeMay } from '../common/requests/session.ts';
import { UnitGrid } from '../common/society/unit-grid.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

/** The society in numbers. */
export function OverView() {
  const isCommittee = useRole() === 'admin';
  const may = useCommitteeMay();
  const overview = useLoad(ADMIN_OVERVIEW_URL, {});
  const download = useDownload(DOWNLOAD_MEMBER_URL);
  return (
    <Page title="Statistics" background="soft" load={overview}>
      {({ data }) => (
        <>
          <Figures
            figures={[
              { name: 'Active Members', total: data.registered_count },
              { name: 'Total Population', total: data.total_population },
            ]}
          />
          <Figures
            figures={[
              { name: 'Total Adults', total: data.adult_total },
              { name: 'Total Children', total: data.child_total },
            ]}
          />
          <Figures
            figures={listOf(data.vehicle).map(({ name, total }) => ({ name: isCommittee ? name : `${name}s`, total }))}
          />
          {may([adminMay.downloadMembers, adminMay.downloadVehicles]) && (
            <Button text="Download Members and Vehicle details" icon="download" onPress={() => download()} />
          )}
        </>
      )}
    </Page>
  );
}

/** A row of boxes, each with a number over its name. */
function Figures({ figures }: { figures: SocietyOverview['vehicle'] }) {
  const theme = useTheme();
  if (!figures.length) return null;
  return (
    <View style={[s.wrap, s.gapWide]}>
      {figures.map(({ name, total }) => (
        <View key={name} style={[theme.shadow_container, s.center, s.gap, styles.figure]}>
          <Text style={theme.dashboard_box_number}>{total}</Text>
          <Text style={theme.cardLabel}>{name}</Text>
        </View>
      ))}
    </View>
  );
}

/** The wings with what each unit is. */
export function AdminStatistics() {
  const load = useLoad(WINGS_LISTS_URL, {});
  const { wings, legend } = load.response?.data ?? {};
  return (
    <Frame title="Statistics" load={load}>
      {load.response ? <UnitGrid wings={listOf(wings)} legend={listOf(legend)} /> : <Waiting load={load} />}
    </Frame>
  );
}

const styles = StyleSheet.create({ figure: { flexGrow: 1, flexBasis: '40%' } });
