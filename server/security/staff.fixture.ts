import { fixture, type SocietyScope } from '../scenarios/fixtures.ts';
import { recordArrival, StaffLinks, type StaffLink } from './staff-records.ts';

function link(scope: SocietyScope, given: Pick<StaffLink, 'kind' | 'membership_id'> & Partial<StaffLink>) {
  const { db, society, tag, today } = scope;
  const entered = { first_name: tag, last_name: 'worker', address: `${tag} street`, notes: `${tag} note` };
  const id = db.insert(StaffLinks, {
    society_id: society.id,
    designation_id: '1,2',
    start_date: today,
    ...entered,
    ...given,
  });
  recordArrival(scope, id);
  return id;
}

/** The link of a member of the society's staff. */
export const staffLink = fixture('society', scope => {
  const { make, society, tag } = scope;
  const worker = make.member(society, 'worker', { person: make.person({ first_name: tag }) });
  return link(scope, { kind: 'staff', membership_id: worker.id });
});

/** The link by which the home's worker is the daily helper of its resident. */
export const helperLink = fixture('home', scope => {
  const { worker, unit, resident } = scope;
  return link(scope, { kind: 'helper', membership_id: worker.id, unit_id: unit.id, resident_id: resident.id });
});
