import { useRef, useState } from 'react';
import { Text, View } from 'react-native';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { GUARD_DASHBOARD_URL } from '../../protocol/gatekeeper/dashboard.ts';
import { guardMay } from '../../protocol/permissions.ts';
import { listMode } from '../../protocol/security/visitors.ts';
import { DASHBOARD_SAVE_URL } from '../../protocol/shell/dashboards.ts';
import { toNumber } from '../../protocol/values.ts';
import car from '../assets/car.png';
import housekeeping from '../assets/housekeeping.png';
import { Picker } from '../common/blocks/choices.tsx';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { Row } from '../common/blocks/list.tsx';
import { entry, type MenuItem } from '../common/blocks/tiles.tsx';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useMemberUser } from '../common/requests/session.ts';
import { Dashboard } from '../common/society/menus.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { useSeenDecisions } from './decisions.ts';

const tile = (item: MenuItem, data?: object): MenuItem => ({ ...item, params: { data, title: item.name } });

const GatekeeperDashboardTiles = [
  tile(entry('Visitor Exit', 'VisitorList', 'logout'), { current_mode: listMode.inside }),
  tile(entry('Society Staff Entry', 'StaffUserList', { image: housekeeping }), {}),
  tile(entry('Society Staff Exit', 'VisitorList', 'logout'), { current_mode: listMode.inside, is_staff: 1 }),
  tile(entry('Visitor History', 'VisitorList', 'people'), { current_mode: listMode.all }),
  tile(entry('Visitor Queue', 'VisitorQueueList', 'clock', guardMay.seeQueueAndTasks)),
  tile(entry('Tasks', 'TodoList', { icon: 'tasks' }, guardMay.seeQueueAndTasks, noticeKinds.task)),
  tile(entry('Society Members', 'Members', 'people')),
  tile(entry('Vehicles', 'Vehicle', { image: car })),
  tile(entry('Directory', 'Directory', 'phone')),
];

export function GatekeeperDashboard() {
  const theme = useTheme();
  const load = useLoad(GUARD_DASHBOARD_URL, {});
  useSeenDecisions();
  const { user, gates } = load.response?.data ?? {};
  const save = useAction(DASHBOARD_SAVE_URL, { title: useMemberUser()?.name || 'Dashboard', silent: true });
  const [isAsking, setAsking] = useState(false);
  // The choice shows at once, until a response that came after it was saved says which gate the server holds.
  const [chosen, setChosen] = useState<{ gate: number; over: unknown }>();
  if (chosen && save.busy && chosen.over !== load.response) setChosen({ ...chosen, over: load.response });
  const gate = chosen && chosen.over === load.response ? chosen.gate : toNumber(user?.gate_number);
  // Each choice is sent once the one before it is answered, or that one could arrive later and hold.
  const lastSave = useRef(Promise.resolve());
  const choose = (gate_number: number) => {
    setChosen({ gate: gate_number, over: load.response });
    lastSave.current = lastSave.current.then(() => save.run({ ...user, gate_number }));
  };
  const visitorEntry = { ...entry('Visitor Entry', 'SelectMember', 'login'), onPress: () => setAsking(true) };
  return (
    <Dashboard event="Admin Dashboard" load={load} items={gate ? [visitorEntry, ...GatekeeperDashboardTiles] : []}>
      <Picker label="I am at" placeholder="Select Gate" options={listOf(gates)} value={gate} onChange={choose} />
      {load.response && !gate && (
        <Text style={theme.description}>
          {listOf(gates).length ? 'Choose your gate to begin.' : 'The committee has not added a gate yet.'}
        </Text>
      )}
      {isAsking && <EntryChoices onClose={() => setAsking(false)} />}
    </Dashboard>
  );
}

function EntryChoices({ onClose }: { onClose: () => void }) {
  const theme = useTheme();
  const { navigate } = useNavigation();
  const choice = (title: string, line: string, open: () => void) => (
    <Row
      onPress={() => {
        onClose();
        open();
      }}
    >
      <Text style={theme.cardTitle}>{title}</Text>
      <Text style={theme.cardDescription}>{line}</Text>
    </Row>
  );
  return (
    <Dialog modal title="Visitor Entry" onClose={onClose}>
      <View style={{ marginHorizontal: -16 }}>
        {choice('New Visitor', 'Enter Visitor Details', () => navigate('SelectMember', { page: 'new_visitor' }))}
        {choice('Gate Pass', 'Scan or Enter Gate Pass Code', () => navigate('GatePassList', { data: {} }))}
        {choice('Society Work', 'Society Work like plumber, electriction', () =>
          navigate('VisitorManage', { page: 'society_visitor', data: {} }),
        )}
      </View>
    </Dialog>
  );
}
