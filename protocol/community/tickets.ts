import type { ApiResponse, DataResponse, Endpoint, ListResponse, Upload, Versioned } from '../endpoint.ts';

// What complaints, proposals, suggestions and tasks have in common.

/** A kind's name begins its addresses and the keys of its option lists. */
export const kindNames = ['complain', 'proposal', 'suggestion', 'task'] as const;
export type TicketKind = (typeof kindNames)[number];
/** "todo" is an assignee's view of the tasks and complaints that they were given. */
export type TicketView = TicketKind | 'todo';

export const ticketStatus = { new: 10, inProgress: 11, closed: 12 } as const;
/** The `type_id` of a to-do. */
export const todoType = { task: 1, complaint: 2 } as const;

export type TicketOption = { id: number; name: string };

export type Ticket = Versioned & {
  id: number;
  name: string;
  /** The description. In a reply it carries the message. */
  desc: string;
  image: string;
  category_id: number;
  cat_name: string;
  cat_color: string;
  prority_id: number;
  prority_name: string;
  prority_color: string;
  status_id: number;
  status_name: string;
  color: string;
  /** Ids separated by commas; another server may send a list. */
  wing_id: string | number[];
  is_public: number;
  created_name: string;
  created_at: string;
  assign_data: { name: string }[];
  /** Tasks and to-dos only. */
  sub_category_id?: number;
  start_date?: string;
  end_date?: string;
  type_id?: number;
  may_change?: number;
};

/** A notification opens a thread with little more than the id. */
export type TicketRef = Partial<Ticket> & { id: number };

export type ThreadMessage = {
  id: number;
  name: string;
  desc: string;
  image: string;
  /** The message is the committee's when `is_admin` is 1 or `role_id` is the committee's. */
  is_admin: number;
  role_id: number;
  created_at: string;
};

type AssigneeKey = `assignees_${string}`;
export type AssigneeGroup = { key: AssigneeKey; title: string; select_text: string; data: TicketOption[] };
/** The chosen ids under each group's `key`. A group that is left out stays as it is. */
export type AssigneeChoice = Versioned & { [key: AssigneeKey]: number[] };

/** The query of a list's PDF. */
export const ticketQuery = [
  'token',
  'start_date',
  'end_date',
  'status_id',
  'type_id',
  'priority_id',
  'wing_id',
] as const;

/** `type_id` is a category here, and `wing_id` one wing. The empty text does not filter. */
export type TicketFilter = Record<'start_date' | 'end_date', string> &
  Record<'status_id' | 'priority_id' | 'wing_id' | 'type_id', string | number>;
export const noFilter: TicketFilter = {
  start_date: '',
  end_date: '',
  status_id: '',
  priority_id: '',
  wing_id: '',
  type_id: '',
};

export type OptionLists = {
  [Key in `${TicketKind}_${'status' | 'types' | 'prorities'}` | 'task_sub_types' | 'status' | 'wings']?: TicketOption[];
};

export type TicketDraft = Partial<Omit<Ticket, 'image'>> & {
  type?: 'add' | 'edit';
  image?: Upload;
  /** A task's category and sub type, each a list of at most one id. They win over the stored ids. */
  selectedCategory?: number[];
  selectedSubCat?: number[];
};

export type TicketReply = Omit<TicketRef, 'image'> & {
  image?: string | Upload;
  /** Tasks and to-dos: it changes the status where it differs from `status_id`. */
  new_status_id?: number;
  /** "is_public" stores the public flag in place of a message. */
  action_type?: '' | 'is_public';
};

export type ThreadResponse = DataResponse<ThreadMessage[]> &
  OptionLists & { [Key in TicketView]?: Ticket } & { assign_dd?: AssigneeGroup[]; assign_data?: AssigneeChoice };

export type ListEndpoint = Endpoint<
  Partial<TicketFilter>,
  ListResponse<Ticket> & OptionLists & { completed_data?: Ticket[]; completed_message?: string }
>;
export type SaveEndpoint = Endpoint<TicketDraft>;
export type RecordEndpoint = Endpoint<TicketRef>;
export type ThreadEndpoint = Endpoint<TicketRef, ThreadResponse>;
export type ReplyEndpoint = Endpoint<TicketReply>;
export type PollEndpoint = Endpoint<
  { [Key in `${TicketView}_id`]?: number } & { last_id: number },
  DataResponse<ThreadMessage[]>
>;

/** The committee gets the groups and the choice, a resident the assigned people under the names of their groups. */
export type AssigneesEndpoint = Endpoint<
  Omit<TicketDraft, 'image'>,
  ApiResponse & {
    data?: AssigneeGroup[];
    assign_data?: AssigneeChoice;
    total?: number;
    assing_user?: Record<string, (TicketOption & { country_code_1?: string; contact: string })[]>;
  }
>;

/** A record's wings as a list. The empty text is no wing. */
export const wingIdsOf = ({ wing_id }: Partial<Pick<Ticket, 'wing_id'>>) =>
  (Array.isArray(wing_id) ? wing_id : String(wing_id ?? '').split(',')).map(Number).filter(Boolean);
