/** Never runs. The type check fails if one of the marked mistakes goes unnoticed, or an unmarked call is refused. */
import type { NoticeLink } from '../../../protocol/community/notice-links.ts';
import { uncheckedRoute } from '../../../protocol/routes.ts';
import type { Gate } from '../../../protocol/security/gates.ts';
import type { Navigation } from './navigation.tsx';
import type { MenuRoute, ParamsOf } from './route-params.ts';

export function calls({ navigate }: Navigation, gate: Gate, either: 'GateKeeperGateDetail' | 'GateKeeperGateList') {
  navigate('GateKeeperGateDetail', { data: gate });
  navigate('GateKeeperGateManage');
  navigate(uncheckedRoute('GateKeeperGateDetail'), { anything: 1 });
  // @ts-expect-error The parameters are missing.
  navigate('GateKeeperGateDetail');
  // @ts-expect-error A part of the record is missing.
  navigate('GateKeeperGateDetail', { data: { id: 1 } });
  // @ts-expect-error The screen has no such parameter.
  navigate('GateKeeperGateManage', { gate });
  // @ts-expect-error The screen takes none.
  navigate('GateKeeperGateList', { data: gate });
  // @ts-expect-error One of the two needs parameters.
  navigate(either);
  // @ts-expect-error No route has this name.
  navigate('GateList');
  // @ts-expect-error A menu passes no parameters.
  return 'GateKeeperGateDetail' satisfies MenuRoute;
}

type Unfit<Route, Params> = Route extends unknown ? (Params extends ParamsOf<Route> ? never : Route) : never;
type UnfitAmong<Link extends NoticeLink> = Link extends unknown ? Unfit<Link['route'], Link['params']> : never;

/** The error names the routes whose screens need more than their notifications carry. */
export const notifications = (unfit: UnfitAmong<NoticeLink>): never => unfit;
