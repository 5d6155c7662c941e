import { adminMay, residentMay } from '../../protocol/permissions.ts';
import {
  GATE_KEEPER_USER_DELETE_URL,
  GATE_KEEPER_USER_LIST_URL,
  GATE_KEEPER_USER_SAVE_URL,
} from '../../protocol/security/gatekeepers.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { Refusal } from '../core/refusal.ts';
import { answer } from '../core/requests/answer.ts';
import { email, id, personalNumber, required, text } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { Memberships } from '../core/society/records.ts';
import { editMembership } from '../society/holders.ts';
import { memberOf } from '../society/residents.ts';
import { gatesOf, guardAccount, guardsOf } from './gate-records.ts';
import { hiredWith, membershipFor, photoFolder } from './staff-records.ts';

const { addAdminOrGatekeeper: mayAdd, editAdminOrGatekeeper: mayEdit, deleteAdminOrGatekeeper: mayDelete } = adminMay;

const formFields = ['first_name', 'last_name', 'country_code_1', 'contact', 'email', 'notes'] as const;

answer('admin', GATE_KEEPER_USER_LIST_URL, { permission: adminMay.seeGatekeepers }, ({ db, society }) => {
  const users = guardsOf(db, society.id).map(guard => withVersion(guard, formFields));
  return { data: { total: users.length, users, message: 'No gate keepers yet. Add the first one.' } };
});

answer('user', GATE_KEEPER_USER_LIST_URL, { permission: residentMay.seeVisitors }, ({ db, society }) => {
  const users = guardsOf(db, society.id).map(({ notes: _committeeOnly, ...guard }) => guard);
  return { data: { total: users.length, users, message: 'The committee has not added any gate keepers yet.' } };
});

// The form posts the whole account back. Its gate and its status are not the form's to change.
answer('admin', GATE_KEEPER_USER_SAVE_URL, { permission: [mayAdd, mayEdit] }, call => {
  const { db, body, society } = call;
  checkRight(call, id(body.id) ? mayEdit : mayAdd);
  const before = id(body.id) ? memberOf(call, 'visitor', body.id) : undefined;
  const stored = before && guardAccount(db, before.id);
  const posted = (field: (typeof formFields)[number]) => body[field] ?? stored?.[field];
  const entered = {
    first_name: required(posted('first_name'), 'First Name', 60),
    last_name: text(posted('last_name'), 'Last Name', 60),
    ...personalNumber({ country_code_1: posted('country_code_1'), contact: posted('contact') }),
    email: email(posted('email')),
    notes: text(posted('notes'), 'Note', 500),
  };
  const { notes, ...changes } = stored ? edits(call, stored, entered) : entered;
  const { first_name, country_code_1, contact } = entered;
  const [holder] = hiredWith(db, { society_id: society.id, role: 'visitor', country_code_1, contact });
  if (!before && holder) throw new Refusal(`${holder.first_name} has this number and is a gate keeper already.`);

  const moved = before && editMembership(call, before, changes);
  const guard = before?.id ?? membershipFor(call, society.id, 'visitor', entered);
  const image = storeFile(db, photoFolder, body.image);
  if (before && image) deleteFile(db, photoFolder, before.image);
  if (image) db.update(Memberships, guard, { image });
  if (notes !== undefined)
    db.run`
      insert into guards (membership_id, notes) values (${guard}, ${notes})
      on conflict (membership_id) do update set notes = excluded.notes`;

  if (before) return { message: `Gate keeper saved.${moved}` };
  const signIn = `${first_name} can now register or log in with ${contact}.`;
  const noGate = gatesOf(db, society.id).length
    ? ''
    : ' Please add a gate under "Gates" too: guards need one to begin.';
  return { message: `Gate keeper added. ${signIn}${noGate}` };
});

answer('admin', GATE_KEEPER_USER_DELETE_URL, { permission: mayDelete }, call => {
  const guard = memberOf(call, 'visitor', call.body.id);
  deleteFile(call.db, photoFolder, guard.image);
  call.db.delete(Memberships, guard.id);
  return { message: 'Gate keeper deleted.' };
});
