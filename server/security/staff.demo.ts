import { attendanceStatus } from '../../protocol/security/attendance.ts';
import type { Membership } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { markDay, membershipFor, services, StaffLinks } from './staff-records.ts';

/** Returns the ids of the links. The first of `staff` is the demo's worker, and the first of `helpers` Asha's maid. */
export default function staff(demo: Demo) {
  const { db, meadows, members, daysAgo } = demo;

  function link(name: string, contact: string, offers: string[], resident?: Membership) {
    const [first_name, last_name] = name.split(' ');
    const id = db.insert(StaffLinks, {
      society_id: meadows.id,
      membership_id: membershipFor(demo, meadows.id, 'worker', { first_name, contact }),
      kind: resident ? 'helper' : 'staff',
      unit_id: resident?.unit_id,
      resident_id: resident?.id,
      first_name,
      last_name,
      designation_id: offers.map(offer => services.find(service => service.name === offer)!.id).join(),
      address: 'Sanjay Nagar, Aundh, Pune',
      start_date: daysAgo(45).today,
    });
    for (let days = 45; days > 0; days--) {
      const then = daysAgo(days);
      if (new Date(then.today).getUTCDay() === 0) continue;
      if ((days + id) % 11) markDay(db, id, then.today, attendanceStatus.present);
      else if (!resident) markDay(db, id, then.today, attendanceStatus.absent);
    }
    return id;
  }

  const { worker, owner, neighbour } = members;
  return {
    staff: [
      link('Salim Shaikh', worker.contact, ['Electrician', 'Plumber']),
      link('Baban Jadhav', '9300000001', ['Gardener']),
      link('Kamala Pawar', '9300000002', ['Housekeeping']),
    ],
    helpers: [
      link('Lata Kamble', '9300000003', ['Maid', 'Cook'], owner),
      link('Raju Yadav', '9300000004', ['Driver'], owner),
      link('Lata Kamble', '9300000003', ['Maid'], neighbour),
      link('Salim Shaikh', worker.contact, ['Car Cleaner'], neighbour),
    ],
  };
}
