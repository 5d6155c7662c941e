import { noticeKinds } from '../../protocol/community/notifications.ts';
import {
  SMS_MESSAGE_REQUIRED_INFO_URL,
  SMS_MESSAGE_SEND_URL,
  SMS_SETTINGS_GET_URL,
  SMS_SETTINGS_SAVE_URL,
  SMS_SUMMERY_URL,
  type SmsHistoryEntry,
} from '../../protocol/community/sms.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { sql, when } from '../core/database/sql.ts';
import { markRead } from '../core/messages/notify.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { flag, id, record, required } from '../core/requests/read.ts';
import { checkAllWings, checkWing, own } from '../core/requests/rights.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { Wings } from '../core/society/records.ts';
import { audienceChoices, residentsOf } from './audience.ts';
import { numbersOf, remainingCredits, sendSms, smsModules, SmsSwitches } from './sms-records.ts';

const rights = { permission: adminMay.sendSms };
const modules = Object.values(smsModules);
const allWings = { id: 0, name: 'All Wings' };

answer('admin', SMS_SUMMERY_URL, rights, call => {
  const { db, society, member, body } = call;
  const { permission_wing_id } = member;
  markRead(call, noticeKinds.sms);
  const remaining_credit = remainingCredits(db, society.id);
  if (!flag(body.lists)) return { data: { remaining_credit } };
  const data = db.all<SmsHistoryEntry>`
    select id, name, created_at, notes, count from sms_history
    where society_id = ${society.id} ${when(permission_wing_id, sql`and wing_id = ${permission_wing_id}`)}
    order by id desc limit 1000`;
  return { data: { remaining_credit, data } };
});

/** The switch of each module, 1 or 0, under the key that the app knows it by. */
const switchesWhere = (isOn: (module: number) => boolean) =>
  Object.fromEntries(modules.map(({ id }) => [`md${id}`, Number(isOn(id))]));

const storedSwitches = ({ db, society }: MemberCall) =>
  switchesWhere(module => !!db.find(SmsSwitches, { society_id: society.id, module }));

answer('admin', SMS_SETTINGS_GET_URL, rights, call => {
  const switches = storedSwitches(call);
  const version = versionOf(switches, Object.keys(switches));
  return { data: { module: modules, module_settings: JSON.stringify(switches), name: 'sms', version } };
});

answer('admin', SMS_SETTINGS_SAVE_URL, rights, call => {
  const { db, society, member, body } = call;
  checkAllWings(member);
  const posted = record(body.permission, 'The settings');
  const before = storedSwitches(call);
  const switches = {
    ...before,
    ...edits(
      call,
      before,
      switchesWhere(module => flag(posted[`md${module}`])),
    ),
  };
  db.run`delete from sms_switches where society_id = ${society.id}`;
  for (const { id: module } of modules)
    if (switches[`md${module}`]) db.insert(SmsSwitches, { society_id: society.id, module });
  return { message: 'SMS settings saved.' };
});

const residentsIn = ({ db, society }: MemberCall, wing_id: number) =>
  residentsOf(db, { society_id: society.id, wing_ids: wing_id ? JSON.stringify([wing_id]) : undefined });

answer('admin', SMS_MESSAGE_REQUIRED_INFO_URL, rights, call => {
  markRead(call, noticeKinds.sms);
  const { wings } = audienceChoices(call);
  const choices = call.member.permission_wing_id ? wings : [allWings, ...wings];
  return { wings: choices.map(wing => ({ ...wing, total: numbersOf(call.db, residentsIn(call, wing.id)).length })) };
});

answer('admin', SMS_MESSAGE_SEND_URL, rights, call => {
  const { member, body } = call;
  // An untouched form sends 0, and shows a committee member with a wing limit their own wing.
  const wing_id = id(body.wing_id) || member.permission_wing_id;
  const wing = wing_id ? own(call, Wings, wing_id) : allWings;
  checkWing(member, wing.id);
  const title = `Message to ${wing_id ? `Wing ${wing.name}` : wing.name}`;
  const count = sendSms(call, residentsIn(call, wing.id), title, required(body.message, 'Message', 1600));
  return { message: `Message sent. Credits used: ${count}.` };
});
