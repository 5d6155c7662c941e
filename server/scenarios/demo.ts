import { memberStatus, memberType } from '../../protocol/society/members.ts';
import { societyType } from '../../protocol/society/societies.ts';
import { unitStatus } from '../../protocol/units.ts';
import { dayOf } from '../core/clock.ts';
import type { Work } from '../core/requests/answer.ts';
import type { Server } from '../core/requests/server.ts';
import { Units, type Society } from '../core/society/records.ts';
import { builder, type Builder, type WingShape } from './build.ts';
import { importFeatureFiles } from './find.ts';

/** What the default export of a feature's `x.demo.ts` receives. Import it as a type only: this file loads those. */
export type Demo = Work &
  ReturnType<typeof seedSocieties> & {
    make: Builder;
    /** The same work at an earlier time, or a later one for a negative number: for dates, and for a feature's functions. */
    daysAgo: (days: number) => Work;
    /** What another feature's demo has returned. It is run first if need be. */
    get: <Made>(part: DemoPart<Made>) => Made;
  };
type DemoPart<Made = unknown> = (demo: Demo) => Made;

const parts = await importFeatureFiles<{ default: DemoPart }>('demo.ts');

export const password = 'welcome';

const firstNames =
  'Aarav Meera Rohan Isha Kabir Nandini Vikram Tara Arjun Leela Farhan Sunita Joseph Kavya Harpreet'.split(' ');
const lastNames = 'Deshpande Iyer Khan Patel Fernandes Singh Banerjee Reddy Kulkarni Thomas Joshi'.split(' ');

/** Who can sign in to the demo, and as what. */
const people = [
  {
    first_name: 'Asha',
    last_name: 'Rao',
    contact: '9000000001',
    is: 'committee member, owner, and tenant in another society',
  },
  { first_name: 'Dev', last_name: 'Malhotra', contact: '9000000002', is: 'committee member of three societies' },
  { first_name: 'Nisha', last_name: 'Pillai', contact: '9000000003', is: 'resident' },
  { first_name: 'Ganesh', last_name: 'More', contact: '9000000004', is: 'gatekeeper' },
  { first_name: 'Salim', last_name: 'Shaikh', contact: '9000000005', is: 'worker' },
  { first_name: 'Rita', last_name: 'Dsouza', contact: '9000000006', is: 'vendor' },
];

const societies: [Partial<Society>, WingShape[]][] = [
  [
    {
      name: 'Green Meadows',
      type: societyType.building,
      address: '12 Lake Road, Baner, Pune',
      code: '482913',
      register_no: 'PNA/HSG/4821/2012',
      billing_name: 'Green Meadows Co-operative Housing Society',
      billing_email: 'office@greenmeadows.example',
      billing_mobile: '9000000002',
    },
    [
      { name: 'A', floors: 7, units: 4 },
      { name: 'B', floors: 12, units: 6, format: 3 },
      { name: 'C', floors: 4, units: 3, format: 2 },
    ],
  ],
  [
    { name: 'Palm Row Houses', type: societyType.rowHouses, address: 'Survey 8, Kothrud, Pune', code: '730246' },
    [
      { name: 'Rose Lane', floors: 1, units: 14 },
      { name: 'Jasmine Lane', floors: 1, units: 9, format: 2 },
    ],
  ],
  [
    { name: 'Trade Point', type: societyType.commercial, address: '5 Station Road, Pune', code: '156608' },
    [{ name: 'T', floors: 3, units: 8, format: 4 }],
  ],
];

export function describeDemo(print: (line: string) => void) {
  print(`Sign in with one of these numbers and the password "${password}":`);
  for (const { contact, first_name, is } of people) print(`  ${contact}  ${first_name}, ${is}`);
}

/** Fills an empty server with societies that look lived in. */
export function seedDemo(server: Server) {
  if (server.db.one`select id from societies`) return;
  server.transaction(work => {
    const make = builder(server);
    const made = new Map<DemoPart, unknown>();
    const demo: Demo = {
      ...work,
      ...seedSocieties(work, make),
      make,
      daysAgo(days) {
        const now = work.db.value<string>`select datetime(${work.now}, ${`${-days} days`})`!;
        return { ...work, now, today: dayOf(now) };
      },
      get<Made>(part: DemoPart<Made>) {
        if (!made.has(part)) made.set(part, part(demo));
        return made.get(part) as Made;
      },
    };
    for (const part of parts) demo.get(part.default);
  });
}

/** Returns the three societies, and the members of Green Meadows that a feature's demo is likely to need. */
function seedSocieties({ db }: Work, make: Builder) {
  const [asha, dev, nisha, ganesh, salim, rita] = people.map(({ is: _, ...person }) =>
    make.person({ ...person, password }),
  );
  const [meadows, palms, trade] = societies.map(([society, wings]) => {
    const made = make.society(society);
    for (const wing of wings) make.wing(made, wing);
    return made;
  });
  const homes = (of: Society) => db.findAll(Units, { society_id: of.id }).map(({ id }) => id);
  const asOwner = { unit_status_id: memberType.owner };
  const asTenant = { unit_status_id: memberType.tenant };

  const admin = make.admin(meadows, { person: asha });
  for (const society of [meadows, palms, trade]) make.admin(society, { person: dev });
  const owner = make.member(meadows, 'user', {
    ...asOwner,
    person: asha,
    unit_id: homes(meadows)[9],
    member_count: 2,
    child_member_count: 1,
  });
  make.member(palms, 'user', { ...asTenant, person: asha, unit_id: homes(palms)[3], member_count: 1 });
  const neighbour = make.member(meadows, 'user', {
    ...asOwner,
    person: nisha,
    unit_id: homes(meadows)[10],
    member_count: 3,
  });
  const guard = make.member(meadows, 'visitor', { person: ganesh });
  const worker = make.member(meadows, 'worker', { person: salim });
  const vendor = make.member(meadows, 'vendor', { person: rita });

  let count = 0;
  for (const society of [meadows, palms, trade]) {
    for (const unit_id of homes(society)) {
      count++;
      const isTaken = db.one`select id from memberships where unit_id = ${unit_id}`;
      if (isTaken || count % 7 === 0) continue;
      make.member(society, 'user', {
        ...asOwner,
        first_name: firstNames[(count * 7) % firstNames.length],
        last_name: lastNames[(count * 5) % lastNames.length],
        contact: String(9_100_000_000 + count * 7919),
        unit_id,
        member_count: 1 + (count % 4),
        child_member_count: count % 3,
      });
    }
  }
  const [, rented, , , , , requested] = homes(meadows);
  const imran = { first_name: 'Imran', last_name: 'Sayed', contact: '9200000001', member_count: 2 };
  const pooja = { first_name: 'Pooja', last_name: 'Nair', contact: '9200000002', status: memberStatus.waiting };
  const tenant = make.member(meadows, 'user', { ...imran, ...asTenant, unit_id: rented });
  make.member(meadows, 'user', { ...pooja, ...asOwner, unit_id: requested });
  db.run`
    update units set status = ${unitStatus.rented}
    where id in (select unit_id from memberships where unit_status_id = ${memberType.tenant})`;
  return { meadows, palms, trade, members: { admin, owner, neighbour, tenant, guard, worker, vendor } };
}
