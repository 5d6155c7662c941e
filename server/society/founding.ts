import { randomInt } from 'node:crypto';
import { unlimitedRole } from '../../protocol/access.ts';
import { DEMO_DONE_URL, SOCIETY_SAVE_URL, type IntroSlide } from '../../protocol/societies.ts';
import { answer, answerPerson, type PersonCall } from '../core/answer.ts';
import type { Database } from '../core/database.ts';
import { choice, id, needed, whole } from '../core/read.ts';
import type { Membership, Society, WingRow } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { enter, register } from './entering.ts';
import { readPlace } from './places.ts';
import { societyRecord } from './record.ts';

const rowsOfHouses = 2;

answerPerson(SOCIETY_SAVE_URL, call => {
  const { ask, db } = call;
  const type = choice(ask.type, [1, 2, 3], 'Type');
  const isRows = type === rowsOfHouses;
  const form = {
    type,
    name: needed(ask.app_name, isRows ? 'Society Name' : 'Building Name', 100),
    total_wings: whole(ask.total_wings || (isRows ? 1 : 0), 'Total Wings', 1, 50),
    ...readPlace(ask),
    address: needed(ask.address, 'Address', 500),
  };
  const founder = id(ask.id) ? founderOf(call) : found(call);
  const society = db.find<Society>('societies', { id: founder.society_id })!;
  if (societyRecord(db, society).is_setup)
    throw new Refusal('This society is set up already. Please change it under "Building Info".');
  layWings(db, society, form);
  db.update('societies', society.id, form);
  return {
    message: `${form.name} is saved. Now set up its wings.`,
    data: { ...enter(call, founder, { ...society, ...form }), apartment_id: society.id },
    params: introduction,
  };
});

type Call = PersonCall<{ id?: number }>;

function found(call: Call): Membership {
  const society_id = call.db.insert('societies', { code: newCode(call.db) });
  return register(call, { society_id, role: 'admin', permission_id: unlimitedRole });
}

/** Eight digits, so that no society is found by counting. */
function newCode(db: Database): string {
  const code = String(randomInt(10_000_000, 100_000_000));
  return db.find('societies', { code }) ? newCode(db) : code;
}

/** The person's place in the committee of a society that they have begun. */
function founderOf({ ask, db, person }: Call): Membership {
  const founder = db.one<Membership>`
    select * from memberships
    where society_id = ${id(ask.id)} and person_id = ${person.id} and role = 'admin' and status = 1
      and permission_id = ${unlimitedRole} and permission_wing_id = 0`;
  if (!founder) throw new Refusal('Only its committee can change this society.');
  return founder;
}

/** Gives a society its wings A, B, C … Once one is laid out they stay as they are. */
function layWings(db: Database, { id: society_id, type }: Society, form: Pick<Society, 'type' | 'total_wings'>) {
  const wings = db.all<WingRow>`select * from wings where society_id = ${society_id} order by id`;
  if (wings.length === form.total_wings && type === form.type) return;
  if (wings.some(wing => wing.total_floor > 0))
    throw new Refusal("A wing is set up already. The type and the number of wings can't be changed any more.");
  for (const { id } of wings.slice(form.total_wings)) db.run`delete from wings where id = ${id}`;
  for (let count = wings.length; count < form.total_wings; count++)
    db.insert('wings', { society_id, name: wingName(count) });
}

/** A … Z, AA, AB … */
const wingName = (count: number): string =>
  (count < 26 ? '' : wingName(Math.floor(count / 26) - 1)) + String.fromCharCode(65 + (count % 26));

const introduction: IntroSlide[] = [
  {
    title: 'One wing at a time',
    text: 'Say how large a wing is and how its units are numbered. Orvella draws it for you.',
    colors: ['#5145B3', '#8C7BE8'],
  },
  {
    title: 'Tap what differs',
    text: 'Tap a unit to mark it as rented, unsold or closed. Until you save, nothing changes.',
    colors: ['#0277BD', '#4FC3F7'],
  },
  {
    title: 'Then invite everybody',
    text: 'Your neighbours join with the code on your dashboard. You decide who is let in.',
    colors: ['#00796B', '#4DB6AC'],
  },
];

/** The app tells that an introduction was seen. Nothing depends on it. */
answer(['admin', 'user'], DEMO_DONE_URL, {}, () => ({}));
