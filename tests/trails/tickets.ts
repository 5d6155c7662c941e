import type { Trail } from '../trails.ts';

const leak = /^Leaking pipe/;
const solar = /^Solar panels/;
const benches = /^Benches/;
const tanks = /^Clean the water tanks/;

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminComplainList', steps: ['Filter', 'Go', leak, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminComplainList', steps: ['Assign Complain'] },
  { role: 'admin', from: 'AdminProposalList', steps: [solar, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminSuggestionList', steps: [benches, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminTaskList', steps: [tanks, 'Menu', 'Edit', /^Assign User/, 'Save'] },
  { role: 'user', from: 'UserComplainList', steps: [leak] },
  { role: 'user', from: 'UserComplainList', steps: ['Assign'] },
  { role: 'user', from: 'UserProposalList', steps: [solar] },
  { role: 'user', from: 'UserSuggestionList', steps: [benches] },
  { role: 'user', from: 'UserTodoList', steps: [tanks] },
  { role: 'visitor', from: 'GatekeeperTodoList', steps: [tanks] },
  { role: 'worker', from: 'WorkerTodoList', steps: [leak] },
  { role: 'vendor', from: 'VendorComplainList', steps: [leak] },
];
