import { EXPENSE_DOWNLOAD_URL, EXPENSE_LIST_URL, type ExpenseEntry } from '../../protocol/accounting/statements.ts';
import { EXPENSE_IMAGE_URL } from '../../protocol/accounting/vouchers.ts';
import { format_date } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { fullName } from '../../protocol/values.ts';
import { StoredAttachment } from '../common/blocks/attachment-field.tsx';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { FootButton, useForm } from '../common/blocks/form.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { Amount } from '../common/blocks/money.tsx';
import { MonthFilterBar, thisMonth } from '../common/blocks/month-filter.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { DrawerButton } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { byPosition, LineFacts, LineRow, StatementTotals, TotalBar } from './statements.tsx';

// The expense register. Its screens open each other by name, but no navigator has their routes.

const formRoute = uncheckedRoute('ManageExpense');
const viewRoute = uncheckedRoute('ExpenseView');

export function AdminExpenses({ navigation: { navigate } }: ScreenProps) {
  const { isDenied } = useRights();
  const filter = useForm({ ...thisMonth(), month: '0', balancesheet_id: '0' as string | number });
  const load = useLoad(EXPENSE_LIST_URL, filter.values);
  return (
    <ListScreen
      title="Balance Manager"
      left={<DrawerButton />}
      load={load}
      above={<MonthFilterBar filter={filter} books={listOf(load.response?.balancesheet)} />}
      top={<StatementTotals {...load.response} />}
      onAdd={isDenied(adminMay.editExpense) ? undefined : () => navigate(formRoute, { data: {} })}
      keyOf={byPosition}
      row={entry => (
        <LineRow
          line={entry}
          lines={[`Balance Sheet: ${entry.balancesheet_name}`]}
          date={entry.transaction_date}
          onPress={() => navigate(viewRoute, { data: entry })}
        />
      )}
    />
  );
}

type EntryProps = ScreenProps<{ data: ExpenseEntry }>;

export const Attachments = ({ entry }: { entry: Partial<ExpenseEntry> }) =>
  listOf(entry.images).map(({ file }) => <StoredAttachment key={file} url={EXPENSE_IMAGE_URL + file} />);

export function AdminExpenseView({ navigation, route }: EntryProps) {
  const entry = route.params.data;
  const { isDenied, pwid } = useRights();
  const address = useAddress(EXPENSE_DOWNLOAD_URL);
  const isVoucher = entry.id > 0;
  // The voucher's own amount is positive also where its line takes something back.
  const edit = () => navigation.navigate(formRoute, { data: { ...entry, amount: `${entry.amount}`.replace('-', '') } });
  const mayEdit = isVoucher && pwid === '0' && !isDenied(adminMay.editExpense);
  return (
    <DetailsPage
      title={entry.name || 'Detail'}
      right={mayEdit && <IconButton icon="pencil" label="Edit" onPress={edit} />}
      footer={
        isVoucher && (
          <FootButton text="Download Bill" onPress={() => DOWNLOAD_PDF(address({ id: entry.id }), entry.name)} />
        )
      }
    >
      <LineFacts line={entry} date={entry.transaction_date} />
      <Attachments entry={entry} />
    </DetailsPage>
  );
}

export function UserExpenses({ navigation }: ScreenProps) {
  const theme = useTheme();
  const filter = useForm(thisMonth());
  const load = useLoad(EXPENSE_LIST_URL, filter.values);
  return (
    <ListScreen
      title="Expenses"
      left={<DrawerButton />}
      load={load}
      above={<MonthFilterBar oneMonth filter={filter} />}
      footer={load.response && !load.stale && <TotalBar text={`Total : ₹  ${load.response.total_expense ?? 0}`} />}
      keyOf={byPosition}
      row={entry => (
        <LineRow
          line={entry}
          color={theme.debit_color}
          date={entry.created_at}
          onPress={() => navigation.navigate(formRoute, { data: entry })}
        />
      )}
    />
  );
}

export function UserExpenseManage({ route }: EntryProps) {
  const entry = route.params.data;
  const theme = useTheme();
  return (
    <DetailsPage title="Expense Detail">
      <Facts
        facts={[
          { label: entry.name, value: <Amount value={entry.amount} color={theme.primary} /> },
          { label: 'Description', value: entry.desc },
          { label: 'Added By', value: fullName(entry) },
          { label: 'Date', value: format_date(entry.created_at) },
        ]}
      />
      <Attachments entry={entry} />
    </DetailsPage>
  );
}
