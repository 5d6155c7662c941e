import type { AccountingBook } from '../../protocol/accounting/books.ts';
import { adminMay, residentMay, showsEntry } from '../../protocol/permissions.ts';
import { MenuCard } from '../common/blocks/cards.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { useRights } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { useRole } from '../common/theme/role.tsx';

const transactions = {
  name: 'View Transaction Details',
  route: 'Transactions',
  icon: 'eye',
  desc: 'View all transactions that occurred in a particular time period in a summarized form.',
} as const;

const accounting_menu = [
  {
    name: 'Manage Ledger Account',
    route: 'LedgerAccounts',
    icon: 'book-open',
    desc: 'Check out the list of all ledger accounts, their current balances and more details.',
    module_id: adminMay.seeLedgerAccounts,
  },
  {
    name: 'Create Accounting Vouchers',
    route: 'Voucher',
    icon: 'note',
    desc: 'Record financial transactions like salaries paid, purchases and document other journal entries by generating transactional vouchers.',
    module_id: adminMay.addVoucher,
  },
  { ...transactions, module_id: adminMay.seeTransactions },
  {
    name: 'View Financial Reports',
    route: 'AccoutingReport',
    icon: 'graph',
    desc: 'Check the financial position of the society by viewing financial reports like balance sheet, income & expenditure account.',
    module_id: adminMay.seeReports,
  },
  {
    name: 'Opening Balances',
    route: 'TransactionsOpeningBalance',
    icon: 'pencil',
    desc: 'Record the opening balance of a specific ledger account. Set balances for all accounts and start posting transactions into various accounts.',
    module_id: adminMay.editOpeningBalances,
  },
] as const;

const report = { icon: 'book', type: 'FontAwesome' } as const;

/** The permissions apply in the residents' book menu only. */
const Report_Menu = [
  {
    ...report,
    name: 'Balance Sheet',
    route: 'AccoutingReportBS',
    desc: "View a detailed balance sheet outlining society's assets and liabilities and find out the actual financial position, in minutes.",
    module_id: residentMay.seeBalanceSheet,
  },
  {
    ...report,
    name: 'Income & Expenditure',
    route: 'AccoutingReportPL',
    desc: "Draw out a clear income and expenditure account to check the inflow and outflow of society's funds.",
    module_id: residentMay.seeIncomeAndExpenditure,
  },
  {
    ...report,
    name: 'Cash Book',
    route: 'AccoutingReportCash',
    desc: 'All cash receipts and payments including cash deposits and withdrawals.',
    module_id: residentMay.seeCashBook,
  },
  {
    ...report,
    name: 'Bank Book',
    route: 'AccoutingReportBank',
    desc: 'All bank receipts and payments including bank deposits and withdrawals.',
    module_id: residentMay.seeBankBook,
  },
  {
    ...report,
    name: 'Receipt Summery',
    route: 'BillSummary',
    desc: 'Check members receipt summery',
    module_id: residentMay.seeReceiptSummary,
  },
] as const;

const residentsMenu = [{ ...transactions, module_id: residentMay.seeTransactions }, ...Report_Menu] as const;

export function ReportMenu({ navigation: { navigate }, route }: ScreenProps<{ balancesheet: AccountingBook }>) {
  const { balancesheet } = route.params;
  return (
    <Page title="Reports" background="shaded">
      {Report_Menu.map(row => (
        <MenuCard key={row.name} {...row} onPress={() => navigate(row.route, { balancesheet })} />
      ))}
    </Page>
  );
}

export function BookMenu({ navigation: { navigate }, route }: ScreenProps<{ data: AccountingBook }>) {
  const book = route.params.data;
  const { map, pwid } = useRights();
  const isAdmin = useRole() === 'admin';
  const edit = () => navigate('BalanceSheetManage', { data: book });
  const remove = async () => {
    if (await confirm(book.name, deleteQuestion))
      navigate('PasswordAsk', { data: { ...book, type: 'BalanceSheet', navigate: 'BalanceSheet' } });
  };
  return (
    <Page
      title={book.name}
      background="shaded"
      right={pwid === '0' && <EditMenu edit={[adminMay.editBook, edit]} remove={[adminMay.deleteBook, remove]} />}
    >
      {[...(isAdmin ? accounting_menu : residentsMenu)]
        .filter(({ module_id }) => showsEntry(map, module_id))
        .map(row => (
          <MenuCard key={row.name} {...row} onPress={() => navigate(row.route, { balancesheet: book })} />
        ))}
    </Page>
  );
}
