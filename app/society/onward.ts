import { uncheckedRoute } from '../../protocol/routes.ts';
import type { Navigation } from '../common/navigation/navigation.tsx';

/** Leaves a step of the set-up for the wing list, or for the route that the server names. */
export function openNextRoute({ navigate, exitTo }: Navigation, route: string) {
  if (route !== 'AdminDashboard') return exitTo(uncheckedRoute(route));
  // Close all founding screens first, so that back from the dashboard doesn't return to them.
  navigate('SocietyAll');
  navigate(route);
}
