import { post, roles, type DataResponse, type ListResponse } from '../endpoint.ts';

/** The kinds of notifications. Each tile counts the unread notifications of its own kinds. */
export const noticeKinds = {
  member: 1,
  bill: 3,
  announcement: 4,
  booking: 8,
  complaint: 9,
  event: 15,
  poll: 16,
  funds: 19,
  visitorRequest: 20,
  meeting: 21,
  visitorEntry: 22,
  visitorExit: 25,
  bank: 27,
  document: 32,
  rule: 33,
  proposal: 51,
  suggestion: 52,
  task: 53,
  sms: 54,
  /** An uploaded payment, which waits for the committee; for residents, what became of a payment. */
  payment: 55,
} as const;

/** How many unread notifications a member has of one kind. */
export type UnreadCount = { id: number; count: number };

export type NotificationEntry = {
  id: number;
  subject: string;
  message: string;
  created_at: string;
  is_read: number;
  /** The screen that it opens, with its parameters as JSON text. */
  navigate: string;
  data: string;
};

/** A notification of any of a person's memberships; `user_id` is the membership's id. */
export type PersonNotification = NotificationEntry & { user_id: number; apartment_name: string };

/** A membership's notifications: the new ones in `new_data`, the earlier ones in `data`. */
type NewAndEarlier = DataResponse<NotificationEntry[]> & {
  new_data: NotificationEntry[];
  new_total: number;
  old_total: number;
};

// One membership's notifications, and those of all of a person's memberships.
export const NOTIFICATION_LIST_URL = post<{}, NewAndEarlier>('notification/all', { roles });
export const SOCIETY_NOTIFICATION_LIST_URL = post<{ page: number; seed: number }, ListResponse<PersonNotification>>(
  'society/notification',
  {
    roles: ['user'],
    by: 'person',
  },
);
export const NOTIFICATION_NEW_COUNT_URL = post<{}, DataResponse<{ unread_count: number }>>(
  'notification/is_new/unread/count',
  {
    roles: ['admin', 'user'],
  },
);
export const NOTIFICATION_GET_DETAILS_URL = post('notification/get/details', { roles: ['user'] });
