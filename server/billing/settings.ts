import { BILL_SETTINGS_SAVE_URL, BILL_SETTINGS_URL } from '../../protocol/billing/settings.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { answer } from '../core/requests/answer.ts';
import { text } from '../core/requests/read.ts';
import { BillSettings } from '../money/documents.ts';

const rights = { permission: adminMay.editBillSettings };

answer('admin', BILL_SETTINGS_URL, rights, ({ db, society }) => ({
  data: { bill_instruction: db.find(BillSettings, { society_id: society.id })?.instruction ?? '' },
}));

answer('admin', BILL_SETTINGS_SAVE_URL, rights, ({ db, society, body }) => {
  db.run`
    insert into bill_settings (society_id, instruction) values (${society.id}, ${text(body.bill_instruction, 'Bill Instruction')})
    on conflict do update set instruction = excluded.instruction`;
  return { message: 'Settings saved.' };
});
