import {
  BLOOD_GROUP_URL,
  NUMBER_DIRECTORY_DELETE_URL,
  NUMBER_DIRECTORY_LIST_URL,
  NUMBER_DIRECTORY_SAVE_URL,
  type BloodGroupEntry,
  type EmergencyNumber,
} from '../../protocol/facilities/directory.ts';
import { bloodGroups } from '../account/blood-groups.ts';
import { anyOf, sql, when } from '../core/database/sql.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { required, text } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { andInOwnWing, isActiveResident } from '../core/society/occupancy.ts';
import { isFound, numberColumns } from '../society/residents.ts';
import { EmergencyNumbers, nothingFound, readDialled, toDelete, toSave, toSee } from './directory-records.ts';

for (const role of ['admin', 'user', 'visitor'] as const)
  answer(role, NUMBER_DIRECTORY_LIST_URL, toSee[role], ({ db, society, body }) => {
    const search = text(body.search, 'Search');
    const data = db.all<EmergencyNumber>`
      select id, name, number from emergency_numbers
      where society_id = ${society.id} and instr(lower(name || ' ' || number), lower(${search}))
      order by name collate nocase, id`.map(entry =>
      role === 'admin' ? withVersion(entry, ['name', 'number']) : entry,
    );
    return { total: data.length, data, message: search ? nothingFound : 'No emergency numbers have been added yet.' };
  });

answer('admin', NUMBER_DIRECTORY_SAVE_URL, toSave, call => {
  const { db, society, body } = call;
  const before = edited(call, EmergencyNumbers, toSave.permission);
  const values = { name: required(body.name, 'Name', 100), number: readDialled(body.number, 'Number') };
  if (before) db.update(EmergencyNumbers, before.id, edits(call, before, values));
  else db.insert(EmergencyNumbers, { society_id: society.id, ...values });
  return { message: before ? 'Number saved.' : 'Number added.' };
});

answer('admin', NUMBER_DIRECTORY_DELETE_URL, toDelete, call => {
  call.db.delete(EmergencyNumbers, own(call, EmergencyNumbers, call.body.id).id);
  return { message: 'Number deleted.' };
});

/** "B+" and "B" are taken for blood groups: as plain text they would also find "AB+", and every name with a "b". */
function bloodSearch(viewer: Pick<MemberCall, 'society' | 'member'>, search: string) {
  const typed = search.replaceAll(' ', '').toUpperCase();
  const ids = bloodGroups.filter(({ name }) => name === typed || name.slice(0, -1) === typed).map(({ id }) => id);
  return ids.length ? sql`having max(blood_group_id in ${anyOf(ids)})` : sql`having ${isFound(viewer, search)}`;
}

const groupNames = JSON.stringify(Object.fromEntries(bloodGroups.map(({ id, name }) => [id, name])));

for (const role of ['admin', 'user'] as const)
  answer(role, BLOOD_GROUP_URL, toSee[role], ({ db, society, member, body }) => {
    const search = text(body.search, 'Search');
    const data = db.all<BloodGroupEntry>`
      select wings.name || ' ' || units.number as flat_number, first_name, last_name,
        group_concat(${groupNames} ->> ('$.' || blood_group_id) order by blood_group_id) as blood_group,
        ${numberColumns({ society, member })}
      from memberships join member_blood_groups on membership_id = memberships.id
        join units on units.id = unit_id join wings on wings.id = wing_id
      where memberships.society_id = ${society.id} and ${isActiveResident} ${andInOwnWing(member)}
      group by memberships.id ${when(search, bloodSearch({ society, member }, search))}
      order by wings.id, floor, position, unit_status_id`;
    const message = search ? nothingFound : 'No member has entered a blood group in their profile yet.';
    return { total: data.length, data, message };
  });
