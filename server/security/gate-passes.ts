import { format_date } from '../../protocol/dates.ts';
import { visitorType, visitPurpose } from '../../protocol/gatekeeper/entries.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import {
  codePlaceholder,
  GATEPASS_CANCEL_URL,
  GATEPASS_DETAILS_URL,
  GATEPASS_DOWNLOAD_URL,
  GATEPASS_LIST_URL,
  GATEPASS_QR_CODE_URL,
  GATEPASS_SAVE_URL,
  GATEPASS_STAFF_SAVE_URL,
  type Validity,
} from '../../protocol/security/gate-passes.ts';
import { visitorStatus } from '../../protocol/security/visitors.ts';
import { fullName } from '../../protocol/values.ts';
import type { NewRow } from '../core/database/schema.ts';
import { sql, when } from '../core/database/sql.ts';
import { qrCard, qrPicture } from '../core/documents/documents.ts';
import { storeFile } from '../core/documents/files.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { checkWhole, date, email, flag, id, integer, personalNumber, required, text } from '../core/requests/read.ts';
import { isDenied, ownRows } from '../core/requests/rights.ts';
import { householdOf } from '../core/society/occupancy.ts';
import { Memberships } from '../core/society/records.ts';
import { optionOf, purposes, visitorTypes } from '../gatekeeper/visitor-options.ts';
import { findVisits, visitorOf } from '../gatekeeper/visitor-records.ts';
import { GatePasses, isUnexpired, newGateCode, passesWhere } from './pass-records.ts';
import { linkOf } from './staff-links.ts';
import { photoFolder } from './staff-records.ts';

/** How many expired passes a list has, and how many visits a pass's details. */
const historyLength = 100;

/**
 * A condition on `gate_passes`: those that the caller may see and end. Who lives in a unit has all of its passes, a
 * landlord only their own. A committee member who is limited to a wing has that wing's and the committee's.
 */
function inReach({ db, society, member }: MemberCall) {
  const { id, role, unit_id, permission_wing_id: wing } = member;
  if (role === 'user')
    return sql`unit_id = ${unit_id} ${when(householdOf(db, unit_id)?.id !== id, sql`and resident_id = ${id}`)}`;
  return sql`society_id = ${society.id}
    ${when(wing, sql`and (unit_id is null or unit_id in (select id from units where wing_id = ${wing}))`)}`;
}

function passOf(call: MemberCall, posted: unknown) {
  const [pass] = passesWhere(call, sql`id = ${id(posted)} and ${inReach(call)}`);
  if (!pass) throw outdated('This gate pass no longer exists.');
  return pass;
}

/** A new picture, else that of the pass which is reissued. A posted name counts only if one of the caller's passes has it. */
const pictureOf = (call: MemberCall<{ image?: unknown }>, earlier: unknown) =>
  storeFile(call.db, photoFolder, call.body.image) ||
  call.db
    .value<string>`select image from gate_passes where ${inReach(call)} and image = ${text(earlier, 'The picture')}`;

function readValidity({ body, today }: MemberCall<Validity>) {
  const start_date = required(date(body.start_date, 'Valid From'), 'Valid From');
  const end_date = required(date(body.end_date, 'Valid To'), 'Valid To');
  if (end_date < start_date) throw new Refusal('Valid To must not be before Valid From.');
  if (end_date < today) throw new Refusal('Valid To must not be in the past.');
  return { start_date, end_date };
}

/** Always makes a new pass, also as a reissue. */
function issue(call: MemberCall<Validity>, holder: Partial<NewRow<typeof GatePasses>>) {
  const { db, society, member } = call;
  const code = newGateCode(db);
  const home = member.role === 'user' && { unit_id: member.unit_id, resident_id: member.id };
  db.insert(GatePasses, { ...holder, ...readValidity(call), ...home, society_id: society.id, code });
  return { message: `Gate pass ${code} is ready. Share it with ${holder.name}.` };
}

const ofResident = { permission: residentMay.seeVisitors };

for (const [role, rights] of [
  ['admin', { permission: adminMay.seeGates }],
  ['user', ofResident],
] as const) {
  answer(role, GATEPASS_LIST_URL, rights, call => {
    const { body, society, today } = call;
    const helper = role === 'user' && flag(body.is_staff) ? linkOf(call, body.staff_id) : undefined;
    const listed = sql`${inReach(call)} ${when(helper, sql`and link_id = ${helper?.id ?? 0}`)}`;
    const data = [
      ...passesWhere(call, sql`${listed} and ${isUnexpired(today)}`),
      ...passesWhere(call, sql`${listed} and not ${isUnexpired(today)}`, historyLength),
    ];
    return {
      total: data.length,
      data,
      type: visitorTypes,
      purpose: purposes,
      share_text: `Your gate pass number is ${codePlaceholder}. Show it or the QR code at the gate of ${society.name}.`,
      message: helper
        ? `${fullName(helper)} has no gate pass yet. With one, each arrival counts as attendance.`
        : 'No gate passes yet. Issue one, and your visitor is let in without waiting.',
    };
  });

  answer(role, GATEPASS_DETAILS_URL, rights, call => {
    const data = passOf(call, call.body.id);
    const { name, address } = call.society;
    // The committee's visitor records need a permission of their own.
    const seesVisits = role === 'user' || !isDenied(call.db, call.member, adminMay.seeVisitors);
    const visits = seesVisits ? findVisits(call, { gate_pass_id: data.id }, { limit: historyLength }) : [];
    return {
      data,
      // Not whoever was turned away.
      visitors: visits.filter(({ status }) => status === visitorStatus.approved).map(visitorOf),
      apartment: { name, address },
      unit: { show_number: data.flat_number },
    };
  });

  answer(role, GATEPASS_SAVE_URL, rights, call => {
    const { body } = call;
    const name = required(body.name, 'Name', 100);
    const { contact } = personalNumber({ contact: body.contact });
    checkWhole({ contact });
    const type_id = optionOf(visitorTypes, body.type_id, 'Type');
    if (!type_id) throw new Refusal('Type is required.');
    // The committee's reissue of a resident's pass stays that household's. One of the unit's other party becomes one's own.
    const earlier = call.db.one<Pick<NewRow<typeof GatePasses>, 'unit_id' | 'resident_id' | 'link_id'>>`
      select unit_id, resident_id, link_id from gate_passes
      where ${inReach(call)} and ${ownRows(call, GatePasses)} and code = ${text(body.code, 'The code')}`;
    return issue(call, {
      ...earlier,
      name,
      contact,
      type_id,
      email: email(body.email),
      purpose_id: optionOf(purposes, body.purpose_id, 'Purpose'),
      total_person: integer(body.total_person, 'Number Of Persons', 0, 999) || 1,
      address: text(body.address, 'Address', 500),
      image: pictureOf(call, body.reissue_image),
    });
  });

  answer(role, GATEPASS_CANCEL_URL, rights, call => {
    const pass = passOf(call, call.body.id);
    call.db.update(GatePasses, pass.id, { is_cancelled: 1 });
    return { message: `The gate pass of ${pass.name} has expired.` };
  });

  answerDownload(role, GATEPASS_QR_CODE_URL, rights, call => ({
    name: 'Gate-Pass-Code.png',
    bytes: qrPicture(passOf(call, call.body.gid).code),
  }));

  answerDownload(role, GATEPASS_DOWNLOAD_URL, rights, call => {
    const { code, name, flat_number, start_date, end_date } = passOf(call, call.body.id);
    const days = [...new Set([start_date, end_date])].map(format_date).join(' to ');
    const above = [call.society.name, flat_number ? `Gate pass for ${flat_number}` : 'Gate pass'];
    return { name: 'Gate-Pass.png', bytes: qrCard({ code, above, below: [code, name, days] }) };
  });
}

answer('user', GATEPASS_STAFF_SAVE_URL, ofResident, call => {
  const link = linkOf(call, call.body.staff_id);
  return issue(call, {
    link_id: link.id,
    name: fullName(link),
    contact: call.db.get(Memberships, link.membership_id).contact,
    type_id: visitorType.dailyHelper,
    purpose_id: visitPurpose.householdWork,
    image: pictureOf(call, call.body.staff_image),
  });
});
