import { completeMap, permissionIds } from '../../protocol/permissions.ts';
import {
  MEMBER_LIST_URL,
  MEMBER_SAVE_URL,
  MEMBER_UPDATE_STATUS,
  MEMBERHISTORY_LIST_URL,
  memberType,
  type MemberRegister,
} from '../../protocol/society/members.ts';
import { unitStatus } from '../../protocol/units.ts';
import { AdminRoles, Memberships, Units, type Membership, type Society } from '../core/society/records.ts';
import { testServer } from '../testing.ts';

/** Wing A has a home, a rented one, another home and a closed unit; wing B has two homes. */
export function setUpRegister(given: Partial<Society> = {}) {
  const server = testServer({ clock: () => new Date('2026-12-26T18:30:05+05:30') });
  const { db, request, society, wing, unitsOf, member, person, admin, enter } = server;
  const home = society(given);
  const [a, b] = [wing(home, { name: 'A', floors: 1, units: 4 }), wing(home, { name: 'B', floors: 1, units: 2 })];
  const [a101, a102, a103, a104] = unitsOf(a).map(({ id }) => id);
  const [b101, b102] = unitsOf(b).map(({ id }) => id);
  db.update(Units, a102, { status: unitStatus.rented });
  db.update(Units, a104, { status: unitStatus.closed });
  const lives = (unit_id: number, first_name: string, more: Partial<Membership> = {}) =>
    member(home, 'user', { person: person({ first_name }), unit_id, unit_status_id: memberType.owner, ...more });
  const token = enter(admin(home));
  /** A committee member who may do only this, in one wing where one is given. */
  const committee = (ids: readonly number[], permission_wing_id = 0) => {
    const data = JSON.stringify(completeMap(permissionIds.admin, completeMap(ids, 1)));
    const permission_id = db.insert(AdminRoles, { society_id: home.id, name: 'Some', data });
    return enter(admin(home, { permission_id, permission_wing_id }));
  };
  const stored = (id: number) => db.find(Memberships, { id })!;
  const save = (fields: object, as = token) => request('admin', MEMBER_SAVE_URL, fields, { token: as });
  const decide = (id: number, status: number, as = token) =>
    request('admin', MEMBER_UPDATE_STATUS, { id, status }, { token: as });
  const listed = async (fields: object, as = token) =>
    (await request('admin', MEMBER_LIST_URL, fields, { token: as })) as MemberRegister;
  const history = async (unit_id: number) =>
    (await request('admin', MEMBERHISTORY_LIST_URL, { unit_id }, { token })).data.users;
  const units = { a101, a102, a103, a104, b101, b102 };
  return { ...server, ...units, home, a, b, lives, token, committee, stored, save, decide, listed, history };
}
