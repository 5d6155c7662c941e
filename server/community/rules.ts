import { noticeKinds } from '../../protocol/community/notifications.ts';
import { RULE_DELETE_URL, RULE_LIST_URL, RULE_SAVE_URL, type SocietyRule } from '../../protocol/community/rules.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { shorten } from '../../protocol/values.ts';
import { table, types } from '../core/database/schema.ts';
import { deleteNotifications, markRead, notify, silently } from '../core/messages/notify.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { required } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { merged, withVersion } from '../core/requests/versions.ts';
import { Societies } from '../core/society/records.ts';
import { residentsOf } from './audience.ts';

export const Rules = table(
  'rules',
  { id: types.id, society_id: types.of(Societies), rules: types.text },
  { indexes: ['society_id'] },
);

const kind = noticeKinds.rule;

function list({ db, society }: MemberCall, message: string) {
  const data = db.all<SocietyRule>`select id, rules from rules where society_id = ${society.id} order by id`;
  return { total: data.length, data, message };
}

answer('admin', RULE_LIST_URL, { permission: adminMay.seeRules }, call => {
  const { data, ...rest } = list(call, 'No rules yet. Add the first one.');
  return { ...rest, data: data.map(rule => withVersion(rule, ['rules'])) };
});

answer('user', RULE_LIST_URL, {}, call => {
  markRead(call, kind);
  return list(call, 'Your committee has not added any rules yet.');
});

answer('admin', RULE_SAVE_URL, { permission: [adminMay.addRule, adminMay.editRule] }, call => {
  const { db, society, body } = call;
  const before = edited(call, Rules, [adminMay.addRule, adminMay.editRule]);
  const { rules } = merged(call, before, { rules: required(body.rules, 'Rule', 2000) });
  if (before) {
    if (rules === before.rules) return { message: 'Rule saved.' };
    db.update(Rules, before.id, { rules });
    deleteNotifications(db, kind, before.id);
  }
  const record_id = before?.id ?? db.insert(Rules, { society_id: society.id, rules });
  notify(before ? silently(call) : call, residentsOf(db, { society_id: society.id }), {
    kind,
    record_id,
    subject: 'New society rule',
    message: shorten(rules, 200),
    route: 'RuleList',
  });
  return { message: before ? 'Rule saved.' : 'Rule added.' };
});

answer('admin', RULE_DELETE_URL, { permission: adminMay.deleteRule }, call => {
  const rule = own(call, Rules, call.body.id);
  deleteNotifications(call.db, kind, rule.id);
  call.db.delete(Rules, rule.id);
  return { message: 'Rule deleted.' };
});
