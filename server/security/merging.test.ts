import assert from 'node:assert/strict';
import { test } from 'node:test';
import { REGISTER_OTP_VERIFY_URL } from '../../protocol/account/login.ts';
import { PERSONAL_PROFILE_SAVE_URL } from '../../protocol/account/profiles.ts';
import { VENDOR_SAVE_URL } from '../../protocol/facilities/vendors.ts';
import { GATE_KEEPER_USER_SAVE_URL } from '../../protocol/security/gatekeepers.ts';
import { STAFF_USER_DELETE_URL, STAFF_USER_SAVE_URL } from '../../protocol/security/staff.ts';
import { TicketAssignees, Tickets } from '../community/ticket-records.ts';
import { Notifications } from '../core/messages/notify.ts';
import { Memberships } from '../core/society/records.ts';
import { Vendors } from '../facilities/directory-records.ts';
import { Visitors } from '../gatekeeper/visitor-records.ts';
import { testServer } from '../testing.ts';
import { StaffLinks } from './staff-records.ts';

test('a login that moves to a number which the society has entered too keeps one membership of each role', async () => {
  const { db, now, request, outbox, ...make } = testServer();
  const [lata, home, elsewhere] = [make.person(), make.society(), make.society()];
  const committee = { token: make.enter(make.admin(home)) };
  const moved = { first_name: 'Lata', country_code_1: '91', contact: '9822222222' };
  async function hire(contact: string) {
    await request('admin', GATE_KEEPER_USER_SAVE_URL, { first_name: 'Lata', contact }, committee);
    await request('admin', STAFF_USER_SAVE_URL, { first_name: 'Lata', contact }, committee);
    await request('admin', VENDOR_SAVE_URL, { name: 'Lata', category_id: 1, contact }, committee);
    return db.findAll(Memberships, { society_id: home.id, contact }).toSorted((one, other) => one.id - other.id);
  }
  const [guard, worker, vendor] = await hire(lata.contact);
  const [, twin] = await hire(moved.contact);
  const otherJob = make.member(elsewhere, 'worker', { contact: moved.contact });
  const ticket_id = db.insert(Tickets, { society_id: home.id, kind: 'task' });
  db.insert(TicketAssignees, { ticket_id, membership_id: twin.id });
  for (const { id } of [twin, otherJob]) {
    db.insert(Notifications, { membership_id: id, subject: 'Task', created_at: now() });
    db.insert(Visitors, { society_id: home.id, worker_id: id, created_at: now() });
  }
  db.insert(Vendors, { society_id: elsewhere.id, membership_id: otherJob.id });

  const session = { token: make.signIn(lata) };
  await request('user', PERSONAL_PROFILE_SAVE_URL, moved, session);
  const [code] = /\d{6}/.exec(outbox.latest(`+91${moved.contact}`)!.text)!;
  await request('user', REGISTER_OTP_VERIFY_URL, { ...moved, code }, session);

  const held = db.findAll(Memberships, { person_id: lata.id }).map(({ id }) => id);
  assert.deepEqual(held, [guard.id, worker.id, vendor.id, otherJob.id]);
  assert.equal(db.findAll(Vendors, { membership_id: vendor.id }).length, 2);
  const told = db.findAll(Notifications, { subject: 'Task' }).map(notice => notice.membership_id);
  const visited = db.findAll(Visitors, {}).map(visit => visit.worker_id);
  const kept = [worker.id, otherJob.id];
  assert.deepEqual([told, visited], [kept, kept]);
  // The register lists her twice now. Removing one of the rows leaves her on the staff, with her task.
  const [, second] = db.findAll(StaffLinks, { membership_id: worker.id });
  await request('admin', STAFF_USER_DELETE_URL, { id: second.id }, committee);
  assert.equal(db.find(TicketAssignees, { ticket_id })?.membership_id, worker.id);
});

test('a worker who has moved to a number of another length can still be edited', async () => {
  const { db, request, ...make } = testServer();
  const committee = { token: make.enter(make.admin(make.society())) };
  await request('admin', STAFF_USER_SAVE_URL, { first_name: 'Lata', contact: '9822222222' }, committee);
  const [{ id, membership_id }] = db.findAll(StaffLinks, {});
  db.update(Memberships, membership_id, { country_code_1: '971', contact: '501234567' });
  const save = (contact: string) =>
    request('admin', STAFF_USER_SAVE_URL, { id, first_name: 'Lata', contact }, committee);
  assert.equal((await save('501234567')).message, 'Details saved.');
  await assert.rejects(save('501234568'), /10 digits/);
});
