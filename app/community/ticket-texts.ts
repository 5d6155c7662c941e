import type { TicketView } from '../../protocol/community/tickets.ts';
import type { Role } from '../../protocol/endpoint.ts';

type Texts = {
  /** Titles the list and its PDF. */
  list: string;
  /** Follows "Add" in the form's title. */
  noun: string;
  nameLabel: string;
  /** The titles of the form's alerts and of the thread's. */
  form: string;
  thread: string;
  /** Stands in place of the reply form. */
  closed?: string;
};

const tasks = { list: 'Tasks', noun: 'Task', nameLabel: 'Task Name', form: 'Tasks' };

const texts: Record<TicketView, Texts & { [Name in Role]?: Partial<Texts> }> = {
  complain: {
    list: 'Complains',
    noun: 'Complain',
    nameLabel: 'Complain Name',
    form: 'Complains',
    thread: 'Complains',
    user: { closed: 'Complain Closed.' },
    vendor: { nameLabel: 'Name' },
  },
  proposal: {
    list: 'Proposal',
    noun: 'Proposal',
    nameLabel: 'Proposal Name',
    form: 'Proposal',
    thread: 'Proposal',
    user: { nameLabel: 'Name', form: 'Proposals', thread: 'Complains', closed: 'proposal Closed.' },
  },
  suggestion: {
    list: 'Suggestions',
    noun: 'Suggestion',
    nameLabel: 'Suggestion Name',
    form: 'Suggestions',
    thread: 'Complains',
    user: { list: 'Suggestion', nameLabel: 'Name', closed: 'Complain Closed.' },
  },
  task: { ...tasks, thread: 'Task' },
  todo: { ...tasks, thread: 'Tasks', worker: { thread: 'Complains' } },
};

export const wordingOf = (view: TicketView, role: Role): Texts => ({ ...texts[view], ...texts[view][role] });
