import { BILL_SETTINGS_SAVE_URL, BILL_SETTINGS_URL } from '../../protocol/billing/settings.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { text } from '../core/requests/read.ts';
import { merged, withVersion } from '../core/requests/versions.ts';
import { BillSettings } from '../money/documents.ts';

const rights = { permission: adminMay.editBillSettings };

const settingsOf = ({ db, society }: MemberCall) => ({
  bill_instruction: db.find(BillSettings, { society_id: society.id })?.instruction ?? '',
});

answer('admin', BILL_SETTINGS_URL, rights, call => ({ data: withVersion(settingsOf(call), ['bill_instruction']) }));

answer('admin', BILL_SETTINGS_SAVE_URL, rights, call => {
  const { db, society, body } = call;
  const posted = { bill_instruction: text(body.bill_instruction, 'Bill Instruction') };
  const { bill_instruction } = merged(call, settingsOf(call), posted);
  db.run`
    insert into bill_settings (society_id, instruction) values (${society.id}, ${bill_instruction})
    on conflict do update set instruction = excluded.instruction`;
  return { message: 'Settings saved.' };
});
