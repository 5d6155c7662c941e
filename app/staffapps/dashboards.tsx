import { DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import type { WorkerEngagement } from '../../protocol/staffapps/jobs.ts';
import housekeeping from '../assets/housekeeping.png';
import { entry } from '../common/blocks/tiles.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { Dashboard } from '../common/society/menus.tsx';

const WorkerDashboardTiles = [
  entry('Attendance', 'Attendance', 'calendar'),
  entry('Tasks', 'TodoList', { icon: 'tasks' }),
];

const VendorDashboardTiles = [
  entry('Tasks', 'ComplainList', 'login'),
  entry('Service', 'ServiceView', 'logout'),
  entry('Complain', 'ComplainList', { image: housekeeping }),
  entry('Request', 'ComplainList', 'logout'),
  entry('Profile', 'ProfileView', 'people'),
];

export function WorkerDashboard({ route: { params } }: ScreenProps<{ data: WorkerEngagement }>) {
  return (
    <Dashboard
      event="Admin Dashboard"
      title={params.data.name}
      load={useLoad(DASHBOARD_URL, {})}
      items={WorkerDashboardTiles.map(tile => ({ ...tile, params }))}
    />
  );
}

export const VendorDashboard = () => (
  <Dashboard event="Vendor Dashboard" load={useLoad(DASHBOARD_URL, {})} items={VendorDashboardTiles} />
);
