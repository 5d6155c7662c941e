import { addDays } from '../../protocol/dates.ts';
import { GLOBAL_SEARCH_URL, visitorKind, type GlobalSearchResult } from '../../protocol/facilities/search.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { sql, when } from '../core/database/sql.ts';
import { answerPerson, type MemberCall } from '../core/requests/answer.ts';
import { text } from '../core/requests/read.ts';
import { isDenied } from '../core/requests/rights.ts';
import { andInOwnWing, isActive, isActiveResident } from '../core/society/occupancy.ts';
import { Societies, type Membership } from '../core/society/records.ts';
import { visitorTypeOf } from '../gatekeeper/visitor-options.ts';
import { findVisits, VisitorVehicles } from '../gatekeeper/visitor-records.ts';
import { chipOf, plateOf, vehiclesOf } from '../security/vehicle-records.ts';
import { isFound, numberColumns } from '../society/residents.ts';

/** One of the person's memberships, with whose rights its society is searched. */
type Searcher = Pick<MemberCall, 'db' | 'today' | 'society' | 'member'>;

/** For members and for visitors, in each society. */
const limit = 50;
const visitorDays = 30;
/** Each is searched by itself, and anybody can enter a person on thousands of units. */
const mostHomes = 50;

const may = ({ db, member }: Searcher, right: 'seeMembers' | 'seeVehicles' | 'seeVisitors') =>
  !isDenied(db, member, (member.role === 'admin' ? adminMay : residentMay)[right]);

function findMembers(searcher: Searcher, search: string): GlobalSearchResult[] {
  if (!may(searcher, 'seeMembers')) return [];
  const { db, society, member } = searcher;
  const seesVehicles = may(searcher, 'seeVehicles');
  const plate = plateOf(search);
  const hasVehicle = sql`
    or unit_id in (select unit_id from vehicles where society_id = ${society.id} and instr(plate, ${plate}))`;
  return db.all<Omit<GlobalSearchResult, 'vehicle'> & { unit_id: number }>`
    select memberships.id, unit_id, first_name, last_name, image, wings.name || ' ' || units.number as show_number,
      ${numberColumns(searcher)}
    from memberships join units on units.id = unit_id join wings on wings.id = wing_id
    where memberships.society_id = ${society.id} and ${isActiveResident} ${andInOwnWing(member)}
      and (${isFound(searcher, search)} ${when(seesVehicles && plate, hasVehicle)})
    order by wings.id, floor, position, unit_status_id limit ${limit}`.map(({ unit_id, ...found }) => ({
    ...found,
    vehicle: seesVehicles ? vehiclesOf(db, unit_id) : [],
  }));
}

function findVisitors(searcher: Searcher, search: string): GlobalSearchResult[] {
  if (!may(searcher, 'seeVisitors')) return [];
  const { db, today } = searcher;
  const filter = { from: addDays(today, -visitorDays), search, plate: plateOf(search) };
  return findVisits(searcher, filter, { limit }).map(visit => {
    const type = visitorTypeOf(visit.type_id);
    const isGuest = type.name === 'Guest';
    return {
      id: `visitor ${visit.id}`,
      first_name: visit.name,
      last_name: '',
      show_number: visit.flat_number,
      // The app would look for a guest's picture among the members'.
      image: isGuest ? '' : visit.image,
      is_visitor: isGuest ? visitorKind.guest : visitorKind.other,
      visitor_color: type.box_bg_color,
      contact: visit.contact,
      vehicle: db.findAll(VisitorVehicles, { visitor_id: visit.id }).map(chipOf),
    };
  });
}

answerPerson(GLOBAL_SEARCH_URL, {}, ({ db, today, person, body }) => {
  const search = text(body.search, 'Search', 100);
  if (!search) return { total_result: 0, data: [], message: 'Please type what you are looking for.' };
  const memberships = db.all<Membership>`
    select * from (
      select * from memberships where person_id = ${person.id} and role in ('admin', 'user') and ${isActive}
      order by last_login desc, id limit ${mostHomes}
    ) order by society_id, role`;
  const hasSeveral = new Set(memberships.map(({ society_id }) => society_id)).size > 1;
  const found = new Map<GlobalSearchResult['id'], GlobalSearchResult>();
  for (const member of memberships) {
    const searcher = { db, today, member, society: db.get(Societies, member.society_id) };
    // Somebody on the committee who also lives there gets each row once, as the committee sees it.
    for (const row of [...findMembers(searcher, search), ...findVisitors(searcher, search)]) {
      const show_number = [row.show_number, hasSeveral && searcher.society.name].filter(Boolean).join(', ');
      if (!found.has(row.id)) found.set(row.id, { ...row, show_number });
    }
  }
  return { total_result: found.size, data: [...found.values()], message: 'Nobody matches your search.' };
});
