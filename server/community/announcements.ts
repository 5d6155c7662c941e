/*
 * Serves the pages for announcements and meetings, which share one table and are told apart by
 * `is_meeting`. The loop near the end registers the same functions for both kinds, and each `kind`
 * supplies the URLs, rights and notification kind. Changes to an existing item first go through
 * `managed`, so that nothing is stored or deleted before access and wing limit are checked. Saving
 * then validates the input, stores the file, writes the row and brings the notifications in line.
 */
import { announcementKind, meetingKind, type AnnouncementKind } from '../../protocol/community/announcement-kinds.ts';
import { ANNOUNCEMENT_DETAILS_URL, type SavedAnnouncement } from '../../protocol/community/announcements.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { sql } from '../core/database/sql.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { deleteNotifications, markRead } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { dateTime, id, required, text } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { edits } from '../core/requests/versions.ts';
import {
  announcementOf,
  Announcements,
  cancel,
  markSeen,
  publish,
  publishEdit,
  recordMaker,
  visibleTo,
  type AnnouncementRow,
} from './announcement-records.ts';
import { audienceChoices, checkManages, readChoices } from './audience.ts';

/** Lists, saves and deletes announcements and meetings. */

const folder = '/uploads/announcement/';

function list(call: MemberCall, kind: AnnouncementKind) {
  const { db, member } = call;
  // Those of cancelled meetings lead to the list alone.
  markRead(call, kind.notice, 0);
  // Meetings are sorted by their date, with the id to settle ties; announcements are sorted by the
  // id, newest first.
  const rows = db.all<AnnouncementRow>`
    select * from announcements where ${visibleTo(member, kind)}
    order by ${kind.is_meeting ? sql`meeting_datetime desc, id desc` : sql`id desc`}`;
  const message = `No ${kind.name.toLowerCase()}s yet.`;
  return { total: rows.length, data: rows.map(recordMaker(call)), message };
}

/**
 * Seeing an item is not enough to change it: a member limited to wing 2 is refused one that is for
 * wings 1 and 2.
 */
function managed(call: MemberCall<{ id?: number }>, kind: AnnouncementKind) {
  const item = announcementOf(call, kind, call.body.id);
  checkManages(call.member, item);
  return item;
}

function save(call: MemberCall<SavedAnnouncement>, kind: AnnouncementKind) {
  const { db, body } = call;
  // The endpoint admits holders of either right, so the one that fits has to be checked here, by
  // whether an id was posted.
  checkRight(call, id(body.id) ? kind.may.edit : adminMay.addAnnouncementOrMeeting);
  const before = id(body.id) ? managed(call, kind) : undefined;
  const choices = audienceChoices(call);
  // The fields are read before `storeFile` runs, so a refused one leaves no stray file behind.
  const fields = {
    name: required(body.name, 'Name'),
    description: text(body.desc, kind.is_meeting ? 'Agenda' : 'Description', 5000),
    meeting_datetime: dateTime(body.meeting_datetime, 'Date and Time'),
    wing_ids: readChoices(body.wing_id, choices.wings, 'Wing'),
    type_ids: readChoices(body.types, choices.types, 'Type'),
  };
  // An announcement may go without a date, a meeting may not.
  if (kind.is_meeting && !fields.meeting_datetime) throw new Refusal('Meeting Date and Time is required.');
  const image = storeFile(db, folder, body.image, 'documents');
  if (!before) {
    publish(call, { ...fields, image, is_meeting: kind.is_meeting });
    return { message: `${kind.name} added.` };
  }
  // Without a new file `image` becomes undefined, which leaves the stored one in place. The old
  // file is deleted only after `edits` has accepted the change.
  const changes = edits(call, before, { ...fields, image: image || undefined });
  if (image) deleteFile(db, folder, before.image);
  db.update(Announcements, before.id, changes);
  // Gets the row as it was and as it is now, since an edit can both add and drop addressees.
  publishEdit(call, before, { ...before, ...changes });
  return { message: `${kind.name} saved.` };
}

for (const kind of [announcementKind, meetingKind]) {
  const { may, residentMay } = kind;
  // The committee's list also carries the wings and types that its editor offers.
  answer('admin', kind.list, { permission: may.see }, call => ({ ...list(call, kind), ...audienceChoices(call) }));
  answer('user', kind.list, { permission: residentMay }, call => list(call, kind));
  answer('admin', kind.save, { permission: [adminMay.addAnnouncementOrMeeting, may.edit] }, call => save(call, kind));
  answer('admin', kind.remove, { permission: may.remove }, call => {
    const { db } = call;
    const item = managed(call, kind);
    deleteFile(db, folder, item.image);
    // Runs before `cancel`, so that notifications written there are not swept away with the old
    // ones. The row itself goes last.
    deleteNotifications(db, kind.notice, item.id);
    cancel(call, item);
    db.delete(Announcements, item.id);
    return { message: `${kind.name} deleted.` };
  });
}

function details(call: MemberCall<{ id: number }>) {
  const item = announcementOf(call, announcementKind, call.body.id);
  // Opening the page counts as reading, even for a resident who moved in after the item was
  // published.
  markSeen(call, item);
  return { data: recordMaker(call)(item) };
}
answer('admin', ANNOUNCEMENT_DETAILS_URL, { permission: announcementKind.may.see }, details);
answer('user', ANNOUNCEMENT_DETAILS_URL, { permission: announcementKind.residentMay }, details);
