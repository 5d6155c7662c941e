import { tap, type openJourney } from './browser.ts';

/** A society with the units 101 and 102. Its chair and Ravi, who owns 101, each have the Interaction menu open. */
export async function committeeAndResident({ phoneOf, ...make }: Awaited<ReturnType<typeof openJourney>>) {
  const society = make.society();
  const [unit] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 2 }));
  const [chair, owner] = [make.person(), make.person({ first_name: 'Ravi' })];
  make.admin(society, { person: chair });
  make.member(society, 'user', { person: owner, unit_id: unit.id, unit_status_id: 1 });
  const [committee, resident] = await Promise.all(
    [chair, owner].map(async person => {
      const page = await phoneOf(person);
      await tap(page, /^Green Meadows/, /^Interaction/);
      return page;
    }),
  );
  return { committee, resident };
}
