import { noticeKinds } from '../../protocol/community/notifications.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { memberStatus, memberType } from '../../protocol/society/members.ts';
import { SOCIETY_APP_CODE_SUBMIT_URL, SOCIETY_JOIN_REQUEST_URL } from '../../protocol/society/societies.ts';
import { fullName } from '../../protocol/values.ts';
import { notify } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answerPerson, type PersonCall } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { register } from '../core/requests/entering.ts';
import { text } from '../core/requests/read.ts';
import { committeeFor, own } from '../core/requests/rights.ts';
import { memberLegend, memberTypeOf, unitLabel, wingTextsOf } from '../core/society/layout.ts';
import { checkVacancy, occupancyToSend } from '../core/society/occupancy.ts';
import { checkVerified } from '../core/society/people.ts';
import { Memberships, Societies, Units, type Society } from '../core/society/records.ts';

const wrongCodes: Limit = {
  name: 'wrong joining codes',
  minutes: 60,
  perAccountAndAddress: 10,
  perAccount: 10,
  perAddress: 200,
};

/** The committee's phones ring for each. */
const joinRequests: Limit = { name: 'join requests', minutes: 24 * 60, perAccount: 20 };
const maxWaiting = 10;

/** The society with a posted joining code. Wrong ones count towards a limit. */
function societyWith(call: PersonCall<{ app_code: string }>): Society | Refusal {
  const { person } = call;
  checkVerified(person);
  if (isOverLimit(call, wrongCodes, person.id))
    return new Refusal('Too many wrong codes. Please try again in an hour.');
  const society = call.db.find(Societies, { code: text(call.body.app_code, 'Code') });
  if (society) return society;
  countAttempt(call, wrongCodes, person.id);
  return new Refusal('There is no society with this code. Please ask your committee for it.');
}

answerPerson(SOCIETY_APP_CODE_SUBMIT_URL, {}, call => {
  const society = societyWith(call);
  if (society instanceof Refusal) return society;
  const { id, code, type, name } = society;
  const wings = wingTextsOf(call.db, id).filter(wing => wing.is_setup);
  if (!wings.length) throw new Refusal(`The committee is still setting up ${name}. Please try again later.`);
  const selected_unit = occupancyToSend(call.db, id);
  return { data: { app: { id, code, type }, wings, legend: memberLegend, selected_unit } };
});

answerPerson(SOCIETY_JOIN_REQUEST_URL, {}, call => {
  const society = societyWith(call);
  if (society instanceof Refusal) return society;
  const { body, db, person } = call;
  const unit = own({ db, society }, Units, body.id);
  const unit_status_id = Number(body.unit_status) === memberType.tenant ? memberType.tenant : memberType.owner;
  checkVacancy(db, unit, unit_status_id);

  const home = { society_id: society.id, role: 'user', unit_id: unit.id } as const;
  const before = db.find(Memberships, { ...home, person_id: person.id });
  if (before && before.status !== memberStatus.declined)
    throw new Refusal('The committee has your name for this unit already. Please ask them.');
  if (db.findAll(Memberships, { person_id: person.id, status: memberStatus.waiting }).length >= maxWaiting)
    throw new Refusal(`${maxWaiting} of your requests are waiting. Please ask again once a committee has decided.`);
  if (isOverLimit(call, joinRequests, person.id))
    throw new Refusal('You have sent many requests today. Please try again tomorrow.');
  countAttempt(call, joinRequests, person.id);
  if (before) db.delete(Memberships, before.id);
  const member = register(call, { ...home, unit_status_id, status: memberStatus.waiting });

  const { id, first_name, last_name } = member;
  const flat_number = unitLabel(db, unit.id);
  const type = memberTypeOf(unit_status_id).name.toLowerCase();
  notify(call, committeeFor(db, unit, adminMay.decideJoinRequest, adminMay.seeMembers), {
    kind: noticeKinds.member,
    subject: `Join request for ${flat_number}`,
    message: `${fullName(member)} asks to join as the ${type} of ${flat_number}.`,
    route: 'MemberDetails',
    params: { data: { id, unit_id: unit.id, flat_number, first_name, last_name } },
  });
  return { message: `The committee of ${society.name} has your request. You can enter as soon as they accept it.` };
});
