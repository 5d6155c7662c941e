import { uncheckedRoute } from '../../protocol/routes.ts';
import type { Navigation } from '../common/navigation.tsx';

/** Opens the route that the server names after a step of the set-up. */
export function openNextRoute({ navigate }: Navigation, route: string) {
  // Close the founding screens first, so that back from the dashboard doesn't return to them.
  if (route === 'AdminDashboard') navigate('SocietyAll');
  navigate(uncheckedRoute(route));
}
