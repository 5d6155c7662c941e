import assert from 'node:assert/strict';
import { test } from 'node:test';
import * as profiles from '../../protocol/account/profiles.ts';
import { POLL_SAVE_URL } from '../../protocol/community/polls.ts';
import type { Endpoint } from '../../protocol/endpoint.ts';
import { PROPERTY_BOOKING_STATUS_UPDATE_URL } from '../../protocol/facilities/bookings.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import * as guards from '../../protocol/security/gatekeepers.ts';
import * as staff from '../../protocol/security/staff.ts';
import * as vehicles from '../../protocol/security/vehicles.ts';
import * as visitors from '../../protocol/security/visitors.ts';
import * as access from '../../protocol/society/access.ts';
import * as committee from '../../protocol/society/committee.ts';
import * as members from '../../protocol/society/members.ts';
import * as societies from '../../protocol/society/societies.ts';
import * as wings from '../../protocol/society/wings.ts';
import * as workers from '../../protocol/staffapps/profile.ts';
import { schema } from '../core/database/schema.ts';
import { nameOf } from '../core/database/sql.ts';
import { handlers } from '../core/requests/answer.ts';
import { versionOf } from '../core/requests/versions.ts';
import { Memberships, Societies, Wings } from '../core/society/records.ts';
import { emptyRole } from '../society/access.fixture.ts';
import { checkOldForm } from '../testing-forms.ts';
import { callersOf, linesOf, probe, tokensOf } from './probe.ts';
import { openWorld } from './world.ts';

type Values = Record<string, unknown>;
type Form = {
  /** Whose form it is; the committee's where nothing is said. */
  as?: 'user' | 'worker' | 'vendor';
  open: Endpoint;
  save: Endpoint;
  changes: Values;
  /** Asks for the record, and tells it from others in the response. */
  of?: Values;
  /** What the form makes of the record, and of its values to post them. */
  read?: (record: Values) => Values;
  post?: (values: Values) => Values;
};

const world = openWorld();
const { db, request } = world.server;
const { resident, landlord, unit, wing, society } = world.own;
const tokens = tokensOf(world);
// A society can be set up again while one of its wings is unfinished.
db.insert(Wings, { society_id: society.id, name: 'New' });
db.update(Societies, society.id, { state_id: 27 });

const withMap = {
  read: ({ data, permission, gatekeeper_settings, ...record }: Values) => ({
    ...record,
    ...JSON.parse(String(gatekeeper_settings ?? data ?? (permission as Values).data)),
  }),
  post: (values: Values) => ({ ...values, permission: values }),
};
const staffForm = {
  changes: { first_name: 'Lata', last_name: 'Jadhav', email: 'lata@example.com', address: 'Aundh', notes: 'Mornings' },
  post: ({ designation_id, ...values }: Values) => ({
    ...values,
    designation_id: String(designation_id).split(',').filter(Boolean),
  }),
} as const;
const vehicleForm = {
  save: vehicles.VEHICLE_SAVE_URL,
  post: ({ vt_id, ...values }: Values) => ({ ...values, vehicle_type: vt_id }),
};

/** The forms about people, the society and security. The other areas have an `edits.test.ts` of their own. */
const forms: Record<string, Form> = {
  'a member': {
    open: members.MEMBER_DETAILES_URL,
    of: { id: resident.id },
    save: members.MEMBER_SAVE_URL,
    changes: {
      last_name: 'Mehta',
      contact: '9700000001',
      email: 'mehta@example.com',
      member_count: 5,
      child_member_count: 3,
      address: '14 Lake Road',
      billing_name: 'Mehta & Sons',
      billing_email: 'bills@example.com',
      billing_mobile: '9700000002',
      billing_address: '15 Lake Road',
      sq_feet: 850.5,
      gst_number: '27ABCDE',
      contact2: '9700000003',
      business_type: 'Bakery',
      work: 'Baker',
    },
  },
  'a past member': {
    open: members.MEMBERHISTORY_LIST_URL,
    of: { unit_id: unit.id },
    save: members.MEMBERHISTORY_SAVE_URL,
    changes: {
      unit_status_id: members.memberType.tenant,
      first_name: 'Omar',
      last_name: 'Shaikh',
      contact: '9700000001',
      email: 'omar@example.com',
      start_date: '2020-01-31',
      end_date: '2020-12-31',
      member_count: 7,
    },
  },
  'a committee member': {
    open: committee.ADMIN_USER_LIST_URL,
    of: { id: db.find(Memberships, { role: 'admin', person_id: landlord.person_id })!.id },
    save: committee.ADMIN_USER_SAVE_URL,
    changes: { last_name: 'Mehta', contact: '9700000001', email: 'mehta@example.com', permission_wing_id: 0 },
    post: values => ({ ...values, status: committee.adminSaveMode.person }),
  },
  'a role': {
    open: access.PERMISSION_LIST_URL,
    of: { id: world.own.get(emptyRole) },
    save: access.PERMISSION_ROLE_SAVE_URL,
    changes: { name: 'Auditor', [`md${adminMay.seeBills}`]: 1 },
    ...withMap,
  },
  "the tenants' permissions": {
    open: access.PERMISSION_LIST_URL,
    of: { name: 'Tenant' },
    save: access.PERMISSION_SAVE_URL,
    changes: { [`md${residentMay.seeBooks}`]: 0, [`md${residentMay.seePolls}`]: 0 },
    ...withMap,
    post: values => ({ unit_status_id: values.id, ...withMap.post(values) }),
  },
  'the society': {
    open: societies.APARTMENT_DETAILS_URL,
    save: societies.APARTMENT_UPDATE_URL,
    changes: {
      name: 'Blue Meadows',
      address: '14 Lake Road',
      billing_name: 'Blue Meadows Ltd',
      billing_email: 'bills@example.com',
      billing_mobile: '9700000002',
      billing_address: '15 Lake Road',
      gst_number: '27ABCDE',
      register_no: 'PN 7',
    },
  },
  'an unfinished society': {
    open: wings.WINGS_LISTS_URL,
    of: { code: society.code },
    save: societies.SOCIETY_SAVE_URL,
    changes: { name: 'Blue Meadows', type: 3, total_wings: 5, address: '14 Lake Road', state_id: 24 },
    post: values => ({ ...values, app_name: values.name, selectedState: [values.state_id] }),
  },
  'a wing': {
    open: wings.WINGS_LISTS_URL,
    of: { id: wing.id },
    save: wings.WINGS_SAVE_URL,
    changes: { name: 'Tower', number_format: 2 },
    post: values => ({ ...values, step1: true }),
  },
  'a guard': {
    open: guards.GATE_KEEPER_USER_LIST_URL,
    save: guards.GATE_KEEPER_USER_SAVE_URL,
    changes: { last_name: 'More', contact: '9700000001', email: 'more@example.com', notes: 'Nights' },
  },
  'a staff member': { open: staff.STAFF_USER_LIST_URL, save: staff.STAFF_USER_SAVE_URL, ...staffForm },
  'a daily helper': { as: 'user', open: staff.STAFF_USER_LIST_URL, save: staff.STAFF_USER_SAVE_URL, ...staffForm },
  "a worker's profile": { as: 'worker', open: workers.PROFILE_URL, save: workers.PROFILE_SAVE_URL, ...staffForm },
  "a vendor's profile": { as: 'vendor', open: workers.PROFILE_URL, save: workers.PROFILE_SAVE_URL, ...staffForm },
  "a unit's vehicle": {
    open: vehicles.VEHICLE_UNIT_LIST_URL,
    of: { unit_id: unit.id },
    changes: { number: 'MH12ZZ9999', vt_id: 3, note: 'Blue', parking_allotment: 'P 7' },
    ...vehicleForm,
  },
  "a resident's vehicle": {
    as: 'user',
    open: vehicles.MY_VEHICLE_LIST_URL,
    changes: { number: 'MH12ZZ9999', vt_id: 3 },
    ...vehicleForm,
  },
  'gate settings': {
    as: 'user',
    open: visitors.VISITOR_SETTINGS_GET_URL,
    save: visitors.VISITOR_SETTINGS_SAVE_URL,
    changes: { md1: 0, md2: 0 },
    ...withMap,
  },
  "a member's profile": {
    as: 'user',
    open: profiles.PROFILE_URL,
    save: profiles.PROFILE_SAVE_URL,
    changes: { first_name: 'Kavya', gst_number: '27ABCDE', work: 'Baker', member_count: 5, blood_group: [7] },
  },
  "a person's profile": {
    as: 'user',
    open: profiles.PERSONAL_PROFILE_URL,
    save: profiles.PERSONAL_PROFILE_SAVE_URL,
    changes: { first_name: 'Kavya', last_name: 'Mehta', email: 'mehta@example.com' },
  },
};

/** The first record of a response with a `version` and these values, at any depth. */
function recordIn(data: unknown, of: Values): Values | undefined {
  if (!data || typeof data !== 'object') return undefined;
  const record = data as Values;
  if ('version' in record && Object.keys(of).every(key => record[key] === of[key])) return record;
  for (const value of Object.values(record)) {
    const found = recordIn(value, of);
    if (found) return found;
  }
}

const same = (values: Values) => values;

for (const [name, { as = 'admin', open, save, changes, of = {}, read = same, post = same }] of Object.entries(forms))
  test(`an old form of ${name} undoes nothing`, async () => {
    const send = (endpoint: Endpoint, fields: object) =>
      request(as, endpoint, fields, { token: tokens[as][endpoint.by === 'person' ? 'person' : 'member'] });
    const opened = async () => {
      const { image: _image, id_image: _card, ...record } = recordIn(await send(open, of), of)!;
      return read(record);
    };
    const saved = (form: Values) => send(save, post(form));
    await world.temporarily(async () => {
      // The fixtures' values are not all as a form would have stored them.
      await saved(await opened());
      await checkOldForm(opened, saved, changes);
    });
  });

test('a request that stores a text in place of another one keeps what its user has not changed', async () => {
  // Phones, not people, write into the sessions.
  const tables = [...schema.tables.values()].filter(({ name }) => name !== 'sessions');
  const texts = () =>
    new Map(
      tables.flatMap(table =>
        db.all<Values>`select rowid as row, * from ${nameOf(table)}`.flatMap(({ row, ...values }) =>
          Object.entries(values).map(([column, value]) => [`${table.name} ${String(row)} ${column}`, value] as const),
        ),
      ),
    );
  const forgetful = new Set<string>();
  // A poll that nobody has voted in is still stored as a whole, and the form of a cancellation begins blank.
  const whole: unknown[] = [POLL_SAVE_URL, PROPERTY_BOOKING_STATUS_UPDATE_URL];
  for (const handler of handlers.filter(({ method, endpoint }) => method === 'POST' && !whole.includes(endpoint)))
    for (const token of callersOf(handler, tokens))
      for (const { sample } of linesOf(handler)) {
        const body = sample?.(world.own) ?? {};
        /** The texts of the request that replace others. */
        const replaced = (version?: string) =>
          world.temporarily(async () => {
            const before = texts();
            await probe(world, handler, { ...body, version }, token);
            return [...texts()].filter(
              ([place, value]) =>
                before.has(place) &&
                // The server's own date, which can be that of the request's payment.
                !place.endsWith(' overdue_on') &&
                before.get(place) !== value &&
                typeof value === 'string' &&
                value.length > 2 &&
                JSON.stringify(body).includes(JSON.stringify(value)),
            );
          });
        const changes = await replaced();
        if (!changes.length) continue;
        // With this `version` the form has been opened with these texts, so nobody has changed them.
        const opened = Object.fromEntries(changes.map(([place, value]) => [place.split(' ')[2], value]));
        for (const [place] of await replaced(versionOf({ ...body, ...opened })))
          forgetful.add(`${handler.path} ${place}`);
      }
  assert.deepEqual([...forgetful], []);
});
