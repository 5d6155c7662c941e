import { SponsorPictures } from '../account/memberships.ts';
import { Units, type Society } from '../core/records.ts';
import type { Server } from '../core/server.ts';
import { Gates } from '../security/gates.ts';
import { builder, type WingShape } from './build.ts';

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
    { name: 'Green Meadows', type: 1, address: '12 Lake Road, Baner, Pune', code: '482913', is_sponser: 1 },
    [
      { name: 'A', floors: 7, units: 4 },
      { name: 'B', floors: 12, units: 6, format: 3 },
      { name: 'C', floors: 4, units: 3, format: 2 },
    ],
  ],
  [
    { name: 'Palm Row Houses', type: 2, address: 'Survey 8, Kothrud, Pune', code: '730246' },
    [
      { name: 'Rose Lane', floors: 1, units: 14 },
      { name: 'Jasmine Lane', floors: 1, units: 9, format: 2 },
    ],
  ],
  [
    { name: 'Trade Point', type: 3, address: '5 Station Road, Pune', code: '156608' },
    [{ name: 'T', floors: 3, units: 8, format: 4 }],
  ],
];

export function describeDemo(print: (line: string) => void) {
  print(`Sign in with one of these numbers and the password "${password}":`);
  for (const { contact, first_name, is } of people) print(`  ${contact}  ${first_name}, ${is}`);
}

/** Fills an empty server with societies that look lived in. */
export function seedDemo(server: Server) {
  const { db } = server;
  if (db.one`select id from societies`) return;
  db.transaction(() => {
    const make = builder(server);
    const [asha, dev, nisha, ganesh, salim, rita] = people.map(({ is: _, ...person }) =>
      make.person({ ...person, password }),
    );
    const [meadows, palms, trade] = societies.map(([society, wings]) => {
      const made = make.society(society);
      for (const wing of wings) make.wing(made, wing);
      return made;
    });
    const homes = (of: Society) => db.findAll(Units, { society_id: of.id }).map(({ id }) => id);

    make.admin(meadows, { person: asha });
    make.admin(meadows, { person: dev });
    make.admin(palms, { person: dev });
    make.admin(trade, { person: dev });
    make.member(meadows, 'user', {
      person: asha,
      unit_id: homes(meadows)[9],
      unit_status_id: 1,
      member_count: 2,
      child_member_count: 1,
    });
    make.member(palms, 'user', { person: asha, unit_id: homes(palms)[3], unit_status_id: 3, member_count: 1 });
    make.member(meadows, 'user', { person: nisha, unit_id: homes(meadows)[10], unit_status_id: 1, member_count: 3 });
    make.member(meadows, 'visitor', { person: ganesh });
    make.member(meadows, 'worker', { person: salim });
    make.member(meadows, 'vendor', { person: rita });

    let count = 0;
    for (const society of [meadows, palms, trade]) {
      for (const unit_id of homes(society)) {
        count++;
        const isTaken = db.one`select id from memberships where unit_id = ${unit_id}`;
        if (isTaken || count % 7 === 0) continue;
        make.member(society, 'user', {
          first_name: firstNames[(count * 7) % firstNames.length],
          last_name: lastNames[(count * 5) % lastNames.length],
          contact: String(9_100_000_000 + count * 7919),
          unit_id,
          unit_status_id: 1,
          member_count: 1 + (count % 4),
          child_member_count: count % 3,
        });
      }
    }
    const [, rented, , , , , asked] = homes(meadows);
    const tenant = { first_name: 'Imran', last_name: 'Sayed', contact: '9200000001', unit_status_id: 3 };
    const newcomer = { first_name: 'Pooja', last_name: 'Nair', contact: '9200000002', unit_status_id: 1, status: 0 };
    make.member(meadows, 'user', { ...tenant, unit_id: rented, member_count: 2 });
    make.member(meadows, 'user', { ...newcomer, unit_id: asked });
    db.run`update units set status = 3 where id in (select unit_id from memberships where unit_status_id = 3)`;
    db.insert(SponsorPictures, { society_id: meadows.id, image: 'green-corner.jpg', timer: 2000 });
    for (const name of ['Main gate', 'Garden gate']) db.insert(Gates, { society_id: meadows.id, name });
  });
}
