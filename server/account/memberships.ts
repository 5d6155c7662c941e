import { SESSION_CHECK_URL } from '../../protocol/account/login.ts';
import {
  SOCIETY_LISTS_URL,
  SOCIETY_MAKE_ACTIVE_URL,
  type Membership as Entry,
  type SponsorPicture,
} from '../../protocol/account/memberships.ts';
import { appVersion } from '../../protocol/app-version.ts';
import type { Role } from '../../protocol/endpoint.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { DEMO_DONE_URL } from '../../protocol/society/societies.ts';
import { fullName, phoneNumber, shorten } from '../../protocol/values.ts';
import type { Database } from '../core/database/database.ts';
import { sqlFunction, table, types } from '../core/database/schema.ts';
import { sql } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerAnyone, answerPerson } from '../core/requests/answer.ts';
import { enter } from '../core/requests/entering.ts';
import { id, text } from '../core/requests/read.ts';
import { isDenied, rightsOf } from '../core/requests/rights.ts';
import { findMember, findPerson, noSession } from '../core/requests/sessions.ts';
import type { Settings } from '../core/settings.ts';
import { memberTypes, unitLegend } from '../core/society/layout.ts';
import { leaderOf } from '../core/society/people.ts';
import { Memberships, Societies, type Membership, type Person, type Society } from '../core/society/records.ts';
import { roleOf } from '../core/society/roles.ts';
import { mayFound, societyRecord } from '../core/society/societies.ts';
import { isNamesake } from '../society/holders.ts';
import { remindToVerify } from './verification.ts';

/** What a sponsored society shows before its role app opens, for `timer` milliseconds. */
export const SponsorPictures = table(
  'sponsor_pictures',
  { id: types.id, society_id: types.of(Societies), image: types.text, timer: types.integerOr(3000) },
  { unique: ['society_id'] },
);

answerAnyone('user', SOCIETY_LISTS_URL, {}, call => {
  const { body, db, now, settings } = call;
  const session = findPerson(call, body.token) ?? noSession({ found: 'no' });
  const notice = noticeFor(session.person, text(body.version), settings);
  if (notice?.route === 'RegisterOTP') return { ...notice, unsent: remindToVerify(call, session.person) };
  if (notice) return notice;
  const data = membershipsOf(db, session.person, now);
  return { data, unread_count: data.reduce((sum, { notification_count }) => sum + notification_count, 0) };
});

/** The screen that the app must show instead of the memberships, if any. */
function noticeFor(person: Person, version: string, { maintenance, minVersion }: Settings) {
  const { is_verified, country_code_1, contact } = person;
  if (maintenance) return { route: 'Migration', data: { text: maintenance } };
  if (minVersion && isTooOld(version, minVersion)) return { route: 'DownloadNewVersion', data: {} };
  if (!is_verified) return { route: 'RegisterOTP', data: { country_code_1, contact } };
}

/**
 * Compares number by number, with missing parts as 0: "4.7" is as new as "4.7.0", and older than "4.10". This server's own
 * app is always let in: in the browser there is no newer one.
 */
const isTooOld = (version: string, min: string) => isOlder(version, min) && isOlder(version, appVersion);

function isOlder(version: string, than: string) {
  const parts = version.split('.').map(Number);
  for (const [at, other] of than.split('.').map(Number).entries()) {
    const part = parts[at] ?? 0;
    if (part !== other) return part < other;
  }
  return false;
}

type Row = Pick<Membership, 'id' | 'society_id' | 'role' | 'first_name' | 'status' | 'unit_status_id'> &
  Pick<Entry, 'name' | 'image' | 'show_number' | 'notification_count' | 'is_setup'> & { has_twin: number };

/**
 * Anybody can enter a person on thousands of units. So what they have opened comes first, then where they have the fewest,
 * by the order of entry and not by names that a stranger chooses. Only so many that they have never opened are shown.
 */
const mostUnopened = 300;

/** A declined request leaves once its person has read the decision, or after a week. */
const isOver = (now: string) => sql`memberships.status = ${memberStatus.declined} and (
  memberships.created_at < datetime(${now}, '-7 days')
  or exists (select 1 from notifications where membership_id = memberships.id and is_read = 1))`;

/** Names that differ in blanks, dots or what nobody sees look the same. */
sqlFunction('looks_of', (name: string) =>
  name.toLowerCase().replace(/[^\p{L}\p{M}\p{N}]|\p{Default_Ignorable_Code_Point}/gu, ''),
);

/** What lets a member see the committee's numbers. */
const toSeeNumbers: Partial<Record<Role, number>> = { admin: adminMay.seeAdmins, user: residentMay.seeCommittee };

/**
 * Tells a society from a stranger's of the same name. Whoever may not see the committee's numbers can still compare the
 * last digits. People choose their own names, which must not pass for a number.
 */
function ledBy(db: Database, member: Membership) {
  const leader = leaderOf(db, member.society_id);
  if (!leader) return undefined;
  const permission = toSeeNumbers[member.role];
  const number = phoneNumber(leader.contact, leader.country_code_1);
  const shown = permission && !isDenied(db, member, permission) ? number : `number ending in ${number.slice(-4)}`;
  return `${shorten(fullName(leader).replace(/\s*\p{N}+/gu, ''), 40)}, ${shown}`;
}

function membershipsOf(db: Database, person: Person, now: string): Entry[] {
  /** By society: a stranger can enter one person on thousands of units, beside a committee of thousands. */
  const leaders: Record<number, string | undefined> = {};
  return db.all<Row>`
    select memberships.id, memberships.society_id, role, first_name, memberships.status, unit_status_id,
      societies.name, societies.image,
      coalesce(wings.name || ' ' || units.number, '') as show_number,
      (select count(*) from notifications where membership_id = memberships.id and is_read = 0) as notification_count,
      max(was_set_up, (select coalesce(min(is_setup), 0) from wings where society_id = societies.id)) as is_setup,
      min(societies.id) over same_name <> max(societies.id) over same_name as has_twin
    from memberships join societies on societies.id = memberships.society_id
      left join units on units.id = unit_id left join wings on wings.id = units.wing_id
    where person_id = ${person.id} and not (${isOver(now)})
    window same_name as (partition by looks_of(societies.name))
    order by memberships.status <> ${memberStatus.active}, last_login = '', iif(last_login = '', '', societies.name),
      count(*) over (partition by societies.id), memberships.id
    limit ${mostUnopened} + (select count(*) from memberships where person_id = ${person.id} and last_login > '')`.map(
    ({ society_id, role, first_name, unit_status_id, has_twin, ...row }) => ({
      ...row,
      led_by:
        has_twin && row.status === memberStatus.active
          ? (leaders[society_id] ??= ledBy(db, db.get(Memberships, row.id)))
          : undefined,
      role_id: roleOf[role].id,
      // The app shows no society for workers, who may well work in several, and may share a phone with another one.
      role_name:
        role === 'worker'
          ? `${isNamesake({ first_name }, person) ? roleOf.worker.name : first_name}, ${row.name}`
          : roleOf[role].name,
      role_color: roleOf[role].color,
      unit_status_name: row.show_number && (memberTypes.find(type => type.id === unit_status_id)?.name ?? ''),
      box_bg_color: unitLegend.find(entry => entry.id === unit_status_id)?.box_bg_color ?? '',
    }),
  );
}

/** Why a membership that is not active can't be entered. */
const whyInactive: Record<number, (society: string) => string> = {
  [memberStatus.waiting]: society => `The committee of ${society} has to activate your membership first.`,
  [memberStatus.declined]: society => `The committee of ${society} has declined your request.`,
};

answerPerson(SOCIETY_MAKE_ACTIVE_URL, {}, call => {
  const { body, db, person, now } = call;
  const wanted = id(body.type === 'notification' ? body.user_id : body.id);
  const member = db.find(Memberships, { id: wanted, person_id: person.id });
  if (!member) throw new Refusal('You are no longer a member there.');
  const society = db.get(Societies, member.society_id);
  if (member.status !== memberStatus.active) throw new Refusal(whyInactive[member.status](society.name));

  const notified = body.type === 'notification' ? body.action : body.navigate;
  // A row's own id is replaced by its membership's, so the tapped notification is found by what it says.
  if (notified)
    db.run`
      update notifications set is_read = 1, read_at = ${now}
      where membership_id = ${member.id} and is_read = 0 and navigate = ${String(notified)}
        and message = ${String(body.message)} and data = ${String(body.param ?? body.data ?? '')}`;
  const ads = sponsorOf(db, society);
  // `is_setup` 0 sends an admin to the founding form. That is only for a new society, and for those who may finish it.
  const letIn = member.role === 'admin' && (society.was_set_up === 1 || !mayFound(member)) && { is_setup: 1 };
  // A notification leads to its own screen, so the introduction waits for the next time.
  const intro = !member.has_seen_intro && !notified && introRoutes[member.role];
  return {
    route: intro || roleOf[member.role].route,
    data: enter(call, member, society),
    ...storedRights(db, member),
    apartment: { ...societyRecord(db, society), ...letIn, is_sponser: ads ? 1 : 0 },
    ads,
  };
});

const introRoutes: Partial<Record<Role, string>> = { admin: 'IntroAdmin', user: 'IntroUser' };

answer(['admin', 'user'], DEMO_DONE_URL, {}, ({ db, member }) => {
  db.update(Memberships, member.id, { has_seen_intro: 1 });
  return {};
});

const sponsorOf = (db: Database, { id, is_sponser }: Society) =>
  is_sponser ? db.one<SponsorPicture>`select image, timer from sponsor_pictures where society_id = ${id}` : undefined;

/** A member's rights as the app stores them. */
function storedRights(db: Database, member: Membership) {
  const { map, pwid } = rightsOf(db, member);
  return { roles: JSON.stringify(map), pwid };
}

/** Every role app uses this one address, so the session may be of any role. */
answerAnyone('admin', SESSION_CHECK_URL, {}, ({ body, db, now }) => {
  const session = findMember({ db, now }, body.token) ?? noSession();
  return { ...storedRights(db, session.member), route: roleOf[session.member.role].route };
});
