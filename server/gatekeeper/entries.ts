import { noticeKinds } from '../../protocol/community/notifications.ts';
import { addDays } from '../../protocol/dates.ts';
import {
  entryModes,
  VISITOR_OUT_SAVE_URL,
  VISITOR_SAVE_URL,
  type VisitorEntry,
  type VisitorEntryMode,
} from '../../protocol/gatekeeper/entries.ts';
import type { GatePass } from '../../protocol/security/gate-passes.ts';
import { visitorStatus } from '../../protocol/security/visitors.ts';
import { unitStatus } from '../../protocol/units.ts';
import { fullName } from '../../protocol/values.ts';
import { constant, sql } from '../core/database/sql.ts';
import { storeFile } from '../core/documents/files.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, id, integer, list, phone, required, text } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { unitLabel } from '../core/society/layout.ts';
import { householdOf } from '../core/society/occupancy.ts';
import { isKnown } from '../core/society/people.ts';
import type { Membership } from '../core/society/records.ts';
import { gateOf } from '../security/gate-records.ts';
import { checkValidity, GatePasses, holderOfCard, passesWhere, workerWith } from '../security/pass-records.ts';
import { recordArrival, StaffLinks } from '../security/staff-records.ts';
import { plateOf, vehicleTypes } from '../security/vehicle-records.ts';
import { unitOf } from '../society/residents.ts';
import { checkVisitorIsOut, checkWorkerIsOut, endVisitsOf, workerKnownBy } from './arrivals.ts';
import { askHost, canBeAsked, gateSettingsOf, tellHost } from './hosts.ts';
import { optionOf, purposes, reasons, visitorTypes } from './visitor-options.ts';
import { Visitors, VisitorVehicles } from './visitor-records.ts';

type EntryCall = MemberCall<VisitorEntry>;

/** What an entry takes from our own records, whatever else the body carries. */
type Origin = {
  unit_id?: number | null;
  /** The host decides, unless they have waived that. */
  needsHost?: boolean;
  /** The staff member or daily helper, whose attendance the entry is. */
  worker_id?: number;
  gate_pass_id?: number;
  /** A stored picture, for when the guard takes no photo. */
  image?: string;
};

const portraitOf = ({ image }: { image: string }) => image && `/user/${image}`;

function forUnit(call: EntryCall): Origin {
  const unit = unitOf(call, call.body.unit_id);
  if (unit.status === unitStatus.noUnit) throw new Refusal('There is no unit at this place.');
  return { unit_id: unit.id, needsHost: true };
}

function ofStaff({ db, society, body }: EntryCall): Origin {
  const link = db.find(StaffLinks, { id: id(body.staff_id), society_id: society.id, kind: 'staff' });
  if (!link) throw new Refusal("This person is no longer on the society's staff.");
  return { worker_id: link.membership_id, image: portraitOf(link) };
}

/**
 * Whether a home has turned away the holder of a pass, or a guest of theirs, and nobody has let them in since. On its first day
 * the pass may be the later word. The guard may have entered them without their number.
 */
const isRefused = ({ db }: EntryCall, host: Membership, { id, name, contact, start_date }: GatePass) =>
  !!db.value<number>`
    select status = ${constant(visitorStatus.rejected)} from visitors
    where host_id = ${host.id} and created_at >= ${addDays(start_date, 1)}
      and (decided_by = host_id or status = ${constant(visitorStatus.approved)})
      and (gate_pass_id = ${id} or (contact = ${contact} and ${isKnown}) or lower(name) = lower(${name}))
    order by decided_at desc, id desc limit 1`;

/** An owner's passes name the unit that they are registered on, also if they let that one and live in a further one. */
const livesInFurtherUnit = ({ db }: EntryCall, resident_id: number | null) =>
  !!db.one`
    select 1 from extra_units join units on units.id = unit_id
    where membership_id = ${resident_id} and status <> ${unitStatus.rented}`;

/**
 * The pass is checked again: it may have been ended while the guard filled in the form. One of a landlord leads to the home of
 * their tenant, who is asked. So is whoever has turned its holder away.
 */
function onPass(call: EntryCall): Origin {
  const [pass] = passesWhere(call, sql`id = ${id(call.body.gate_pass_id)} and society_id = ${call.society.id}`);
  if (!pass) throw new Refusal('This gate pass is not known here.');
  checkValidity(pass, call.today);
  const worker_id = workerWith(call.db, pass);
  const host = householdOf(call.db, pass.unit_id);
  const { resident_id } = call.db.get(GatePasses, pass.id);
  const isLandlords = resident_id !== host?.id && !livesInFurtherUnit(call, resident_id);
  const needsHost = !!host && (isLandlords || isRefused(call, host, pass));
  return { gate_pass_id: pass.id, unit_id: pass.unit_id || null, needsHost, worker_id, image: portraitOf(pass) };
}

/** The card's number must come along: an id alone would give a guard anybody's picture. */
function onCard(call: EntryCall, holder_id: unknown): Origin {
  const holder = holderOfCard(call.db, text(call.body.code));
  if (!holder || holder.id !== id(holder_id)) throw new Refusal('This identity card is not known here.');
  return { ...forUnit(call), image: portraitOf(holder) };
}

const origins: Record<VisitorEntryMode, (call: EntryCall) => Origin> = {
  new_visitor: forUnit,
  // A card holder whose host was found by the search comes in this mode too.
  search_member: call => (text(call.body.code) ? onCard(call, call.body.id) : forUnit(call)),
  ID_card_validate: call => onCard(call, call.body.user_id),
  staff: ofStaff,
  unit_gate_pass_validate: onPass,
  society_gate_pass_validate: onPass,
  society_visitor: () => ({}),
};

/** A new photo, else that of the earlier visit that the form was filled from. A posted name is never stored. */
function pictureOf(call: EntryCall) {
  const photo = storeFile(call.db, '/storage/visitor/', call.body.image);
  if (photo) return `/visitor/${photo}`;
  return id(call.body.visited_id) ? own(call, Visitors, call.body.visited_id).image : '';
}

function readVehicles({ body }: EntryCall) {
  const numbers = list(body.vehicle_numbers, number => required(number, 'Vehicle number', 20));
  const types = list(body.vehicle_type_id, type => optionOf(vehicleTypes, type, 'Vehicle type'));
  return numbers.map((number, at) => {
    if (!types[at]) throw new Refusal(`Select type for vehicle ${at + 1}`);
    return { vt_id: types[at], number: number.toUpperCase(), plate: plateOf(number) };
  });
}

/** After this the guard may decide in the host's place. */
const secondsForHost = 60;

// Always makes a new entry: the body's `id` and `status` are those of the record that the form began with.
answer('visitor', VISITOR_SAVE_URL, {}, call => {
  const { db, body, society, member, now } = call;
  const page = choice(body.page, entryModes, 'The kind of entry');
  const { unit_id = null, needsHost, gate_pass_id, image, ...origin } = origins[page](call);
  const host = householdOf(db, unit_id);
  const { asks, is_closed } = gateSettingsOf(db, host?.id);
  // Who is closed for visitors is always asked: a guard who found them by search has seen no warning.
  const is_verify_unit = needsHost && (asks || is_closed) ? 1 : 0;

  const name = required(body.name, 'Name', 100);
  const contact = phone(body.contact, 'Contact Number');
  const worker_id = origin.worker_id ?? workerKnownBy(call, { unit_id, name, contact });
  if (worker_id) {
    checkWorkerIsOut(call, worker_id);
    endVisitsOf(call, worker_id);
  }
  if (!gate_pass_id) checkVisitorIsOut(call, { unit_id, name, contact });

  const visitor_id = db.insert(Visitors, {
    society_id: society.id,
    unit_id,
    host_id: host?.id,
    worker_id,
    gate_pass_id,
    name,
    contact,
    image: pictureOf(call) || image,
    type_id: optionOf(visitorTypes, body.type_id, 'Type'),
    purpose_id: optionOf(purposes, body.purpose_id, 'Purpose'),
    total_person: integer(body.total_person, 'Number Of Persons', 0, 999) || 1,
    address: text(body.address, 'Address', 500),
    page,
    is_staff: page === 'staff' ? 1 : 0,
    gate_name: gateOf(db, member.id)?.name,
    created_name: fullName(member),
    created_by: member.id,
    is_verify_unit,
    status: is_verify_unit ? visitorStatus.waiting : visitorStatus.approved,
    created_at: now,
  });
  for (const vehicle of readVehicles(call)) db.insert(VisitorVehicles, { visitor_id, ...vehicle });
  if (worker_id && !is_verify_unit) recordArrival(call, worker_id);

  const visitor = db.get(Visitors, visitor_id);
  const saved = { verify_unit: is_verify_unit, visitor_id, reasons };
  if (!is_verify_unit) {
    tellHost(call, visitor, noticeKinds.visitorEntry, 'has come in');
    return { ...saved, message: `Entry saved. ${visitor.name} may come in.` };
  }
  askHost(call, visitor);
  return canBeAsked(db, host)
    ? { ...saved, wait: secondsForHost, message: 'The host has been asked.' }
    : { ...saved, wait: 0, message: `Nobody in ${unitLabel(db, unit_id)} uses the app, so nobody could be asked.` };
});

answer('visitor', VISITOR_OUT_SAVE_URL, {}, call => {
  const visitor = own(call, Visitors, call.body.id);
  if (visitor.status !== visitorStatus.approved) throw new Refusal(`${visitor.name} has not been let in.`);
  // Two gates may mark the same person; the first time holds.
  if (!visitor.out_time) {
    call.db.update(Visitors, visitor.id, { out_time: call.now });
    endVisitsOf(call, visitor.worker_id);
    tellHost(call, visitor, noticeKinds.visitorExit, 'has left');
  }
  return { message: `${visitor.name} has left.` };
});
