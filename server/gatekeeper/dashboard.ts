import { GUARD_DASHBOARD_URL } from '../../protocol/gatekeeper/dashboard.ts';
import { DASHBOARD_SAVE_URL } from '../../protocol/shell/dashboards.ts';
import { unreadCount, unreadOf } from '../core/messages/notify.ts';
import { answer } from '../core/requests/answer.ts';
import { own } from '../core/requests/rights.ts';
import { chooseGate, Gates, gatesOf, guardAccount } from '../security/gate-records.ts';

answer('visitor', GUARD_DASHBOARD_URL, {}, ({ db, member, society }) => ({
  data: {
    user: guardAccount(db, member.id),
    gates: gatesOf(db, society.id),
    unread_count: unreadCount(db, member.id),
    notification: unreadOf(db, member.id),
  },
}));

// The app posts the guard's whole record, of which only the gate is theirs to change.
answer('visitor', DASHBOARD_SAVE_URL, {}, call => {
  const gate = own(call, Gates, call.body.gate_number);
  chooseGate(call.db, call.member.id, gate.id);
  return { message: `You are at ${gate.name}.` };
});
