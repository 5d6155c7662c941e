/*
 * Builds the resident's dashboard and three submenus from fixed tile lists, much like the
 * administrator's menus but with notice kinds attached to many tiles. Each list is made once at
 * module load, and each exported component pairs one list with its own load from the server. The
 * same kind can stand on a dashboard tile and again on an entry of a submenu, so a new kind
 * usually concerns two lists.
 */
import { noticeKinds } from '../../../protocol/community/notifications.ts';
import { residentMay as may } from '../../../protocol/permissions.ts';
import { VISITOR_DASHBOARD_URL } from '../../../protocol/security/visitors.ts';
import {
  DASHBOARD_URL,
  INTERACTION_DASHBOARD_URL,
  MYBUILDING_DASHBOARD_URL,
} from '../../../protocol/shell/dashboards.ts';
import gate from '../../assets/brandenburg-gate.png';
import car from '../../assets/car.png';
import elections from '../../assets/elections.png';
import gatepass from '../../assets/gatepass.png';
import housekeeping from '../../assets/housekeeping.png';
import invoice from '../../assets/invoice.png';
import policeman from '../../assets/policeman.png';
import { entry } from '../../common/blocks/tiles.tsx';
import { useLoad } from '../../common/requests/loading.ts';
import { Dashboard, MenuPage } from '../../common/society/menus.tsx';
import { system } from '../../platform/device.ts';

/**
 * Short names for the kinds that the Interaction tile gathers; the submenu below names its kinds
 * in full.
 */
const { announcement, meeting, event, poll, task, proposal, suggestion } = noticeKinds;
/**
 * Shared by the dashboard's My Visitors tile and the entry of that name in VisitorsMenuList, so
 * both stay tied to the same three kinds.
 */
const visits = [noticeKinds.visitorRequest, noticeKinds.visitorEntry, noticeKinds.visitorExit];

/**
 * The Society Funds tile covers several kinds of accounts, so it takes this list instead of one
 * permission.
 */
const funds = [
  may.seeTransactions,
  may.seeBalanceSheet,
  may.seeIncomeAndExpenditure,
  may.seeCashBook,
  may.seeBankBook,
  may.seeReceiptSummary,
  may.seeBooks,
];
/**
 * Permissions for the single dashboard tile that stands for the whole Interaction menu.
 */
const interaction = [
  may.seeAnnouncements,
  may.seePolls,
  may.seeResources,
  may.seeEvents,
  may.seeTasks,
  may.seeSuggestions,
  may.seeProposals,
];

/**
 * The fourth argument holds permissions and the fifth holds notice kinds. A tile with notices but
 * no permission, such as My Bills, passes an empty list to keep the fifth argument in its place.
 * Either argument may be a single value or a list: Society Funds has several permissions and one
 * kind, My Visitors one permission and three kinds.
 */
const UserDashboardTiles = [
  entry('My Bills', 'Bills', { image: invoice }, [], [noticeKinds.bill, noticeKinds.payment]),
  entry('Emergency Directory', 'Directory', 'phone'),
  entry('Member Dues', 'UserBillCollection', { image: invoice }, may.seeAllDues),
  entry('Society Funds', 'BalanceSheet', 'wallet', funds, noticeKinds.funds),
  entry('Interaction', 'Interaction', 'grid', interaction, [
    announcement,
    meeting,
    event,
    poll,
    task,
    proposal,
    suggestion,
  ]),
  entry('Members', 'MemberList', 'people', may.seeMembers),
  entry('Vehicles', 'VehicleList', { image: car }, may.seeVehicles),
  entry('My Building', 'ApartmentMenu', 'home', [], [noticeKinds.document, noticeKinds.rule]),
  entry('Complains', 'ComplainList', 'note', may.seeComplaints, noticeKinds.complaint),
  entry('Profile', 'ProfileView', 'user'),
  entry('My Visitors', 'GateKeeper', { image: gate }, may.seeVisitors, visits),
];

const UserInteractionMenu = [
  entry('Society Meetings', 'MeetingList', 'clock', may.seeMeetings, noticeKinds.meeting),
  entry('Announcements', 'AnnouncementList', 'microphone', may.seeAnnouncements, noticeKinds.announcement),
  entry('Event', 'EventList', 'calendar', may.seeEvents, noticeKinds.event),
  entry('Voting', 'PollList', { image: elections }, may.seePolls, noticeKinds.poll),
  entry('Society Resources', 'PropertyBookingList', { icon: 'building-o' }, may.seeResources, noticeKinds.booking),
  entry('Proposal', 'ProposalList', 'book-open', may.seeProposals, noticeKinds.proposal),
  entry('Suggestions', 'SuggestionList', 'share-alt', may.seeSuggestions, noticeKinds.suggestion),
  entry('Tasks', 'TodoList', { icon: 'tasks' }, may.seeTasks, noticeKinds.task),
];

/**
 * The rule and document kinds appear here on separate entries, while the dashboard's My Building
 * tile carries both. Documents opens DocumentList, not the administrator's DocumentTab.
 */
const UserApartmentMenuList = [
  entry('Building Info', 'ApartmentView', 'info'),
  entry('Rules', 'RuleList', 'list', [], noticeKinds.rule),
  entry('Documents', 'DocumentList', 'docs', may.seeDocuments, noticeKinds.document),
  entry('Committee Member', 'Committee', 'people', may.seeCommittee),
  entry('Statistics', 'OverView', 'calculator', may.seeStatistics),
  entry('Bank', 'BankList', { icon: 'university' }, may.seeBankDetails, noticeKinds.bank),
];

/**
 * No entry here names a permission; the one for visitors stands on the dashboard's My Visitors
 * tile.
 */
const VisitorsMenuList = [
  entry('My Visitors', 'VisitorList', 'people', [], visits),
  entry('My Daily Helpers', 'StaffUserList', { image: housekeeping }),
  entry('Gate Keeper', 'GateKeeperUserList', { image: policeman }),
  entry('Gate Pass', 'GatePassList', { image: gatepass }),
  entry('Settings', 'VisitorSettings', 'calendar'),
];

/**
 * Unlike the submenus, whose requests have an empty body, the dashboard sends the device's system
 * along with its request.
 */
export const UserDashboard = () => (
  <Dashboard event="User Dashboard" load={useLoad(DASHBOARD_URL, { device: system })} items={UserDashboardTiles} />
);

export const UserInteraction = () => (
  <MenuPage title="Interaction" items={UserInteractionMenu} load={useLoad(INTERACTION_DASHBOARD_URL, {})} />
);

export const UserApartmentMenu = () => (
  <MenuPage title="My Building" items={UserApartmentMenuList} load={useLoad(MYBUILDING_DASHBOARD_URL, {})} />
);

/**
 * The address is the one that the administrator's gate keeper menu loads too, so a change to its
 * response affects both menus.
 */
export const UserGateKeeper = () => (
  <MenuPage title="Visitors" items={VisitorsMenuList} load={useLoad(VISITOR_DASHBOARD_URL, {})} />
);
