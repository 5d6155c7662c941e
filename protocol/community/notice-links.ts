import type { NotifiedInvoice } from '../collection/my-bills.ts';
import type { NotifiedReceipt } from '../money/records.ts';
import type { MemberRow } from '../society/members.ts';

type Link<Route, Params> = { route: Route; params: Params };
type About<Route, Record> = Link<Route, { data: Record }>;

type Lists =
  'Bills' | 'GeneratedBills' | 'BillTypes' | `${'Announcement' | 'Meeting' | 'Event' | 'Rule' | 'Document'}List`;
type Threads = `${'Complain' | 'Proposal' | 'Suggestion' | 'Task' | 'Todo'}Message`;

/**
 * The screens that the server's notifications open, with their parameters. The type check holds each against what its
 * screen declares (`route-params.check.ts`), and a sweep against the routes of the role that gets it.
 */
export type NoticeLink =
  | { route: Lists | 'ManageSMS' | 'SMSMessage' | 'UserDashboard' | 'SocietyAll'; params?: undefined }
  | About<'AnnouncementView' | 'MeetingView' | 'PollView' | 'PollVote' | 'VisitorView' | 'VisitorInOut', { id: number }>
  | About<Threads, { id: number; name: string; type_id: number }>
  | About<'Invoice' | 'InvoiceVariable' | 'InvoiceAllItem', NotifiedInvoice & { generate_bill_id: number }>
  | About<'WalletView', NotifiedReceipt>
  | About<'BillUnit', { id: number; wing_id: number; show_number: string }>
  | About<'BillView', { image: string; unit: string }>
  | About<'MemberDetails', Pick<MemberRow, 'id' | 'unit_id' | 'flat_number' | 'first_name' | 'last_name'>>
  | Link<'PropertyBookingList', { period: { start_date: string; end_date: string } }>;
