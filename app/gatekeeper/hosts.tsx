import { useState, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import {
  MEMEBER_DETAILS_URL,
  VISITOR_ADD_REQUIRED_INFO_URL,
  VISITOR_MEMBER_SEARCH,
  type EntryUnit,
  type VisitorHost,
} from '../../protocol/gatekeeper/entries.ts';
import { gridStatus } from '../../protocol/unit-status.ts';
import { unitName } from '../../protocol/units.ts';
import { fullName, same } from '../../protocol/values.ts';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { Row } from '../common/blocks/list.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Frame, useFailureAlert, Waiting } from '../common/blocks/screen.tsx';
import { SearchBox, useSearch } from '../common/blocks/search-box.tsx';
import { isInFront, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { UnitGrid } from '../common/society/unit-grid.tsx';
import { divider } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import type { EntryParams } from './entry-start.ts';
import { HostCard } from './host-card.tsx';
import { useOnClose } from './on-close.ts';

const title = 'Select Member';

/** A unit with its own host. The two travel together, so that a late response can't pair them otherwise. */
type Found = { unit: EntryUnit; host: VisitorHost };

function useHostOfUnit(onFound: (found: Found) => void) {
  return useAction(MEMEBER_DETAILS_URL, {
    title,
    silent: true,
    readOnly: true,
    done: ({ data }, unit) => onFound({ unit, host: { ...data, flat_number: unit.show_number } }),
  });
}

type SelectParams = Pick<EntryParams, 'page' | 'data' | 'refresh_scanner'> & { wing_id?: number };

/** Names the unit that a visitor has come to see. */
export function GatekeeperVisitorMember({ navigation: { navigate }, route }: ScreenProps<SelectParams>) {
  const theme = useTheme();
  const { page = 'new_visitor', data = {}, wing_id, refresh_scanner } = route.params;
  const [closed, setClosed] = useState<Found>();
  useOnClose(refresh_scanner);
  const enter = ({ unit, host }: Found) => {
    setClosed(undefined);
    navigate('VisitorManage', { page, data, unit, member_detail: host });
  };
  const details = useHostOfUnit(found => {
    if (isInFront(route.key)) (same(found.unit.status, gridStatus.host) ? setClosed : enter)(found);
  });
  return (
    <HostFinder
      wing_id={wing_id}
      busy={details.busy}
      onUnit={unit => details.run({ ...unit, type: 'unit' })}
      onHost={host => navigate('VisitorManage', { page: 'search_member', data, member_detail: host })}
    >
      {closed && (
        <Dialog modal title="Closed Unit" onClose={() => setClosed(undefined)}>
          <HostCard host={closed.host} />
          <Text style={theme.paragraph}>Would you like to allow?</Text>
          <View style={[s.row, s.gapWide]}>
            <Button text="Yes" color={theme.credit_color} style={s.fill} onPress={() => enter(closed)} />
            <Button text="No" color={theme.debit_color} style={s.fill} onPress={() => setClosed(undefined)} />
          </View>
        </Dialog>
      )}
    </HostFinder>
  );
}

/** Looks up who lives in a unit. */
export function GatekeeperMembers({ route }: ScreenProps<{ wing_id?: number }>) {
  const [found, setFound] = useState<Found>();
  const details = useHostOfUnit(setFound);
  const show = (unit: EntryUnit) => details.run({ ...unit, type: 'unit' });
  return (
    <HostFinder
      wing_id={route.params.wing_id}
      busy={details.busy}
      takesEmpty
      onUnit={show}
      onHost={host => show({ ...host, id: host.unit_id, show_number: host.flat_number })}
    >
      {found && (
        <Dialog title="Member Details" onClose={() => setFound(undefined)}>
          <HostCard host={found.host} />
        </Dialog>
      )}
    </HostFinder>
  );
}

type FinderProps = {
  wing_id?: number;
  busy: boolean;
  /** Searches with an emptied box too. */
  takesEmpty?: boolean;
  onUnit: (unit: EntryUnit) => void;
  onHost: (host: VisitorHost) => void;
  children: ReactNode;
};

/** The two ways to a unit: the member search and the grid. */
function HostFinder({ wing_id, busy, takesEmpty, onUnit, onHost, children }: FinderProps) {
  const load = useLoad(VISITOR_ADD_REQUIRED_INFO_URL, { type: 'unit' });
  const { search, box } = useSearch(1000);
  const { data, closed_unit } = load.response ?? {};
  return (
    <Frame title={title} load={load} busy={busy}>
      <SearchBox placeholder="Enter flat number or member name or mobile number" {...box} />
      {search !== undefined && (takesEmpty || !!search.trim()) && (
        <Suggestions key={search} search={search} onHost={onHost} />
      )}
      {load.response ? (
        <UnitGrid
          wings={listOf(data?.wings)}
          legend={listOf(data?.legend)}
          view="gatekeeper_member_select"
          selected_unit={closed_unit}
          wing_id={wing_id}
          load={load}
          onUnit={(unit, wing) => onUnit({ ...unit, show_number: unitName(wing, unit) })}
        />
      ) : (
        <Waiting load={load} />
      )}
      {children}
    </Frame>
  );
}

function Suggestions({ search, onHost }: Pick<FinderProps, 'onHost'> & { search: string }) {
  const theme = useTheme();
  const load = useLoad(VISITOR_MEMBER_SEARCH, { search });
  useFailureAlert(title, load);
  const hosts = listOf(load.response?.data);
  const note = load.loading ? 'Loading...' : (load.failure ?? load.response)?.message;
  if (!hosts.length && !note) return null;
  return (
    <ScrollView style={styles.suggestions} keyboardShouldPersistTaps="handled">
      {hosts.map((host, at) => (
        <Row key={at} onPress={() => onHost(host)}>
          <Text style={theme.cardTitle}>{`${host.flat_number} ${fullName(host)}`}</Text>
        </Row>
      ))}
      {!hosts.length && (
        <Text role="status" style={[theme.description, s.pad]}>
          {note}
        </Text>
      )}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  suggestions: { flexGrow: 0, maxHeight: '55%', borderBottomWidth: 2, borderColor: divider },
});
