import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BLOOD_GROUP_URL } from '../../protocol/facilities/directory.ts';
import { VENDOR_DELETE_URL, VENDOR_LIST_URL, VENDOR_SAVE_URL } from '../../protocol/facilities/vendors.ts';
import { bloodGroups, MemberBloodGroups } from '../account/blood-groups.ts';
import { Memberships, Societies } from '../core/society/records.ts';
import { openSociety } from './facilities.testing.ts';

test('a vendor with a mobile number has a membership for as long as an entry has that number', async () => {
  const { db, as, make, chair } = openSociety();
  const rita = make.person({ contact: '9400000001' });
  const members = () => db.findAll(Memberships, { role: 'vendor' }).map(one => [one.contact, one.person_id]);
  for (const [name, contact] of [
    ['Landline', '08025550100'],
    ['Paints', '919400000001'],
    ['Pests', '9400000001'],
  ])
    await as(chair, VENDOR_SAVE_URL, { category_id: 1, name, contact });
  assert.deepEqual(members(), [['9400000001', rita.id]]);

  const [, paints, pests] = (await as(chair, VENDOR_LIST_URL)).data;
  await as(chair, VENDOR_DELETE_URL, paints);
  assert.deepEqual(members(), [['9400000001', rita.id]]);
  // Rita moves her login to a new number, and the directory still has the old one.
  db.run`update memberships set contact = '9400000009' where role = 'vendor'`;
  await as(chair, VENDOR_SAVE_URL, { ...pests, description: 'Termites too' });
  assert.deepEqual(members(), [['9400000009', rita.id]]);
  // A new number keeps the membership, and with it the complaints that are theirs to see to.
  const { id } = db.find(Memberships, { role: 'vendor' })!;
  await as(chair, VENDOR_SAVE_URL, { ...pests, contact: '9400000002' });
  assert.deepEqual([members(), db.get(Memberships, id).person_id], [[['9400000002', null]], null]);
  await as(chair, VENDOR_DELETE_URL, pests);
  assert.deepEqual(members(), []);
});

test('blood groups are found by group, name or unit, and hidden numbers stay hidden', async () => {
  const { db, as, society, chair, ravi, meera } = openSociety();
  for (const [member, name] of [
    [ravi, 'O-'],
    [ravi, 'B+'],
    [meera, 'AB+'],
  ] as const)
    db.insert(MemberBloodGroups, {
      membership_id: member.id,
      blood_group_id: bloodGroups.find(group => group.name === name)!.id,
    });
  for (const [search, expected] of [
    ['', ['B+,O-', 'AB+']],
    ['b+', ['B+,O-']],
    ['AB', ['AB+']],
    ['mee', ['AB+']],
    ['A 101', ['B+,O-']],
    ['a-101', ['B+,O-']],
  ] as const) {
    const { data } = await as(meera, BLOOD_GROUP_URL, { search });
    assert.deepEqual(
      data.map(({ blood_group }) => blood_group),
      expected,
    );
  }
  db.update(Societies, society.id, { contact_hide: 0 });
  assert.equal((await as(meera, BLOOD_GROUP_URL)).data[0].contact, '');
  assert.equal((await as(chair, BLOOD_GROUP_URL)).data[0].contact, ravi.contact);
});
