import { roleIds, type MembershipActivation } from '../../protocol/account/memberships.ts';
import { same } from '../../protocol/values.ts';

/** A route to open, with its parameters. The server may name any route. */
export type Destination = [route: string, params?: object];

/**
 * The routes to open, in order, after entering a membership: the role app, or the sponsor or set-up that precedes it.
 */
export function destinationsAfter(response: MembershipActivation, inside?: Destination): Destination[] {
  const { error, param, data, apartment, ads } = response;
  const route = response.route ?? '';
  if (error) return [[route, { data: param }]];
  if (inside) return [[route], inside];
  if (same(data.role_id, roleIds.worker)) return [[route]];
  if (same(apartment.is_sponser, 1)) return [['SponserAds', { data: ads, navigate_name: route }]];
  const isUnfinished = !same(apartment.is_setup, 1) && same(data.role_id, roleIds.admin);
  return isUnfinished ? [['SocietyCreate', { apartment }]] : [[route]];
}
