import { VISITOR_QUEUE_LIST_URL } from '../../protocol/gatekeeper/entries.ts';
import { request, type Trail } from '../trails.ts';

async function waitingVisitor() {
  const { data, reasons } = await request('visitor', VISITOR_QUEUE_LIST_URL, { current_mode: 1, status: 1 });
  return { visitor: data[0], member_detail: data[0], reasons };
}

export const trails: Trail[] = [
  { role: 'visitor', from: 'GatekeeperDashboard', steps: ['Visitor Entry', /^New Visitor/, /^101/, /^Search/] },
  { role: 'visitor', from: 'GatekeeperDashboard', steps: ['Visitor Exit', 'Raju Yadav'] },
  { role: 'visitor', from: 'GatekeeperVisitorWaiting', params: waitingVisitor },
  { role: 'admin', from: 'AdminVisitor', steps: ['Visitor History', 'Raju Yadav'] },
  { role: 'user', from: 'UserVisitorList', steps: ['Anita Menon'] },
];
