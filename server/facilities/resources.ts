import { PROPERTY_DELETE_URL, PROPERTY_LIST_URL, PROPERTY_SAVE_URL } from '../../protocol/facilities/resources.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { required, text } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { readPrice, Resources } from './booking-records.ts';

function listResources({ db, society }: MemberCall, message: string) {
  const data = db
    .findAll(Resources, { society_id: society.id })
    .map(({ id, name, notes, amount }) => ({ id, name, notes, desc: notes, amount: amount / 100 }));
  return { total: data.length, data, message };
}

answer('admin', PROPERTY_LIST_URL, { permission: adminMay.seeResources }, call =>
  listResources(call, 'No resources yet. Add what residents can book, such as the hall.'),
);

answer('user', PROPERTY_LIST_URL, { permission: residentMay.seeResources }, call =>
  listResources(call, 'The committee has not added anything to book yet.'),
);

const toSave = { permission: [adminMay.addResource, adminMay.editResource] } as const;

answer('admin', PROPERTY_SAVE_URL, toSave, call => {
  const { db, society, body } = call;
  const before = edited(call, Resources, toSave.permission);
  const name = required(body.name, 'Name', 100);
  const values = { name, notes: text(body.notes, 'Note'), amount: readPrice(body.amount, 'Amount') };
  if (!before) {
    db.insert(Resources, { society_id: society.id, ...values });
    return { message: 'Resource added.' };
  }
  db.update(Resources, before.id, values);
  if (name !== before.name) db.run`update bookings set name = ${name} where resource_id = ${before.id}`;
  return { message: 'Resource saved.' };
});

answer('admin', PROPERTY_DELETE_URL, { permission: adminMay.deleteResource }, call => {
  call.db.delete(Resources, own(call, Resources, call.body.id).id);
  return { message: 'Resource deleted. Its bookings stay in the list.' };
});
