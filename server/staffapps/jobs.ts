import { DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { WORKER_SERVICE_LIST_URL } from '../../protocol/staffapps/jobs.ts';
import { unreadCount } from '../core/messages/notify.ts';
import { answer } from '../core/requests/answer.ts';
import { unitLabel } from '../core/society/layout.ts';
import { StaffLinks } from '../security/staff-records.ts';

// Only the jobs in the entered society: a job's dashboard leads to the tasks, and those are the membership's.
answer(['worker', 'vendor'], WORKER_SERVICE_LIST_URL, {}, ({ db, member, society }) => {
  const { id: apartment_id, name, image, contact } = society;
  const jobs = member.role === 'vendor' ? [member] : db.findAll(StaffLinks, { membership_id: member.id });
  const services = jobs.map(({ id, unit_id }) => ({
    id,
    apartment_id,
    name,
    image,
    contact,
    show_number: unitLabel(db, unit_id),
  }));
  const message = 'You have no jobs in this society yet.';
  return { total: services.length, services, unread_count: unreadCount(db, member.id), message };
});

answer(['worker', 'vendor'], DASHBOARD_URL, {}, ({ db, member }) => ({
  data: { unread_count: unreadCount(db, member.id) },
}));
