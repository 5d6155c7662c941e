import { ticketStatus, type TicketKind, type TicketOption } from '../../protocol/community/tickets.ts';
import { numbered } from '../../protocol/options.ts';
import { palette } from '../../protocol/palette.ts';

/** The option lists of tickets. Their ids are stored: give a new entry a new one. */

type Colored = TicketOption & { color: string };
export const statuses: Colored[] = [
  { id: ticketStatus.new, name: 'New', color: palette.blue },
  { id: ticketStatus.inProgress, name: 'In Progress', color: palette.amber },
  { id: ticketStatus.closed, name: 'Closed', color: palette.green },
];

export const priority = { low: 1, medium: 2, high: 3 };
export const priorities: Colored[] = [
  { id: priority.low, name: 'Low', color: palette.grey },
  { id: priority.medium, name: 'Medium', color: palette.amber },
  { id: priority.high, name: 'High', color: palette.red },
];

export const categoryColor = '#3C485E';

const taskWork = {
  Housekeeping: ['Sweeping and mopping', 'Garbage', 'Water tank cleaning', 'Pest control'],
  Repairs: ['Plumbing', 'Electrical', 'Lift', 'Painting', 'Carpentry', 'Masonry'],
  Security: ['Patrol', 'CCTV', 'Parking', 'Fire safety'],
  Garden: ['Watering', 'Pruning', 'Planting'],
  Office: ['Accounts', 'Notices', 'Municipal work', 'Purchases'],
  Events: ['Festival', 'Meeting'],
  Other: [],
};

export const categories: Record<TicketKind, TicketOption[]> = {
  complain: numbered(101, [
    'Plumbing',
    'Electrical',
    'Lift',
    'Water supply',
    'Housekeeping',
    'Security',
    'Parking',
    'Noise',
    'Pets',
    'Other',
  ]),
  proposal: numbered(201, ['Amenities', 'Repairs', 'Security', 'Environment', 'Finance', 'Rules', 'Other']),
  suggestion: numbered(301, ['Cleanliness', 'Security', 'Parking', 'Garden', 'Events', 'Communication', 'Other']),
  task: numbered(401, Object.keys(taskWork)),
};

export function subTypesOf(category_id: number): TicketOption[] {
  const at = categories.task.findIndex(({ id }) => id === category_id);
  return numbered(category_id * 100 + 1, Object.values(taskWork)[at] ?? []);
}

export const optionOf = <Option extends TicketOption>(options: Option[], id: number) =>
  options.find(option => option.id === id)!;
