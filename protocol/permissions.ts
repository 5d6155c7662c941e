import type { Role } from './endpoint.ts';

type Right = [id: number, label: string];
type Table = Record<string, Record<string, Right>>;

// A second group is of no use without these, so both list them. A right is one value: its boxes tick together.
const seeBills: Right = [144, 'See the bills'];
const seeEventsAndLedgerEntries: Right = [90, 'See the events and the entries of a ledger account'];
const seeTasks: Right = [199, 'See the tasks'];

/** What an admin role can allow, in the order and words of its editor. The label of an id that guards several things names them all. */
const adminTable = {
  Members: {
    seeMembers: [143, 'See the members'],
    addMember: [68, 'Add a member'],
    openMemberMenu: [69, "Open a member's menu"],
    editMemberOrAnnouncement: [81, 'Edit a member or an announcement'],
    deleteMember: [73, 'Delete a member'],
    decideJoinRequest: [133, 'Accept or decline a join request'],
    swapOwnerAndTenant: [134, 'Swap owner and tenant'],
    seeBillHistory: [135, "See a member's bill history"],
    seePastMembers: [136, 'See past members'],
    editPastMember: [24, 'Add or edit a past member'],
    downloadMembers: [217, 'Download the member list'],
  },
  Vehicles: {
    seeVehicles: [75, 'See the vehicles'],
    seeUnitVehicles: [76, "See a unit's vehicles"],
    editVehicle: [74, 'Add or edit a vehicle'],
    downloadVehicles: [218, 'Download the vehicle list'],
  },
  'My building': {
    editSociety: [35, 'Edit the building info'],
    setUpWings: [104, 'See and set up the wings'],
    editBankDetails: [138, 'See and edit the bank details'],
    seeRules: [153, 'See the rules'],
    addRule: [152, 'Add a rule'],
    editRule: [154, 'Edit a rule'],
    deleteRule: [155, 'Delete a rule'],
    seeDocuments: [95, 'See the documents'],
    addDocument: [91, 'Add a document'],
    editDocument: [93, 'Edit a document'],
    deleteDocument: [150, 'Delete a document'],
  },
  'Admins and permissions': {
    seeAdmins: [165, 'See the admins'],
    addAdminOrGatekeeper: [127, 'Add an admin or a gatekeeper'],
    editAdminOrGatekeeper: [128, 'Edit an admin or a gatekeeper'],
    deleteAdminOrGatekeeper: [129, 'Delete an admin or a gatekeeper'],
    seePermissionsAndPaymentMethods: [164, 'See permissions, choose payment methods'],
    changePermissions: [100, 'Change permissions'],
    addRole: [99, 'Add an admin role'],
  },
  Bills: {
    seeBills,
    generateBill: [28, 'Generate a bill'],
    editBill: [47, 'Edit a bill and notify members'],
    addBillItem: [64, 'Add an item to a bill'],
    deleteBill: [146, 'Delete a bill'],
    enterReadings: [166, 'Enter meter readings'],
    seeBillStatistics: [147, "See a bill's statistics"],
    printBills: [125, 'Print the bills of a period'],
    downloadDues: [49, 'Print one bill, download dues and receipts'],
    editBillSettings: [145, 'Edit the bill instructions'],
  },
  Payments: {
    seeBills,
    seeDuesAndReceipts: [46, 'See dues and receipts'],
    seeReceiptSummary: [63, 'See the receipt summary'],
    receivePayment: [45, 'Record, accept or reject a payment'],
    receiveAdvance: [66, 'Record an advance payment'],
    refund: [208, 'Refund a payment'],
    seeWallet: [149, "See a unit's wallet"],
    seeStatement: [190, "See a unit's statement"],
    editReceipt: [169, 'Edit a receipt or a wallet entry'],
    deleteReceiptOrAnnouncement: [79, 'Delete a receipt, a wallet entry or an announcement'],
  },
  Accounting: {
    seeBooks: [139, 'See the books'],
    addBook: [115, 'Add a book'],
    editBook: [141, 'Edit a book'],
    deleteBook: [117, 'Delete a book'],
    seeLedgerAccounts: [137, 'See the ledger accounts'],
    addLedgerAccount: [29, 'Add a ledger account'],
    editLedgerAccount: [116, 'Edit a ledger account'],
    deleteLedgerAccount: [118, 'Delete a ledger account'],
    editOpeningBalances: [122, 'Enter opening balances'],
    seeTransactions: [123, 'See the transactions'],
    seeEventsAndLedgerEntries,
    addVoucher: [119, 'Add a voucher'],
    editVoucher: [120, 'Edit or download a voucher'],
    deleteVoucher: [121, 'Delete a voucher'],
    editExpense: [44, 'Add or edit an expense'],
    seeReports: [124, 'See the financial reports'],
    downloadReports: [140, 'Download transactions, reports and receipts'],
  },
  'Announcements and meetings': {
    seeAnnouncements: [183, 'See the announcements'],
    seeMeetings: [80, 'See the meetings'],
    addAnnouncementOrMeeting: [78, 'Add an announcement or a meeting'],
    editMeeting: [184, 'Edit a meeting'],
    deleteMeeting: [182, 'Delete a meeting'],
    writeMeetingResult: [185, 'Write the result of a meeting'],
    seeParticipants: [186, 'See the participants of a meeting'],
    recordReply: [187, "See and record a unit's reply"],
    sendSms: [168, 'Send SMS'],
  },
  'Events and voting': {
    seeEventsAndLedgerEntries,
    addEvent: [87, 'Add an event'],
    editEvent: [88, 'Edit an event'],
    deleteEvent: [89, 'Delete an event'],
    recordAttendance: [132, "Record a unit's answer to an event"],
    seePolls: [130, 'See the polls'],
    addPoll: [82, 'Add a poll'],
    closePoll: [85, 'Close a poll'],
    deletePoll: [84, 'Delete a poll'],
  },
  'Society resources': {
    seeBookings: [161, 'See the bookings'],
    decideBooking: [160, 'Confirm or cancel a booking'],
    seeResources: [42, 'See the resources'],
    bookResource: [156, 'Book a resource'],
    addResource: [157, 'Add a resource'],
    editResource: [158, 'Edit a resource'],
    deleteResource: [159, 'Delete a resource'],
  },
  'Complaints, proposals and suggestions': {
    seeComplaints: [151, 'See the complaints and the help desk'],
    addComplaint: [111, 'Add a complaint'],
    editComplaint: [112, 'Edit a complaint'],
    deleteComplaint: [167, 'Delete a complaint'],
    seeProposals: [192, 'See the proposals'],
    addProposal: [191, 'Add a proposal'],
    editProposal: [194, 'Edit a proposal'],
    deleteProposal: [193, 'Delete a proposal'],
    seeSuggestions: [195, 'See the suggestions'],
    addSuggestion: [196, 'Add a suggestion'],
    editSuggestion: [197, 'Edit a suggestion'],
    deleteSuggestion: [198, 'Delete a suggestion'],
    seeTasks,
  },
  Tasks: {
    seeTasks,
    addTask: [200, 'Add a task'],
    editTask: [201, 'Edit a task'],
    deleteTask: [202, 'Delete a task'],
  },
  'Gates and staff': {
    seeGates: [175, 'Manage gates, gate passes and daily helpers'],
    seeGatekeepers: [170, 'See the gatekeepers'],
    seeVisitors: [174, 'See the visitors'],
    seeStaff: [177, 'See the society staff'],
    addStaff: [176, 'Add a staff member'],
    editStaff: [178, 'Edit or remove a staff member'],
  },
  'Emergency directory': {
    seeDirectory: [131, 'See the directory'],
    addDirectoryEntry: [108, 'Add a number or a vendor'],
    editDirectoryEntry: [109, 'Edit a number or a vendor'],
    deleteDirectoryEntry: [110, 'Delete a number or a vendor'],
  },
} satisfies Table;

/** What the committee can allow to owners and to tenants. */
const residentTable = {
  'My building': {
    seeMembers: [1, 'See the members'],
    seeCommittee: [20, 'See the committee'],
    seeVehicles: [2, 'See the vehicles'],
    seeDocuments: [54, 'See the documents'],
    seeBankDetails: [55, 'See the bank details'],
    seeStatistics: [18, 'See the statistics'],
  },
  Visitors: {
    seeVisitors: [189, 'Manage visitors, gate passes and daily helpers'],
  },
  Interaction: {
    seeMeetings: [180, 'See and answer meetings'],
    seeAnnouncements: [10, 'See the announcements'],
    seeEvents: [19, 'See and answer events'],
    seePolls: [21, 'Vote in polls'],
    seeResources: [22, 'Book society resources'],
    seeComplaints: [23, 'Make complaints'],
    seeProposals: [207, 'Make proposals'],
    seeSuggestions: [206, 'Make suggestions'],
    seeTasks: [205, 'See their tasks'],
  },
  'Society funds': {
    seeBooks: [211, 'See the books'],
    seeTransactions: [9, 'See the transactions'],
    seeBalanceSheet: [209, 'See the balance sheet'],
    seeIncomeAndExpenditure: [210, 'See income and expenditure'],
    seeCashBook: [212, 'See the cash book'],
    seeBankBook: [213, 'See the bank book'],
    seeReceiptSummary: [214, 'See the receipt summary'],
  },
  'For committee members': {
    seeAllDues: [215, 'See the dues of every unit'],
  },
} satisfies Table;

/** Ids that are part of a map although no screen checks them. */
const unused = { admin: [36, 56, 57], user: [36, 56, 117, 140, 141, 201, 202] };

type Names<Groups> = { [Group in keyof Groups]: keyof Groups[Group] }[keyof Groups];
const idsByName = <Groups extends Table>(table: Groups) =>
  Object.fromEntries(
    Object.values(table).flatMap(group => Object.entries(group).map(([name, [id]]) => [name, id])),
  ) as Record<Names<Groups>, number>;

/** The ids by name, for code: `{ permission: adminMay.deleteMember }`. */
export const adminMay = idsByName(adminTable);
export const residentMay = idsByName(residentTable);
export const guardMay = { seeQueueAndTasks: 80 };

/** What holds for the whole society. Their map denies it to committee members who are limited to a wing. */
export const forAllWings: readonly number[] = [
  adminMay.changePermissions,
  adminMay.addRole,
  adminMay.addBook,
  adminMay.editBook,
  adminMay.deleteBook,
  adminMay.addLedgerAccount,
  adminMay.editLedgerAccount,
  adminMay.deleteLedgerAccount,
  adminMay.editOpeningBalances,
];

/** Every id of a role's map. Guards, workers and vendors have theirs from the server; nobody edits them. */
export const permissionIds: Record<Role, readonly number[]> = {
  admin: [...Object.values(adminMay), ...unused.admin],
  user: [...Object.values(residentMay), ...unused.user],
  visitor: [80, 201, 202],
  worker: [200, 201, 202],
  vendor: [111, 112, 167],
};

export type PermissionModule = { name: string; permissions: { id: number; name: string; help_text: string }[] };

const modulesOf = (table: Table): PermissionModule[] =>
  Object.entries(table).map(([name, group]) => ({
    name,
    permissions: Object.values(group).map(([id, label]) => ({ id, name: label, help_text: '' })),
  }));

/** The groups that the editors show: `module` for owners and tenants, `admin_module` for admin roles. */
export const permissionModules = {
  module: modulesOf(residentTable),
  admin_module: modulesOf(adminTable),
};

/** A permission as the editors of a role's rights name it. */
export const permissionName = (role: Role, id: number) =>
  permissionModules[role === 'admin' ? 'admin_module' : 'module']
    .flatMap(({ permissions }) => permissions)
    .find(permission => permission.id === id)?.name;

/** "md" and an id to 1 (allowed) or 0. A society's founder has an empty list, which allows everything. */
export type PermissionMap = Record<string, number | string> | [];
export type CompleteMap = Record<string, 0 | 1>;

/** A missing key is neither 0 nor 1. */
const valueOf = (map: PermissionMap, id: number) => Number((map as Record<string, number | string>)[`md${id}`]);

/** A map with these ids and no others: all 1, all 0, or 1 only where `given` has a 1. */
export function completeMap(ids: readonly number[], given: 0 | 1 | Record<string, number | string>): CompleteMap {
  const allowed = (id: number) => (typeof given === 'number' ? given : valueOf(given, id)) === 1;
  return Object.fromEntries(ids.map(id => [`md${id}`, allowed(id) ? 1 : 0]));
}

/** The map of each role until the committee changes it. */
export const defaultMaps: Record<Role, CompleteMap> = {
  admin: completeMap(permissionIds.admin, 0),
  user: {
    ...completeMap(permissionIds.user, 1),
    ...completeMap([residentMay.seeAllDues, ...unused.user], 0),
  },
  visitor: completeMap(permissionIds.visitor, 1),
  worker: completeMap(permissionIds.worker, 1),
  vendor: completeMap(permissionIds.vendor, 1),
};

type Ids = number | readonly number[];

/**
 * 0 marks a record that its reader can't change, whatever their role allows: it concerns other wings than theirs, or is a
 * committee member with further rights.
 */
export type Guarded = { may_change?: number };

/**
 * Returns true when the action is DENIED; buttons and the server both use it. A single id is allowed unless its value is
 * 0, several ids only when one of them is 1. `pwid` is the wing that an admin is limited to.
 */
export function is_permission_check(map: PermissionMap | null | undefined, ids: Ids, pwid: number | string = 0) {
  if (!map) return true;
  if (Array.isArray(map) && Number(pwid) === 0) return false;
  const needed = [ids].flat();
  return needed.length === 1 ? valueOf(map, needed[0]) === 0 : !needed.some(id => valueOf(map, id) === 1);
}

/** Tiles of the dashboards: shown when one of their ids is 1, or when they have none. */
export const showsTile = (map: PermissionMap, ids: Ids = []) =>
  Array.isArray(map) || [ids].flat().length === 0 || [ids].flat().some(id => valueOf(map, id) === 1);

/** Entries of the menus below the dashboards: shown unless their id is 0. */
export const showsEntry = (map: PermissionMap, id?: number) => id === undefined || valueOf(map, id) !== 0;
