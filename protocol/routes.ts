import type { Role } from './endpoint.ts';

export type Navigator = {
  kind: 'stack' | 'drawer';
  /** The route that it opens at. */
  first: string;
  /** What each route opens: a screen by its name, or another navigator. */
  routes: Readonly<Record<string, string | Navigator>>;
  /** The role app whose side bar a drawer holds; "person" outside the role apps. */
  sideBar?: Registry;
};

/** The lists of screens and side bars: one for each role app, and one for the screens outside them. */
export type Registry = 'person' | Role;

const stack = <const Routes extends Navigator['routes']>(first: NoInfer<keyof Routes & string>, routes: Routes) => ({
  kind: 'stack' as const,
  first,
  routes,
});

const drawer = <const Routes extends Navigator['routes']>(sideBar: Registry, routes: Routes) => ({
  kind: 'drawer' as const,
  first: 'Dashboard',
  sideBar,
  routes,
});

type Screens<Prefix extends string, Route extends string, Others> = {
  readonly [Name in Route]: Name extends keyof Others ? Others[Name] : `${Prefix}${Name}`;
};

/** The routes of a role app's stack. A screen's name is the prefix plus the route's name, except for `others`. */
const screens = <
  const Prefix extends string,
  const Route extends string,
  const Others extends Partial<Record<Route, string>>,
>(
  prefix: Prefix,
  routes: readonly Route[],
  others: Others,
) =>
  Object.fromEntries(routes.map(route => [route, others[route] ?? prefix + route])) as Screens<Prefix, Route, Others>;

const admin = screens(
  'Admin',
  // prettier-ignore
  [
    'VehicleList', 'VehicleSearch', 'VehicleManage', 'UnitVehicle', 'Dashboard', 'Interaction', 'MemberList',
    'MemberManage', 'MemberHistoryList', 'MemberHistoryManage', 'MemberMultipleOwner', 'UserRole', 'MemberSearch',
    'MemberDetails', 'MemberHistoryView', 'BillManage', 'BillSettings', 'BillTypes', 'BillTypesNotRegularManage',
    'BillTypesNotRegular', 'BillTypePaid', 'BillCollection', 'BillOverdues', 'BillUnit', 'BillHistoryUnit',
    'GeneratedBills', 'BillConfirmView', 'BillDetailsView', 'GroupBillDetailsView', 'BillView', 'GenerateBill',
    'GenerateEditBill', 'GroupGenerateEditBill', 'GenerateBillStatistics', 'GenerateBillUnitNew', 'GroupGeneratedBills',
    'GroupBillConfirmView', 'GroupBillSettings', 'GroupGenerateBill', 'GroupBillManageUnitView', 'GenerateVariableBill',
    'BillTypeManage', 'InvoiceAllItem', 'InvoiceGateway', 'InvoiceVariable', 'Invoice', 'BillPayment',
    'WalletBillReceipt', 'Wallet', 'WalletView', 'AddMoneyWallet', 'EditMoneyWallet', 'AnnouncementList',
    'AnnouncementManage', 'AnnouncementView', 'AnnouncementStatistics', 'MeetingList', 'MeetingAttendList',
    'MeetingManage', 'MeetingView', 'PropertyList', 'PropertyManage', 'PropertyView', 'PropertyBookingList',
    'PropertyBookingManage', 'PropertyBookingView', 'PropertyBookingConfirm', 'PropertyBookingCancel', 'PollList',
    'PollManage', 'PollView', 'PollResult', 'PollWing', 'EventList', 'EventManage', 'EventWings', 'EventManageAttend',
    'Balance', 'BalanceManage', 'BalanceSheet', 'BalanceSheetManage', 'LedgerAccounts', 'LedgerAccountManage',
    'BalanceSheetStatement', 'BillPaymentReceipt', 'BillPaymentReceiptView', 'TransactionMemberAdvanced',
    'TransactionMemberAdvancedView', 'BalanceSheetView', 'NumberDirectory', 'NumberDirectoryView',
    'NumberDirectoryManage', 'Permission', 'PermissionManage', 'RoleManage', 'Notification', 'Profile', 'ProfileView',
    'ManageApartment', 'ChangePassword', 'RuleList', 'RuleManage', 'RuleView', 'AdminUserList', 'AdminUserView',
    'AdminUserManage', 'Statistics', 'OverView', 'IntroWings', 'IntroAdmin', 'ComplainList', 'ComplainManage',
    'ComplainMessage', 'ManageSMS', 'SMSSettings', 'SMSMessage', 'SMSSummary', 'DocumentTab', 'DocumentList',
    'DocumentView', 'DocumentManage', 'AllUserDocumentList', 'UserDocumentList', 'UserDocumentView',
    'UserDocumentManage', 'VendorList', 'VendorView', 'VendorManage', 'Accounting', 'Voucher', 'VoucherPayment',
    'VoucherReceipt', 'VoucherIncome', 'VoucherContra', 'VoucherPurchase', 'VoucherJournal', 'BankList', 'BankManage',
    'BankView', 'Directory', 'Transactions', 'TransactionsBillReceipt', 'TransactionsView',
    'TransactionsOpeningBalance', 'AccoutingReport', 'AccoutingReportBS', 'AccoutingReportBank', 'AccoutingReportCash',
    'AccoutingReportPL', 'ApartmentMenu', 'ApartmentView', 'BillMenu', 'Bills', 'Advance', 'AdvancePayment',
    'BillsOverdue', 'TOC', 'Privacy', 'PasswordAsk', 'Help', 'HelpMenu', 'BillSummeryView', 'BillSummary',
    'OwnerMember', 'BillItemManage', 'BillBulkWater', 'BillItemLists', 'BillItemCreate', 'VariabledItemPlaced', 'Wings',
    'ManageWings', 'ManageSocietyWings', 'ManageCommercialWings', 'ManageApartmentWings', 'WingConfirmation',
    'BillItemUnitManage', 'InvoiceAllItemEdit', 'InvoiceItemUnitEdit', 'PGSettings', 'GateKeeper', 'StaffUserList',
    'StaffUserView', 'StaffUserManage', 'StaffAttendance', 'StaffUserSearch', 'GateKeeperUserList',
    'GateKeeperUserView', 'GateKeeperUserManage', 'VisitorStatistics', 'VisitorList', 'VisitorView',
    'GateKeeperGateList', 'GateKeeperGateManage', 'GateKeeperGateDetail', 'GatePassManage', 'GatePassList',
    'GatePassView', 'MemberStatement', 'DailyHelperUserList', 'UserReceiptList', 'ProposalList', 'ProposalManage',
    'ProposalMessage', 'SuggestionList', 'SuggestionManage', 'SuggestionMessage', 'ComplainAssign', 'TaskList',
    'TaskManage', 'TaskMessage', 'TaskAssign', 'PollVote', 'StaffMessage', 'WalletRefundAmount', 'WalletChequeBounce',
    'GenerateBillSchedule', 'GenerateBillConfirmSchedule', 'BillTypeList',
  ],
  {
    BillTypesNotRegularManage: 'AdminBillTypeNotRegularManage',
    BillTypePaid: 'AdminBillPaid',
    BillOverdues: 'AdminBillCollectionOverdues',
    BillHistoryUnit: 'AdminBillUnitHistory',
    GenerateBillStatistics: 'AdminBillStatistics',
    GenerateBillUnitNew: 'AdminBillUnitNew',
    AddMoneyWallet: 'AdminAddMontyWallet',
    EditMoneyWallet: 'AdminEditMontyWallet',
    PropertyBookingList: 'AdminPropertyBookingAll',
    EventManageAttend: 'AdminEventAttend',
    LedgerAccounts: 'AdminLedgerAccount',
    BalanceSheetStatement: 'AdminBalanceStatement',
    TransactionMemberAdvanced: 'AdminTransactionAdvancedList',
    TransactionMemberAdvancedView: 'AdminTransactionAdvancedView',
    Permission: 'AdminPermissionList',
    Notification: 'AdminNotificationList',
    ManageApartment: 'AdminApartmentProfile',
    AdminUserList: 'AdminUserList',
    AdminUserView: 'AdminUserView',
    AdminUserManage: 'AdminUserManage',
    IntroAdmin: 'AdminIntroduction',
    ManageSMS: 'AdminSMS',
    Transactions: 'AdminTransaction',
    TransactionsBillReceipt: 'AdminTransactionBillReceipt',
    TransactionsView: 'AdminTransactionView',
    TransactionsOpeningBalance: 'AdminOpeningBalance',
    BillMenu: 'AdminBillsIndex',
    Bills: 'AdminBillsIndex',
    Privacy: 'AdminPrivacy_Policy',
    BillSummeryView: 'AdminBillSummaryView',
    OwnerMember: 'AdminOwnerDetails',
    VariabledItemPlaced: 'AdminVariableItemPlaced',
    BillItemUnitManage: 'AdminBillItemUnitCreate',
    InvoiceAllItemEdit: 'AdminInvoiceAllEdit',
    StaffUserList: 'StaffUserList',
    StaffUserView: 'StaffUserView',
    StaffUserManage: 'StaffUserManage',
    StaffAttendance: 'AdminStaffUserAttendance',
    GateKeeperUserList: 'GateKeeperUserList',
    GateKeeperUserView: 'GateKeeperUserView',
    GateKeeperUserManage: 'GateKeeperUserManage',
    VisitorStatistics: 'AdminVisitor',
    VisitorList: 'AdminVisitorLists',
    GateKeeperGateList: 'GateKeeperGateList',
    GateKeeperGateManage: 'GateKeeperGateManage',
    GateKeeperGateDetail: 'GateKeeperGateDetail',
    MemberStatement: 'AdminMemberLedgerAccount',
    GenerateBillSchedule: 'AdminBillManageSchedule',
    GenerateBillConfirmSchedule: 'AdminBillConfirmSchedule',
  },
);

const user = screens(
  'User',
  // prettier-ignore
  [
    'Dashboard', 'VehicleSearch', 'VehicleManage', 'MyVehicle', 'Committee', 'VehicleList', 'MemberList',
    'MemberSearch', 'MemberDetail', 'Bills', 'InvoiceVariable', 'Invoice', 'UserBillReceipt', 'BillPayment',
    'PaymentMethod', 'ICICIPayment', 'UploadReceipt', 'BillManage', 'Profile', 'ProfileView', 'AnnouncementList',
    'AnnouncementView', 'MeetingList', 'MeetingView', 'Balance', 'BalanceView', 'Notification', 'NumberDirectory',
    'Feedback', 'ChangePassword', 'RuleList', 'OverView', 'BalanceSheet', 'BalanceSheetStatement', 'BalanceSheetView',
    'PropertyList', 'PropertyView', 'PropertyBookingList', 'PropertyBookingManage', 'PropertyBookingView', 'PollList',
    'PollResult', 'PollManage', 'PollView', 'EventList', 'EventManage', 'EventView', 'ContactUS', 'IntroUser',
    'ComplainList', 'ComplainManage', 'ComplainMessage', 'DocumentList', 'DocumentView', 'VendorList', 'VendorView',
    'BankList', 'BankView', 'Directory', 'Transactions', 'TransactionsView', 'TOC', 'Privacy', 'Wallet', 'WalletView',
    'Interaction', 'ApartmentMenu', 'ApartmentView', 'TransactionsBillReceipt', 'BillPaymentReceiptView',
    'TransactionMemberAdvanced', 'TransactionMemberAdvancedView', 'InvoiceAllItem', 'BillSummary', 'MobiKwikPayment',
    'Accounting', 'AccoutingReport', 'AccoutingReportBS', 'AccoutingReportBank', 'AccoutingReportCash',
    'AccoutingReportPL', 'VisitorList', 'VisitorView', 'VisitorSettings', 'GatePassManage', 'GatePassList',
    'GatePassStaff', 'GatePassStaffManage', 'GateKeeper', 'StaffUserList', 'StaffUserSearch', 'StaffUserView',
    'StaffUserManage', 'StaffAttendance', 'GatePassView', 'GateKeeperUserList', 'GateKeeperUserView', 'RazorPayPayment',
    'BillError', 'BillSuccess', 'UsereasebuzzPayment', 'UserpaytmPayment', 'UserBillCollection', 'BillUnit',
    'ProposalList', 'ProposalManage', 'ProposalMessage', 'SuggestionList', 'SuggestionManage', 'SuggestionMessage',
    'ComplainAssignList', 'TodoList', 'TodoMessage', 'UserLedgerStatement',
  ],
  {
    Committee: 'UserCommiteeList',
    UserBillReceipt: 'UserBillReceipt',
    AnnouncementView: 'UserAnnouncementManage',
    MeetingView: 'UserMeetingManage',
    Feedback: 'UserFeedbackManage',
    BalanceSheetStatement: 'UserBalanceStatement',
    PropertyBookingList: 'UserPropertyBookingAll',
    IntroUser: 'UserIntroduction',
    BankList: 'UserBank',
    Transactions: 'UserTransaction',
    TransactionsView: 'UserTransactionView',
    TOC: 'AdminTOC',
    Privacy: 'AdminPrivacy_Policy',
    TransactionsBillReceipt: 'UserTransactionBillReceipt',
    TransactionMemberAdvanced: 'UserTransactionAdvancedList',
    TransactionMemberAdvancedView: 'UserTransactionAdvancedView',
    MobiKwikPayment: 'UserMobiKwik',
    Accounting: 'UserAccouting',
    StaffAttendance: 'UserStaffUserAttendance',
    UsereasebuzzPayment: 'UsereasebuzzPayment',
    UserpaytmPayment: 'UserpaytmPayment',
    UserBillCollection: 'UserBillCollection',
    UserLedgerStatement: 'UserLedgerAccount',
  },
);

const visitor = screens(
  'Gatekeeper',
  // prettier-ignore
  [
    'VisitorManage', 'VisitorWaiting', 'VisitorList', 'VisitorExitList', 'VisitorQueueList', 'VisitorStaffExitList',
    'VisitorInOut', 'SelectMember', 'GatePassValidate', 'StaffUserList', 'Dashboard', 'Members', 'Vehicle',
    'Notification', 'GatePassList', 'VisitorSearch', 'TodoList', 'TodoMessage', 'Directory',
  ],
  {
    VisitorInOut: 'GatekeeperVisitorDetailsView',
    SelectMember: 'GatekeeperVisitorMember',
    StaffUserList: 'GatekeeperStaff',
    Notification: 'GatekeeperNotificationList',
  },
);

const worker = screens(
  'Worker',
  // prettier-ignore
  [
    'ProfileView', 'ProfileManage', 'ServiceView', 'Notification', 'TodoList', 'TodoMessage', 'Dashboard', 'Attendance',
  ],
  {},
);

const vendor = screens(
  'Vendor',
  // prettier-ignore
  [
    'ProfileView', 'ProfileManage', 'ServiceView', 'Notification', 'VendorDashboard', 'ComplainList', 'ComplainManage',
    'ComplainMessage',
  ],
  {
    VendorDashboard: 'VendorDashboard',
  },
);

const adminApp = drawer('admin', {
  Dashboard: stack('Dashboard', admin),
  ContactUS: 'AdminContactUS',
  WingContactUS: 'AdminWingsContactUS',
  Feedback: 'AdminFeedbackManage',
});
const userApp = drawer('user', { Dashboard: stack('Dashboard', user) });
const visitorApp = drawer('visitor', { Dashboard: stack('Dashboard', visitor) });
const workerApp = drawer('worker', { Dashboard: stack('ServiceView', worker) });
const vendorApp = drawer('vendor', { Dashboard: stack('VendorDashboard', vendor) });

const person = stack('SocietyAll', {
  SocietyAll: 'SocietyAll',
  SocietyJoin: 'SocietyJoin',
  SocietyCreate: 'SocietyCreate',
  GlobalSearch: 'GlobalSearch',
  SocietySelect: 'SocietySelect',
  SocietyUnit: 'SocietyUnit',
  SplashScreen: 'AdminSplashScreen',
  SponserAds: 'SponserAds',
  TOC: 'AdminTOC',
  Aboutus: 'AdminAboutus',
  Privacy: 'AdminPrivacy_Policy',
  ContactUS: 'AdminContactUS',
  Feedback: 'AdminFeedbackManage',
  ChangePassword: 'UserChangePassword',
  PersonalProfile: 'PersonalProfile',
  PersonalProfileView: 'PersonalProfileView',
  Wings: 'AdminWings',
  IntroWings: 'AdminIntroWings',
  ManageSocietyWings: 'AdminManageSocietyWings',
  ManageApartmentWings: 'AdminManageApartmentWings',
  WingConfirmation: 'AdminWingConfirmation',
  WingContactUS: 'AdminWingsContactUS',
  PasswordAsk: 'AdminPasswordAsk',
  RegisterOTP: 'ContactOTP',
  DownloadNewVersion: 'DownloadNewVersion',
  Migration: 'Migration',
  SocietyNotification: 'SocietyNotification',
  AdminDashboard: adminApp,
  GateKeeper: visitorApp,
  WorkerDashboard: workerApp,
  VendorDashboard: vendorApp,
  UserDashboard: userApp,
  GateIdentity: 'UserVisitorID',
  ClassifiedList: 'ClassifiedList',
  ClassifiedDetail: 'ClassifiedDetail',
  ClassifiedInterestedManage: 'ClassifiedInterestedManage',
  MyClassifiedList: 'MyClassifiedList',
  MyClassifiedManage: 'MyClassifiedManage',
  MyClassifiedDetail: 'MyClassifiedDetail',
  MyClassifiedInterestedList: 'MyClassifiedInterestedList',
  MyClassifiedInterestedDetail: 'MyClassifiedInterestedDetail',
  UserServiceRegister: 'UserServiceRegister',
});

const login = stack('Spalsh', {
  Login: 'AdminLogin',
  Spalsh: 'Spalsh',
  Register: 'UserRegister',
  RegisterOTP: 'ContactOTP',
  LoginOTP: 'AdminLoginOTP',
  ForgetPassword: 'ForgetPassword',
  SplashScreen: 'AdminSplashScreen',
  // Registration links here, before any role app can be entered.
  ContactUS: 'AdminContactUS',
});

/** Every screen that the app can open. The server names routes too, so their names and their order stay as they are. */
export const tree = stack('Drawer', {
  Drawer: login,
  AdminAuth: adminApp,
  UserAuth: userApp,
  IntroAdmin: 'AdminIntroduction',
  IntroUser: 'UserIntroduction',
  DownloadNewVersion: 'DownloadNewVersion',
  RegisterOTP: 'ContactOTP',
  SocietyAction: drawer('person', { Dashboard: person }),
  GatekeeperAuth: visitorApp,
});

type RoutesOf<Target> = Target extends { routes: infer Routes } ? keyof Routes | RoutesOf<Routes[keyof Routes]> : never;
type ScreensOf<Target> = Target extends { routes: infer Routes } ? ScreensOf<Routes[keyof Routes]> : Target;

export type RouteName = RoutesOf<typeof tree>;
export type ScreenName = ScreensOf<typeof tree>;
/** The screens that can open before a role app is entered. */
export type PersonScreen = Extract<Targets<typeof tree> | Targets<typeof login> | Targets<typeof person>, string>;
type Targets<Of extends Navigator> = Of['routes'][keyof Of['routes']];

/** The screens that a route name opens, in all the navigators that have it. */
export type TargetsOf<Name, Target = typeof tree> = Target extends { routes: infer Routes }
  ? Extract<Routes[Name & keyof Routes], string> | TargetsOf<Name, Exclude<Routes[keyof Routes], string>>
  : never;

/** A route name that takes any parameters. */
export type UncheckedRoute = string & { readonly unchecked: true };

/**
 * For a route that the server names, in a response, a notification or a push: the compiler checks neither the name nor
 * the parameters. An unknown name opens nothing, and a screen that lacks its parameters shows that it has failed.
 */
export const uncheckedRoute = (name: string) => name as UncheckedRoute;
