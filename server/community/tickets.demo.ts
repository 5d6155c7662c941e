import { ticketStatus, type TicketKind } from '../../protocol/community/tickets.ts';
import { Wings, type Membership } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { categories, priority } from './ticket-options.ts';
import { addMessage, addTicket, TicketAssignees } from './ticket-records.ts';

type Story = {
  kind: TicketKind;
  category: string;
  name: string;
  days: number;
  status_id?: number;
  priority_id?: number;
  assignees?: Membership[];
  /** The first one raises it; the others follow a few hours apart. */
  messages: [Membership, string][];
};

export default function tickets({ db, meadows, members, daysAgo }: Demo) {
  const { admin, owner, neighbour, tenant, guard, worker, vendor } = members;
  const { inProgress, closed } = ticketStatus;
  // prettier-ignore
  const stories: Story[] = [
    { kind: 'complain', category: 'Lift', name: 'Lift stops between floors', days: 21, status_id: closed, priority_id: priority.high, assignees: [vendor],
      messages: [[admin, 'The lift of wing A stopped twice this morning.'], [vendor, 'The door sensor is replaced and tested.']] },
    { kind: 'complain', category: 'Plumbing', name: 'Leaking pipe in the kitchen', days: 3, status_id: inProgress, priority_id: priority.high, assignees: [worker, vendor],
      messages: [[neighbour, 'Water drips from the common pipe above our sink.'], [admin, 'Salim will have a look today.'], [worker, 'The joint is cracked. A new one comes tomorrow.']] },
    { kind: 'complain', category: 'Parking', name: 'A car is parked in our place', days: 1,
      messages: [[tenant, 'A white hatchback has stood in our place since Sunday.']] },
    { kind: 'proposal', category: 'Environment', name: 'Solar panels on the terrace', days: 12, status_id: inProgress,
      messages: [[admin, 'Panels could run the lifts and the pumps. We are collecting three quotations.'], [neighbour, 'Good idea. Is there a subsidy?']] },
    { kind: 'suggestion', category: 'Garden', name: 'Benches near the play area', days: 6, priority_id: priority.low,
      messages: [[neighbour, 'Grandparents have nowhere to sit while the children play.']] },
    { kind: 'suggestion', category: 'Cleanliness', name: 'Separate bins for dry waste', days: 30, status_id: closed,
      messages: [[owner, 'Could each lobby have a second bin?'], [admin, 'The bins are in place.']] },
    { kind: 'task', category: 'Security', name: 'Check the fire extinguishers', days: 15, status_id: closed, assignees: [guard],
      messages: [[admin, 'Note the expiry date of each one.'], [guard, 'All are valid until next year.']] },
    { kind: 'task', category: 'Housekeeping', name: 'Clean the water tanks', days: 2, assignees: [worker, guard, neighbour],
      messages: [[admin, 'Both overhead tanks, one wing at a time. Tell the residents a day before.']] },
  ];
  const wings = db.findAll(Wings, { society_id: meadows.id }).map(({ id }) => id);

  for (const { category, days, assignees = [], messages, ...fields } of stories) {
    const [[creator, description], ...replies] = messages;
    const byCommittee = creator.role === 'admin';
    const writer = (member: Membership, hour: number) => ({ db, member, now: `${daysAgo(days).today} ${hour}:20:00` });
    const ticket = addTicket(writer(creator, 10), {
      ...fields,
      description,
      category_id: categories[fields.kind].find(({ name }) => name === category)!.id,
      wing_ids: JSON.stringify(byCommittee ? wings : wings.slice(0, 1)),
      is_public: Number(byCommittee),
      ...(fields.kind === 'task' && { start_date: daysAgo(days).today, end_date: daysAgo(days - 7).today }),
    });
    for (const { id } of assignees) db.insert(TicketAssignees, { ticket_id: ticket.id, membership_id: id });
    replies.forEach(([member, text], at) => addMessage(writer(member, 13 + 3 * at), ticket, text));
  }
}
