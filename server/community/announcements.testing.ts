/*
 * Builds on the register of the member tests and adds residents, sessions and shortcuts for saving
 * announcements and meetings. Tests save through the real endpoints and then ask `notified` who
 * was reached.
 */
import { ANNOUNCEMENT_SAVE_URL } from '../../protocol/community/announcements.ts';
import { MEETING_SAVE_URL } from '../../protocol/community/meetings.ts';
import { permissionIds } from '../../protocol/permissions.ts';
import { memberStatus, memberType } from '../../protocol/society/members.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { setUpRegister } from '../society/members.testing.ts';

/** Anil owns A 101. Lata owns A 102, where Tara is the tenant. Bela owns B 101 and A 103. Wasim waits for B 102. */
export function setUpResidents() {
  const register = setUpRegister();
  const { db, request, lives, committee, token, a, b, a101, a102, a103, b101, b102 } = register;
  // The order matters: membership ids rise from Anil to Wasim, and `notified` lists the names by
  // these ids.
  const people = {
    Anil: lives(a101, 'Anil'),
    Lata: lives(a102, 'Lata'),
    Tara: lives(a102, 'Tara', { unit_status_id: memberType.tenant }),
    Bela: lives(b101, 'Bela'),
    Wasim: lives(b102, 'Wasim', { status: memberStatus.waiting }),
  };
  // The extra unit hangs on Bela's one membership, so she gets a single notification for both
  // wings.
  db.insert(ExtraUnits, { unit_id: a103, membership_id: people.Bela.id });

  const saving =
    (endpoint: typeof MEETING_SAVE_URL, meeting_datetime?: string) =>
    async (fields: object = {}, as = token) => {
      // `fields` is spread last, so a test can replace any default, even with undefined.
      const all = { name: 'Water', wing_id: [a.id, b.id], types: [1, 3], meeting_datetime };
      const response = await request('admin', endpoint, { ...all, ...fields }, { token: as });
      // The highest id is that of the item just added. After an edit it is still the newest row,
      // which need not be the edited one.
      return { ...response, id: db.value<number>`select max(id) from announcements`! };
    };
  /** The first names of the residents who have a notification with this subject. */
  const notified = (subject: string) =>
    db.all<{ first_name: string }>`
      select first_name from notifications join memberships on memberships.id = membership_id
      where subject = ${subject} and role = 'user' order by membership_id`.map(({ first_name }) => first_name);
  return {
    ...register,
    people,
    notified,
    as: (name: keyof typeof people) => ({ token: register.enter(people[name]) }),
    adminOfB: committee(permissionIds.admin, b.id),
    announce: saving(ANNOUNCEMENT_SAVE_URL),
    invite: saving(MEETING_SAVE_URL, '2027-01-10 18:30'),
  };
}
