import { format_date } from '../../protocol/dates.ts';
import { PROPERTY_DELETE_URL, PROPERTY_LIST_URL, PROPERTY_SAVE_URL } from '../../protocol/facilities/resources.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { required, text } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { heldPeriods, readPrice, Resources } from './booking-records.ts';

function listResources({ db, society, member }: MemberCall, message: string) {
  const data = db.findAll(Resources, { society_id: society.id }).map(resource => {
    const { id, name, notes, amount } = resource;
    const version = member.role === 'admin' ? versionOf(resource, ['name', 'notes', 'amount']) : undefined;
    return { id, name, notes, desc: notes, amount: amount / 100, version };
  });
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
  const values = {
    name: required(body.name, 'Name', 100),
    notes: text(body.notes, 'Note'),
    amount: readPrice(body.amount, 'Amount'),
  };
  if (!before) {
    db.insert(Resources, { society_id: society.id, ...values });
    return { message: 'Resource added.' };
  }
  const changes = edits(call, before, values);
  db.update(Resources, before.id, changes);
  if (changes.name) db.run`update bookings set name = ${changes.name} where resource_id = ${before.id}`;
  return { message: 'Resource saved.' };
});

answer('admin', PROPERTY_DELETE_URL, { permission: adminMay.deleteResource }, call => {
  const { db, body, today } = call;
  const { id, name } = own(call, Resources, body.id);
  // If it were added again, its booked days would look free.
  const last = heldPeriods(call, id, today).at(-1);
  if (last)
    throw new Refusal(
      `${name} is booked until ${format_date(last.end_date)}, so it can't be deleted. Please cancel its bookings first.`,
    );
  db.delete(Resources, id);
  return { message: 'Resource deleted. Its bookings stay in the list.' };
});
