import { householdOf, isActiveResident } from '../core/society/occupancy.ts';
import type { Demo } from '../scenarios/demo.ts';
import { Vehicles } from './vehicle-records.ts';

/** The types of one household's vehicles. */
const households = [[1, 3], [3], [1], [], [1, 2, 3], [2], [1, 1], [3, 2], [], [1, 3], [4]];

export default function vehicles({ db, members }: Demo) {
  const homes = db.all<{ society_id: number; unit_id: number }>`
    select distinct society_id, unit_id from memberships where ${isActiveResident} order by unit_id`;
  let count = 0;
  const add = (home: (typeof homes)[number], vt_id: number, given?: string) => {
    count++;
    const number =
      given ??
      `MH${count % 4 ? 12 : 14}${'ABDFGHJKLPR'[count % 11]}${'CEMNSTZ'[count % 7]}${1000 + ((count * 3571) % 9000)}`;
    const parking_allotment = vt_id === 1 ? `P-${count}` : '';
    const resident_id = householdOf(db, home.unit_id)!.id;
    db.insert(Vehicles, { ...home, resident_id, vt_id, number, plate: number, parking_allotment });
  };
  homes.forEach((home, index) => {
    if (home.unit_id !== members.owner.unit_id)
      return households[index % households.length].forEach(type => add(home, type));
    add(home, 1, 'MH12AR2024');
    add(home, 3, 'MH12KT5150');
  });
}
