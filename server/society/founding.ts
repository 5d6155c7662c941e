import { randomInt } from 'node:crypto';
import { unlimitedRole } from '../../protocol/society/access.ts';
import { GET_CITY_LISTS, SOCIETY_SAVE_URL, societyType, type IntroSlide } from '../../protocol/society/societies.ts';
import { numberFormat } from '../../protocol/units.ts';
import type { Database } from '../core/database/database.ts';
import { Refusal } from '../core/refusal.ts';
import { answerPerson, type PersonCall } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { enter, register } from '../core/requests/entering.ts';
import { choice, id, integer, required } from '../core/requests/read.ts';
import { edits } from '../core/requests/versions.ts';
import { Memberships, Societies, Wings, type Membership, type Society, type WingRow } from '../core/society/records.ts';
import { maxWings, mayFound, setUpForm, societyRecord } from '../core/society/societies.ts';
import { citiesOf, readPlace, readState, states } from './places.ts';

const isWingCount = (value: unknown) => /^[1-9]\d*$/.test(String(value)) && Number(value) <= maxWings;

answerPerson(GET_CITY_LISTS, {}, ({ body }) => ({ states, cities: citiesOf(readState(body.selectedState)) }));

answerPerson(SOCIETY_SAVE_URL, {}, call => {
  const { body, db } = call;
  const type = choice(body.type, Object.values(societyType), 'Type');
  const isRows = type === societyType.rowHouses;
  const posted = {
    type,
    name: required(body.app_name, isRows ? 'Society Name' : 'Building Name', 100),
    // The form hides this field for row houses, so the user couldn't correct an invalid value.
    total_wings: isRows && !isWingCount(body.total_wings) ? 1 : integer(body.total_wings, 'Total Wings', 1, maxWings),
    place: readPlace(body),
    address: required(body.address, 'Address', 500),
  };
  const founder = id(body.id) ? founderOf(call) : createSociety(call);
  const society = db.get(Societies, founder.society_id);
  const record = societyRecord(db, society);
  if (record.is_setup) throw new Refusal('This society is set up already. Please change it under "Building Info".');
  const stored = setUpForm(record);
  const { place, ...form } = { ...stored, ...edits(call, stored, posted) };
  adjustWings(db, society, form);
  db.update(Societies, society.id, { ...form, ...place });
  // Lowering the number of wings may have removed the last unfinished one.
  const isComplete = societyRecord(db, society).is_setup;
  return {
    message: `${form.name} is saved.${isComplete ? '' : ' Now set up its wings.'}`,
    route: isComplete ? 'AdminDashboard' : undefined,
    data: { ...enter(call, founder, { ...society, ...form }), apartment_id: society.id },
    params: introduction,
  };
});

type Call = PersonCall<{ id?: number }>;

/** Whoever manages many needs some days. A stranger could else enter everybody's number in hundreds of false ones. */
const newSocieties: Limit = { name: 'new societies', minutes: 24 * 60, perAccount: 10 };

function createSociety(call: Call): Membership {
  if (isOverLimit(call, newSocieties, call.person.id))
    throw new Refusal('You can add at most ten societies a day. Please add the next one tomorrow.');
  countAttempt(call, newSocieties, call.person.id);
  const society_id = call.db.insert(Societies, { code: newCode(call.db) });
  return register(call, { society_id, role: 'admin', permission_id: unlimitedRole });
}

/** Eight digits, so that a code can't be guessed. */
function newCode(db: Database): string {
  const code = String(randomInt(10_000_000, 100_000_000));
  return db.find(Societies, { code }) ? newCode(db) : code;
}

/** The person's committee membership in the unfinished society with the posted id. */
function founderOf({ body, db, person }: Call): Membership {
  const founder = db.all<Membership>`
    select * from memberships where society_id = ${id(body.id)} and person_id = ${person.id}`.find(mayFound);
  if (!founder) throw new Refusal('Only a committee member with all rights can change this society.');
  return founder;
}

/** Adds wings A, B, C … up to the wanted number, or deletes the last of those that are neither set up nor in use. */
function adjustWings(db: Database, { id: society_id, type }: Society, form: Pick<Society, 'type' | 'total_wings'>) {
  const wings = db.all<WingRow>`select * from wings where society_id = ${society_id} order by id`;
  const unfinished = wings.filter(wing => !wing.is_setup);
  const finished = wings.length - unfinished.length;
  if (form.total_wings < finished)
    throw new Refusal(`${finished} wings are set up already. Total Wings can't be less than that.`);
  if ((type === societyType.rowHouses) !== (form.type === societyType.rowHouses)) {
    if (finished) throw new Refusal("A wing is set up already. The type can't be changed any more.");
    db.run`
      update wings set total_floor = 0, max_unit_per_floor = 0, number_format = ${numberFormat.byFloor}
      where society_id = ${society_id}`;
  }
  const unused = unfinished.filter(wing => !isInUse(db, wing));
  const kept = wings.length - unused.length;
  if (form.total_wings < kept)
    throw new Refusal(
      `${kept} wings are set up, have entries or have an admin who is limited to them. Total Wings can't be less than that.`,
    );
  for (const { id } of unused.slice(form.total_wings - kept)) db.delete(Wings, id);
  const taken = new Set(wings.map(({ name }) => name.toUpperCase()));
  for (let missing = form.total_wings - wings.length, count = wings.length; missing > 0; count++) {
    if (taken.has(wingName(count))) continue;
    db.insert(Wings, { society_id, name: wingName(count) });
    missing--;
  }
}

const isInUse = (db: Database, { id, society_id }: WingRow) =>
  db.referrers(Wings, [id]).length > 0 ||
  db.find(Memberships, { society_id, role: 'admin', permission_wing_id: id }) !== undefined;

/** A … Z, AA, AB … */
const wingName = (count: number): string =>
  (count < 26 ? '' : wingName(Math.floor(count / 26) - 1)) + String.fromCharCode(65 + (count % 26));

const introduction: IntroSlide[] = [
  {
    title: 'One wing at a time',
    text: 'Say how large a wing is and how its units are numbered. Orvella draws it for you.',
    colors: ['#342C74', '#7565D8'],
  },
  {
    title: 'Tap what differs',
    text: 'Tap a unit to mark it as rented, unsold or closed. Until you save, nothing changes.',
    colors: ['#014A78', '#0B7BB8'],
  },
  {
    title: 'Then invite everybody',
    text: 'Your neighbours join with the code on your dashboard. You decide who is let in.',
    colors: ['#004D44', '#1B8276'],
  },
];
