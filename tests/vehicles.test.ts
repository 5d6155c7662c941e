import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { Gates } from '../server/security/gate-records.ts';
import { Vehicles } from '../server/security/vehicle-records.ts';
import { fill, openJourney, sees, tap, tapOn } from './browser.ts';

const { db, phoneOf, close, ...make } = await openJourney();
after(close);

const numberField = 'Vehicle Number (Ex. AB12CD1234)';

test('a resident adds a vehicle, the guard finds its owner by a part of its number, and the committee adds another', async () => {
  const society = make.society({ name: 'Green Meadows' });
  const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 3 }));
  const [asha, ganesh, ravi] = ['Asha', 'Ganesh', 'Ravi'].map(first_name => make.person({ first_name, last_name: '' }));
  db.insert(Gates, { society_id: society.id, name: 'Main gate' });
  make.admin(society, { person: asha });
  make.member(society, 'visitor', { person: ganesh });
  make.member(society, 'user', { person: ravi, unit_id: flat.id, unit_status_id: 1 });
  const openVehicles = async (person: typeof asha) => {
    const page = await phoneOf(person);
    await tap(page, /^Green Meadows/);
    if (person === ganesh) {
      await tap(page, /^I am at/);
      await tapOn(page.getByRole('radio', { name: 'Main gate' }));
    }
    await tap(page, 'Vehicles');
    return page;
  };

  const resident = await openVehicles(ravi);
  await tap(resident, 'Add');
  await sees(resident, 'No vehicles yet.');
  await tap(resident, 'Add', 'Type: Car');
  await tapOn(resident.getByRole('radio', { name: 'Scooter' }));
  await fill(resident, numberField, 'mh12ab1234');
  await tap(resident, 'Save', 'OK');
  await resident.getByRole('button', { name: 'MH12AB1234' }).waitFor();
  await tap(resident, 'Back');
  await resident.getByRole('img', { name: 'Scooter: 1' }).waitFor();

  const guard = await openVehicles(ganesh);
  await fill(guard, 'Search', 'b 123');
  await tap(guard, 'Search');
  await guard
    .getByRole('listitem')
    .filter({ hasText: /Ravi.*A 101.*Member.*MH12AB1234/ })
    .getByRole('button', { name: 'Call Ravi' })
    .waitFor();

  // The unit's row has an id too, which must not be taken for a vehicle's.
  const committee = await openVehicles(asha);
  await tap(committee, /MH12AB1234/);
  await committee.getByRole('heading', { name: 'A 101' }).waitFor();
  await tap(committee, 'Add');
  await fill(committee, numberField, 'KA01C5555');
  await fill(committee, 'Parking Allotment (optional)', 'P-7');
  await tap(committee, 'Save', 'OK', /KA01C5555.*P-7/);
  assert.equal(db.findAll(Vehicles, { unit_id: flat.id }).length, 2);
  await tap(committee, 'Delete', 'YES', 'OK');
  await committee.getByRole('heading', { name: 'Vehicles' }).waitFor();
  assert.deepEqual(
    db.findAll(Vehicles, { unit_id: flat.id }).map(({ number }) => number),
    ['MH12AB1234'],
  );
  assert.deepEqual(
    [resident, guard, committee].flatMap(page => page.faults),
    [],
  );
});
