/*
 * Builds the administrator's dashboard and its three submenus from fixed lists of tiles. The lists
 * are made once, when the module loads, and are handed whole to Dashboard or MenuPage together
 * with the permission that belongs to a tile. The dashboard and the gate keeper menu also load
 * data from the server, while the other two menus work from their lists alone.
 */
import { adminMay as may } from '../../../protocol/permissions.ts';
import { VISITOR_DASHBOARD_URL } from '../../../protocol/security/visitors.ts';
import { DASHBOARD_URL } from '../../../protocol/shell/dashboards.ts';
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
import { JoiningCode } from './invitation.tsx';

/**
 * One tile stands for a whole menu of pages, so it takes a list of permissions where most tiles
 * take a single one.
 */
const interaction = [
  may.seeMeetings,
  may.seeEventsAndLedgerEntries,
  may.seePolls,
  may.seeBookings,
  may.sendSms,
  may.seeTasks,
];

/**
 * The label and the route are independent: "Accounting" opens BalanceSheet, so a label can be
 * reworded without touching navigation. A plain string names an icon, while an object supplies an
 * image. My Building passes no permission here; the entries behind that heading in
 * ApartmentMenuList mostly carry their own.
 */
const AdminDashboardTiles = [
  entry(' Bills', 'BillMenu', { image: invoice }, may.seeBills),
  entry('Emergency Directory', 'Directory', 'phone', may.seeDirectory),
  entry('Accounting', 'BalanceSheet', 'wallet', may.seeBooks),
  entry('Interaction', 'Interaction', 'grid', interaction),
  entry('Members', 'MemberList', 'people', may.seeMembers),
  entry('Vehicles', 'VehicleList', { image: car }, may.seeVehicles),
  entry('My Building', 'ApartmentMenu', 'home'),
  entry('Complains', 'ComplainList', 'note', may.seeComplaints),
  entry('Help Desk', 'HelpMenu', 'question', may.seeComplaints),
  entry('Gate Keeper', 'GateKeeper', { image: gate }, [may.seeVisitors, may.seeGates, may.seeGatekeepers]),
];

const AdminInteractionMenu = [
  entry('Society Meeting', 'MeetingList', 'clock', may.seeMeetings),
  entry('Announcements', 'AnnouncementList', 'microphone', may.seeAnnouncements),
  entry('Event', 'EventList', 'calendar', may.seeEventsAndLedgerEntries),
  entry('Voting', 'PollList', { image: elections }, may.seePolls),
  entry('Society Resources', 'PropertyBookingList', { icon: 'building-o' }, may.seeBookings),
  entry('Proposal', 'ProposalList', 'book-open', may.seeProposals),
  entry('Suggestions', 'SuggestionList', 'share-alt', may.seeSuggestions),
  entry('Tasks', 'TaskList', { icon: 'building-o' }, may.seeTasks),
  entry('SMS', 'ManageSMS', 'envelope', may.sendSms),
];

/**
 * Permission and Payment Gateway hang on the same permission, so one cannot be granted without the
 * other. Building Info and Statistics name none.
 */
const ApartmentMenuList = [
  entry('Wings', 'Wings', { icon: 'building-o' }, may.setUpWings),
  entry('Building Info', 'ApartmentView', 'info'),
  entry('Rules', 'RuleList', 'list', may.seeRules),
  entry('Documents', 'DocumentTab', 'docs', may.seeDocuments),
  entry('Bank', 'BankList', 'organization', may.editBankDetails),
  entry('Statistics', 'OverView', 'calculator'),
  entry('Society Staff', 'StaffUserList', 'user-follow', may.seeStaff),
  entry('Admin', 'AdminUserList', 'user-follow', may.seeAdmins),
  entry('Permission', 'Permission', 'key', may.seePermissionsAndPaymentMethods),
  entry('Payment Gateway', 'PGSettings', { icon: 'credit-card' }, may.seePermissionsAndPaymentMethods),
];

/**
 * These entries use the same three permissions that the dashboard's Gate Keeper tile lists. An
 * entry with a further permission needs it added to that tile too.
 */
const GateKeeperMenuList = [
  entry('Gate Keepers', 'GateKeeperUserList', { image: policeman }, may.seeGatekeepers),
  entry('Gates', 'GateKeeperGateList', { image: gate }, may.seeGates),
  entry('GatePass', 'GatePassList', { image: gatepass }, may.seeGates),
  entry('Daily Helper', 'DailyHelperUserList', { image: housekeeping }, may.seeGates),
  entry('Visitor Statistics and History', 'VisitorStatistics', 'people', may.seeVisitors),
];

export function AdminDashboard() {
  // One load feeds both the dashboard and the joining code inside it, so it is kept in a variable
  // instead of being written into the props.
  const load = useLoad(DASHBOARD_URL, {});
  // Before a response arrives the optional chain yields undefined, and spreading that passes no
  // props. JoiningCode then falls back to its empty defaults.
  return (
    <Dashboard event="Admin Dashboard" load={load} items={AdminDashboardTiles}>
      <JoiningCode {...load.response?.data?.apartment} />
    </Dashboard>
  );
}

export const AdminInteraction = () => <MenuPage title="Interaction" items={AdminInteractionMenu} />;

export const AdminApartmentMenu = () => <MenuPage title="My Building" items={ApartmentMenuList} />;

/**
 * The load is a hook call of this component even though it stands inside the props, so it must run
 * on every render and never behind a condition.
 */
export const AdminGateKeeper = () => (
  <MenuPage title="Gate Keeper" items={GateKeeperMenuList} load={useLoad(VISITOR_DASHBOARD_URL, {})} />
);
