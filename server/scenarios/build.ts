import type { Role } from '../../protocol/endpoint.ts';
import { unlimitedRole } from '../../protocol/society/access.ts';
import { societyType } from '../../protocol/society/societies.ts';
import { numberUnits, readWing } from '../../protocol/units.ts';
import { hashSync, type Hash } from '../core/requests/hashing.ts';
import type { Server } from '../core/requests/server.ts';
import { openSession } from '../core/requests/sessions.ts';
import {
  Memberships,
  People,
  Societies,
  Units,
  Wings,
  type Membership,
  type Person,
  type Society,
  type UnitRow,
  type WingRow,
} from '../core/society/records.ts';

export type WingShape = { name: string; floors: number; units: number; format?: number };

const hashes = new Map<string, string>();

/** Hashing is slow on purpose, so demos and tests hash each password once. */
export const cachedHash: Hash = (password, salt = 'scenario') => {
  const key = `${salt}.${password}`;
  if (!hashes.has(key)) hashes.set(key, hashSync(password, salt));
  return hashes.get(key)!;
};

/** Inserts the core's records for a demo or a test. A feature's own records are made by its `x.fixture.ts`. */
export function builder({ db, now }: Pick<Server, 'db' | 'now'>) {
  let count = db.value<number>`select count(*) from people`!;

  const society = (given: Partial<Society> = {}) => {
    const code = given.code ?? String(100_000 + db.value<number>`select count(*) from societies`!);
    const record = { name: 'Green Meadows', type: societyType.building, address: '12 Lake Road, Pune', ...given, code };
    return db.get(Societies, db.insert(Societies, record));
  };

  const wing = ({ id: society_id, type }: Society, { name, floors, units, format = 1 }: WingShape) => {
    const shape = {
      name,
      total_floor: floors,
      max_unit_per_floor: units,
      number_format: format,
      is_setup: 1,
      is_custom: 0,
    };
    const id = db.insert(Wings, { society_id, ...shape });
    const numbered = numberUnits(readWing(shape), type === societyType.rowHouses ? 'row' : 'building');
    numbered.floor_info.forEach((row, floor) =>
      row.forEach(({ number, status }, position) =>
        db.insert(Units, { society_id, wing_id: id, floor, position, number: String(number), status }),
      ),
    );
    return db.get(Wings, id);
  };

  const unitsOf = (of: WingRow) =>
    db.all<UnitRow>`select * from units where wing_id = ${of.id} order by floor, position`;

  /** A person with a login and a verified number. */
  const person = ({ password = 'secret', ...given }: Partial<Person> = {}) => {
    const contact = given.contact ?? String(9_800_000_000 + ++count);
    const record = { first_name: 'Asha', last_name: 'Rao', email: '', is_verified: 1, created_at: now(), ...given };
    return db.get(People, db.insert(People, { ...record, contact, password: cachedHash(password) }));
  };

  const member = ({ id: society_id }: Society, role: Role, given: Partial<Membership> & { person?: Person } = {}) => {
    const { person: owner, ...more } = given;
    const names =
      owner && (({ first_name, last_name, contact, email }) => ({ first_name, last_name, contact, email }))(owner);
    const record = {
      society_id,
      role,
      person_id: owner?.id ?? null,
      last_login: owner ? now() : '',
      created_at: now(),
      has_seen_intro: 1,
      ...names,
      ...more,
    };
    return db.get(Memberships, db.insert(Memberships, record));
  };

  const admin = (of: Society, given: Parameters<typeof member>[2] = {}) =>
    member(of, 'admin', { permission_id: unlimitedRole, person: person(), ...given });

  /** Both return a session's token: inside a membership, and of a person outside of any society. */
  const enter = ({ id: membership_id, person_id }: Membership) =>
    openSession(db, { person_id: person_id!, membership_id }, now());
  const signIn = ({ id: person_id }: Pick<Person, 'id'>, app_token = '') =>
    openSession(db, { person_id, app_token }, now());

  return { society, wing, unitsOf, person, member, admin, enter, signIn };
}
export type Builder = ReturnType<typeof builder>;
