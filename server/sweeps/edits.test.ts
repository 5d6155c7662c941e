import assert from 'node:assert/strict';
import { test } from 'node:test';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import * as profiles from '../../protocol/account/profiles.ts';
import type { Endpoint } from '../../protocol/endpoint.ts';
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
import { Wings } from '../core/society/records.ts';
import { emptyRole } from '../society/access.fixture.ts';
import { tokensOf } from './probe.ts';
import { openWorld } from './world.ts';

// Two people open the same form, each changes something else, and both save. Both changes must stand.

type Values = Record<string, unknown>;
type Form = {
  /** Whose form it is; the committee's where nothing is said. */
  as?: 'user' | 'worker' | 'vendor';
  open: Endpoint;
  save: Endpoint;
  changes: readonly [Values, Values];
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

const withMap = {
  read: ({ data, permission, gatekeeper_settings, ...record }: Values) => ({
    ...record,
    ...JSON.parse(String(gatekeeper_settings ?? data ?? (permission as Values).data)),
  }),
  post: (values: Values) => ({ ...values, permission: values }),
};
const staffForm = {
  changes: [{ last_name: 'Jadhav' }, { notes: 'Mornings' }],
  post: ({ designation_id, ...values }: Values) => ({
    ...values,
    designation_id: String(designation_id).split(',').filter(Boolean),
  }),
} as const;
const vehicleForm = {
  save: vehicles.VEHICLE_SAVE_URL,
  post: ({ vt_id, ...values }: Values) => ({ ...values, vehicle_type: vt_id }),
};

/** Every form that edits a stored record, but for those about money: `checkOldForm` tries each of their fields. */
const forms: Record<string, Form> = {
  'a member': {
    open: members.MEMBER_DETAILES_URL,
    of: { id: resident.id },
    save: members.MEMBER_SAVE_URL,
    changes: [{ sq_feet: 850.5 }, { gst_number: '27ABCDE' }],
  },
  'a past member': {
    open: members.MEMBERHISTORY_LIST_URL,
    of: { unit_id: unit.id },
    save: members.MEMBERHISTORY_SAVE_URL,
    changes: [{ last_name: 'Shaikh' }, { end_date: '2020-12-31' }],
  },
  'a committee member': {
    open: committee.ADMIN_USER_LIST_URL,
    of: { contact: landlord.contact },
    save: committee.ADMIN_USER_SAVE_URL,
    changes: [{ last_name: 'Mehta' }, { permission_wing_id: 0 }],
    post: values => ({ ...values, status: committee.adminSaveMode.person }),
  },
  'a role': {
    open: access.PERMISSION_LIST_URL,
    of: { id: world.own.get(emptyRole) },
    save: access.PERMISSION_ROLE_SAVE_URL,
    changes: [{ name: 'Auditor' }, { [`md${adminMay.seeBills}`]: 1 }],
    ...withMap,
  },
  "the tenants' permissions": {
    open: access.PERMISSION_LIST_URL,
    of: { name: 'Tenant' },
    save: access.PERMISSION_SAVE_URL,
    changes: [{ [`md${residentMay.seeBooks}`]: 0 }, { [`md${residentMay.seePolls}`]: 0 }],
    ...withMap,
    post: values => ({ unit_status_id: values.id, ...withMap.post(values) }),
  },
  'the society': {
    open: societies.APARTMENT_DETAILS_URL,
    save: societies.APARTMENT_UPDATE_URL,
    changes: [{ address: '14 Lake Road' }, { gst_number: '27ABCDE' }],
  },
  'an unfinished society': {
    open: wings.WINGS_LISTS_URL,
    of: { code: society.code },
    save: societies.SOCIETY_SAVE_URL,
    changes: [{ address: '14 Lake Road' }, { name: 'Blue Meadows' }],
    post: values => ({ ...values, app_name: values.name, selectedState: [27] }),
  },
  'a wing': {
    open: wings.WINGS_LISTS_URL,
    of: { id: wing.id },
    save: wings.WINGS_SAVE_URL,
    changes: [{ name: 'Tower' }, { number_format: 2 }],
    post: values => ({ ...values, step1: true }),
  },
  'a guard': {
    open: guards.GATE_KEEPER_USER_LIST_URL,
    save: guards.GATE_KEEPER_USER_SAVE_URL,
    changes: [{ last_name: 'More' }, { notes: 'Nights' }],
  },
  'a staff member': { open: staff.STAFF_USER_LIST_URL, save: staff.STAFF_USER_SAVE_URL, ...staffForm },
  'a daily helper': { as: 'user', open: staff.STAFF_USER_LIST_URL, save: staff.STAFF_USER_SAVE_URL, ...staffForm },
  "a worker's profile": { as: 'worker', open: workers.PROFILE_URL, save: workers.PROFILE_SAVE_URL, ...staffForm },
  "a vendor's profile": { as: 'vendor', open: workers.PROFILE_URL, save: workers.PROFILE_SAVE_URL, ...staffForm },
  "a unit's vehicle": {
    open: vehicles.VEHICLE_UNIT_LIST_URL,
    of: { unit_id: unit.id },
    changes: [{ note: 'Blue' }, { parking_allotment: 'P 7' }],
    ...vehicleForm,
  },
  "a resident's vehicle": {
    as: 'user',
    open: vehicles.MY_VEHICLE_LIST_URL,
    changes: [{ number: 'MH12ZZ9999' }, { vt_id: 3 }],
    ...vehicleForm,
  },
  'gate settings': {
    as: 'user',
    open: visitors.VISITOR_SETTINGS_GET_URL,
    save: visitors.VISITOR_SETTINGS_SAVE_URL,
    changes: [{ md1: 0 }, { md2: 0 }],
    ...withMap,
  },
  "a member's profile": {
    as: 'user',
    open: profiles.PROFILE_URL,
    save: profiles.PROFILE_SAVE_URL,
    changes: [{ work: 'Baker' }, { blood_group: [7] }],
  },
  "a person's profile": {
    as: 'user',
    open: profiles.PERSONAL_PROFILE_URL,
    save: profiles.PERSONAL_PROFILE_SAVE_URL,
    changes: [{ last_name: 'Mehta' }, { email: 'mehta@example.com' }],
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
  test(`two people keep what each has changed of ${name}`, async () => {
    const send = (endpoint: Endpoint, fields: object) =>
      request(as, endpoint, fields, { token: tokens[as][endpoint.by === 'person' ? 'person' : 'member'] });
    const opened = async () => {
      const { image: _image, id_image: _card, ...record } = recordIn(await send(open, of), of)!;
      return read(record);
    };
    /** The record after both changes. In turns, the second person opens the form only after the first has saved. */
    const changed = (inTurns: boolean) =>
      world.temporarily(async () => {
        // The fixtures' values are not all as a form would have stored them.
        await send(save, post(await opened()));
        const before = await opened();
        await send(save, post({ ...before, ...changes[0] }));
        const between = await opened();
        assert.notDeepEqual(between, before);
        await send(save, post({ ...(inTurns ? between : before), ...changes[1] }));
        const after = await opened();
        assert.notDeepEqual(after, between);
        return after;
      });
    assert.deepEqual(await changed(false), await changed(true));
  });
