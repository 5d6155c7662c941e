import assert from 'node:assert/strict';
import { test } from 'node:test';
import { GLOBAL_SEARCH_URL } from '../../protocol/facilities/search.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { AdminRoles, MemberPermissions, Societies, type Membership } from '../core/society/records.ts';
import { Visitors, VisitorVehicles } from '../gatekeeper/visitor-records.ts';
import { Vehicles } from '../security/vehicle-records.ts';
import { openSociety } from './facilities.testing.ts';

test('the search shows each person what they may see in their own societies', async () => {
  const { db, as, make, society, chair, ravi, meera } = openSociety();
  const home = { society_id: society.id, unit_id: ravi.unit_id! };
  db.insert(Vehicles, { ...home, number: 'MH 12 AB 1234', plate: 'MH12AB1234' });
  const visitor_id = db.insert(Visitors, { ...home, host_id: ravi.id, name: 'Sam', created_at: make.now() });
  db.insert(VisitorVehicles, { visitor_id, vt_id: 1, number: 'MH 12 ZZ 9', plate: 'MH12ZZ9' });
  const applicant = make.member(society, 'user', { person: make.person(), status: memberStatus.waiting });
  const otherWing = make.wing(society, { name: 'B', floors: 1, units: 1 });
  const withRights = (data: string) =>
    make.admin(society, { permission_id: db.insert(AdminRoles, { society_id: society.id, name: data, data }) });

  const found = async (member: Membership, search: string) =>
    (await as(member, GLOBAL_SEARCH_URL, { search })).data
      .map(row => `${row.first_name}${row.contact && ' ☎'}${row.vehicle.length ? ' 🚗' : ''}`)
      .join();
  for (const [member, search, expected] of [
    [chair, 'a101', 'Ravi ☎ 🚗,Sam 🚗'],
    [chair, 'mh-12', 'Ravi ☎ 🚗,Sam 🚗'],
    [chair, 'A 101 Ravi', 'Ravi ☎ 🚗'],
    [chair, '%', ''],
    [withRights('{"md143":1,"md75":1}'), 'a101', 'Ravi ☎ 🚗'],
    [withRights('{"md174":1}'), 'a101', 'Sam 🚗'],
    [ravi, 'sam', 'Sam 🚗'],
    [meera, 'mh 12', 'Ravi ☎ 🚗'],
    [applicant, 'ravi', ''],
    [make.admin(make.society()), 'ravi', ''],
    [make.admin(society, { permission_wing_id: otherWing.id }), 'a101', ''],
  ] as const)
    assert.equal(await found(member, search), expected, search);

  db.update(Societies, society.id, { contact_hide: 0 });
  const rights = db.insert(MemberPermissions, { society_id: society.id, unit_status_id: 1, data: '{"md1":1}' });
  assert.deepEqual([await found(meera, 'ravi'), await found(meera, 'mh12')], ['Ravi', '']);
  db.update(MemberPermissions, rights, { data: '{}' });
  assert.equal(await found(meera, 'ravi'), '');
});
