import { noticeKinds } from '../../protocol/community/notifications.ts';
import {
  DOCUMENT_DELETE_URL,
  DOCUMENT_LIST_URL,
  DOCUMENT_SAVE_URL,
  DOCUMENT_USER_DELETE_URL,
  DOCUMENT_USER_LIST_URL,
  DOCUMENT_USER_SAVE_URL,
  DOCUMENT_USER_UNIT_LIST_URL,
  type DocumentForm,
  type SocietyDocument,
} from '../../protocol/facilities/documents.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { fullName } from '../../protocol/values.ts';
import { residentsOf } from '../community/audience.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { sql, type Fragment } from '../core/database/sql.ts';
import { deleteFile, findFile, storeFile, UploadedFile } from '../core/documents/files.ts';
import { deleteNotifications, markRead, notify } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, date, flag, required, text } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { byUnit, unitLabel, unitLegend, wingTextsOf } from '../core/society/layout.ts';
import { unitsOfResident } from '../core/society/occupancy.ts';
import { Memberships, Units, type Membership } from '../core/society/records.ts';
import { documentFolder, Documents, member_category, society_category, type DocumentRow } from './document-records.ts';
import { chosenUnit, residentsOfUnit } from './units.ts';

const formFields = ['name', 'notes', 'category_id', 'is_public', 'expired_date', 'file'] as const;

/** The documents that meet a condition, newest first. One is valid through its expiry date. */
function listWhere({ db, today, member }: MemberCall, condition: Fragment, message: string) {
  const data = db.all<DocumentRow>`select * from documents where ${condition} order by id desc`.map(
    (stored): SocietyDocument => {
      const { society_id: _, unit_id, file, uploaded_at: _uploaded, ...document } = stored;
      return {
        ...document,
        attachment: documentFolder.replace('/storage/', '') + file,
        is_expired: Number(document.expired_date !== ''),
        is_actual_expired: Number(document.expired_date !== '' && document.expired_date < today),
        ...(unit_id && { unit_id, flat_number: unitLabel(db, unit_id) }),
        version: member.role === 'admin' ? versionOf(stored, formFields) : undefined,
      };
    },
  );
  return { total: data.length, data, message };
}

const toSee = { permission: adminMay.seeDocuments };
const toSave = { permission: [adminMay.addDocument, adminMay.editDocument] } as const;
const ofSociety = (society_id: number) => sql`society_id = ${society_id} and unit_id is null`;

answer('admin', DOCUMENT_LIST_URL, toSee, call => ({
  ...listWhere(call, ofSociety(call.society.id), 'No documents yet. Add the bye-laws, certificates and contracts.'),
  society_category,
  member_category,
}));

/**
 * Uploaded before somebody left in whose place this member is, or who had left when the member was entered: it may be their
 * identity proof. The history has only days, so on the day of the change the member's own start decides.
 */
const isFromPredecessor = ({ unit_status_id, created_at }: Membership) => sql`exists (
  select 1 from past_members
  where past_members.unit_id = documents.unit_id
    and (unit_status_id = ${unit_status_id} or end_date <= date(${created_at}))
    and (date(uploaded_at) < end_date or (date(uploaded_at) = end_date and uploaded_at < ${created_at})))`;

/** Of the public documents, residents see the society's, and those of their units from their own time. */
const isVisibleTo = (resident: Membership) => sql`is_public and (
  (${ofSociety(resident.society_id)})
  or (unit_id in ${unitsOfResident(resident)} and not ${isFromPredecessor(resident)}))`;

answer('user', DOCUMENT_LIST_URL, { permission: residentMay.seeDocuments }, call => {
  markRead(call, noticeKinds.document);
  return listWhere(call, isVisibleTo(call.member), 'The committee has not shared any documents yet.');
});

answer('admin', DOCUMENT_USER_LIST_URL, toSee, ({ db, society }) => {
  const counts = db.all<{ unit_id: number; document_count: number; bg_color: string }>`
    select unit_id, count(*) as document_count, '#22263A' as bg_color from documents
    where society_id = ${society.id} and unit_id is not null group by unit_id`;
  return { data: { wings: wingTextsOf(db, society.id), legend: unitLegend, documents: byUnit(counts) } };
});

answer('admin', DOCUMENT_USER_UNIT_LIST_URL, toSee, call => ({
  ...listWhere(call, sql`unit_id = ${own(call, Units, call.body.unit_id).id}`, 'This unit has no documents yet.'),
  member_category,
}));

const readDocument = ({ body }: MemberCall<DocumentForm>, unit_id: number | null) => ({
  name: required(body.name, 'Name'),
  notes: text(body.notes, 'Note'),
  category_id: choice(body.category_id, unit_id ? member_category : society_category, 'Category'),
  is_public: Number(flag(body.is_public)),
  expired_date: flag(body.is_expired) ? date(required(body.expired_date, 'Expiry Date'), 'Expiry Date') : '',
});

/** A file is reached by its secret address, so one that residents could open until now gets a new address. */
function copyToNewAddress({ db }: MemberCall, file: string) {
  const upload = new UploadedFile(file, findFile(db, documentFolder + file)!.content);
  return storeFile(db, documentFolder, upload, 'documents');
}

const { seeDocuments } = residentMay;
const mayOpen = (db: ReadOnlyDatabase, id: number, resident_id: number) =>
  !!db.one`select 1 from documents where id = ${id} and ${isVisibleTo(db.get(Memberships, resident_id))}`;

function announce(call: MemberCall, { id, name, unit_id }: DocumentRow) {
  const { db, society } = call;
  const readers = unit_id
    ? residentsOfUnit(call, unit_id, seeDocuments).filter(resident_id => mayOpen(db, id, resident_id))
    : residentsOf(db, { society_id: society.id }, seeDocuments);
  const subject = 'New document';
  notify(call, readers, { kind: noticeKinds.document, record_id: id, subject, message: name, route: 'DocumentList' });
}

const howToShare =
  'Only the committee can open it. To share it with the unit\'s owner and tenant, open it, tap "Edit" and make it public.';

/** Says who may not open a unit's public document, because it may be their predecessor's. */
function exclusions(call: MemberCall, { id, unit_id, is_public }: DocumentRow) {
  if (!unit_id || !is_public) return '';
  const excluded = residentsOfUnit(call, unit_id, seeDocuments).filter(reader => !mayOpen(call.db, id, reader));
  const names = excluded.map(reader => fullName(call.db.get(Memberships, reader))).join(' and ');
  return (
    names &&
    ` ${names} can't open it, because it was uploaded before they were entered here. If it is meant for them, tap "Edit" and choose the document again.`
  );
}

/** A stored document stays with its unit, or with the society, whichever form edits it. */
function save(call: MemberCall<DocumentForm>, unitOfNew: () => number | null) {
  const { db, society, member, body, now } = call;
  const before = edited(call, Documents, toSave.permission);
  const updated_name = fullName(member);
  const unit_id = before ? before.unit_id : unitOfNew();
  const values = readDocument(call, unit_id);
  const uploaded = storeFile(db, documentFolder, body.attachment, 'documents');
  if (!before) {
    if (!uploaded) throw new Refusal('Please choose a document.');
    const added = db.get(
      Documents,
      db.insert(Documents, {
        society_id: society.id,
        unit_id,
        file: uploaded,
        uploaded_at: now,
        updated_name,
        ...values,
      }),
    );
    if (added.is_public) announce(call, added);
    const isHidden = unit_id && !added.is_public;
    return { message: isHidden ? `Document added. ${howToShare}` : 'Document added.' };
  }
  const changes = edits(call, before, { ...values, file: uploaded || undefined });
  if (!Object.keys(changes).length) return { message: 'Document saved.' };
  const after = { ...before, ...changes };
  const isWithdrawn = before.is_public && !after.is_public;
  const file = uploaded || (isWithdrawn ? copyToNewAddress(call, before.file) : before.file);
  if (file !== before.file) deleteFile(db, documentFolder, before.file);
  const uploaded_at = uploaded ? now : before.uploaded_at;
  db.update(Documents, before.id, { ...changes, file, uploaded_at, updated_name });
  if (isWithdrawn) deleteNotifications(db, noticeKinds.document, before.id);
  // Another name is no news: it must not show an old document as new.
  db.run`update notifications set message = ${after.name} where record_id = ${before.id} and kind = ${noticeKinds.document}`;
  // Whoever could not open a unit's old file may open this one.
  if (after.is_public && (!before.is_public || (unit_id && uploaded))) announce(call, after);
  return { message: `Document saved.${exclusions(call, after)}` };
}

answer('admin', DOCUMENT_SAVE_URL, toSave, call => save(call, () => null));
answer('admin', DOCUMENT_USER_SAVE_URL, toSave, call => save(call, () => chosenUnit(call, call.body.unit_id).id));

for (const endpoint of [DOCUMENT_DELETE_URL, DOCUMENT_USER_DELETE_URL])
  answer('admin', endpoint, { permission: adminMay.deleteDocument }, call => {
    const { db, body } = call;
    const document = own(call, Documents, body.id);
    deleteFile(db, documentFolder, document.file);
    deleteNotifications(db, noticeKinds.document, document.id);
    db.delete(Documents, document.id);
    return { message: 'Document deleted.' };
  });
