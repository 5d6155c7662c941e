import type { RouteName } from '../../protocol/routes.ts';
import type { Navigation } from '../common/navigation.tsx';

/** Opens the route that the server names after a step of the set-up. */
export function goOn({ navigate }: Navigation, route: string) {
  // The founding is over: no way leads back from the dashboard into its forms.
  if (route === 'AdminDashboard') navigate('SocietyAll');
  navigate(route as RouteName, { refresh: true });
}
