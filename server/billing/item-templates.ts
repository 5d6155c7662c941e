import { BILL_ITEM_SAVE_URL, BILL_TYPE_ITEM_LIST_URL } from '../../protocol/billing/item-templates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { answer } from '../core/requests/answer.ts';
import { flag, id } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { checkBillable } from '../money/books.ts';
import { Books } from '../money/tables.ts';
import { itemRecord, ItemTemplates, lineChoicesOf, readItem, readLine } from './item-records.ts';

const rights = { permission: [adminMay.generateBill, adminMay.editBill] };

answer('admin', BILL_TYPE_ITEM_LIST_URL, rights, call => {
  const { db, society, body } = call;
  const book_id = id(body.balancesheet_id) && own(call, Books, body.balancesheet_id).id;
  const data = db.findAll(ItemTemplates, { society_id: society.id }).map(itemRecord);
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
  if (id(body.id)) db.update(ItemTemplates, own(call, ItemTemplates, body.id).id, readItem(body));
  else db.insert(ItemTemplates, { society_id: society.id, ...readItem(body) });
  return { message: 'Item saved.' };
});
