import { BILL_ITEM_SAVE_URL, BILL_TYPE_ITEM_LIST_URL } from '../../protocol/billing/item-templates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { answer } from '../core/requests/answer.ts';
import { flag, id } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { merged, versionOf } from '../core/requests/versions.ts';
import { checkBillable } from '../money/books.ts';
import { Books } from '../money/tables.ts';
import { itemRecord, ItemTemplates, lineChoicesOf, readItem, readLine, type Item } from './item-records.ts';

/** A price means another amount with another type, so all about the charge is one value. */
const formValues = ({ name, notes, type, owner_price, rented_price, closed_price, ...limits }: Item) => ({
  name,
  notes,
  charge: {
    type,
    owner_price,
    rented_price,
    closed_price,
    is_minimum: limits.is_minimum,
    minimum_units: limits.minimum_units,
    is_free: limits.is_free,
    free_units: limits.free_units,
  },
});

const rights = { permission: [adminMay.generateBill, adminMay.editBill] };

answer('admin', BILL_TYPE_ITEM_LIST_URL, rights, call => {
  const { db, society, body } = call;
  const book_id = id(body.balancesheet_id) && own(call, Books, body.balancesheet_id).id;
  const data = db.findAll(ItemTemplates, { society_id: society.id }).map(item => ({
    ...itemRecord(item),
    version: versionOf(formValues(item)),
  }));
  const message = 'No items yet. Add what the society charges for, such as maintenance or water.';
  return { total: data.length, data, ...lineChoicesOf(db, book_id), message };
});

answer('admin', BILL_ITEM_SAVE_URL, rights, call => {
  const { db, society, body } = call;
  if (flag(body.validate)) {
    const { account_id, name } = readLine(body);
    checkBillable(db, own(call, Books, body.balancesheet_id).id, account_id, name);
    return { message: 'The item is in order.' };
  }
  const item = readItem(body);
  if (id(body.id)) {
    const before = own(call, ItemTemplates, body.id);
    const { charge, ...texts } = merged(call, formValues(before), formValues(item));
    db.update(ItemTemplates, before.id, { ...texts, ...charge });
  } else db.insert(ItemTemplates, { society_id: society.id, ...item });
  return { message: 'Item saved.' };
});
