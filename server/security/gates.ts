import { adminMay } from '../../protocol/permissions.ts';
import { GATE_NUMBER_DELETE_URL, GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../../protocol/security/gates.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { answer } from '../core/requests/answer.ts';
import { id, required } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { Gates, gatesOf } from './gate-records.ts';

const folder = '/uploads/gate/';
const rights = { permission: adminMay.seeGates };

answer('admin', GATE_NUMBER_LIST_URL, rights, ({ db, society }) => {
  const data = gatesOf(db, society.id).map(gate => withVersion(gate, ['name']));
  return { total: data.length, data, message: 'No gates yet. Add the first one.' };
});

answer('admin', GATE_NUMBER_SAVE_URL, rights, call => {
  const { db, society, body } = call;
  const before = id(body.id) ? own(call, Gates, body.id) : undefined;
  const name = required(body.name, 'Gate Number', 60);
  const image = storeFile(db, folder, body.image);
  if (!before) {
    db.insert(Gates, { society_id: society.id, name, image });
    return { message: 'Gate added.' };
  }
  if (image) deleteFile(db, folder, before.image);
  db.update(Gates, before.id, { ...edits(call, before, { name }), image: image || before.image });
  return { message: 'Gate saved.' };
});

answer('admin', GATE_NUMBER_DELETE_URL, rights, call => {
  const { db, body } = call;
  const gate = own(call, Gates, body.id);
  deleteFile(db, folder, gate.image);
  db.delete(Gates, gate.id);
  return { message: 'Gate deleted.' };
});
