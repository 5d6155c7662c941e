import { useEffect, type ComponentProps } from 'react';
import { Text } from 'react-native';
import type { AccountingBook } from '../../protocol/accounting/books.ts';
import {
  BALANCE_SHEET_STATEMENT_LIST_URL,
  type BookStatementLine,
  type Statement as StatementResponse,
} from '../../protocol/accounting/statements.ts';
import { format_date } from '../../protocol/dates.ts';
import { entryType } from '../../protocol/money/records.ts';
import { paymentMethod } from '../../protocol/options.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { DOWNLOAD_OVERVIEW_URL } from '../../protocol/shell/dashboards.ts';
import { fullName, payment_method_name, same, toNumber, twoDecimals } from '../../protocol/values.ts';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { useForm } from '../common/blocks/form.tsx';
import { ListScreen, RoundButton } from '../common/blocks/list.tsx';
import { Amount, MoneyRow, useEntryColor } from '../common/blocks/money.tsx';
import { MonthFilterBar, thisMonth } from '../common/blocks/month-filter.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { Totals } from '../common/blocks/totals.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownload } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

export function BalanceStatement({ navigation, route }: ScreenProps<{ data?: AccountingBook }>) {
  const book = route.params.data;
  useEffect(() => {
    if (!book?.id) navigation.exitTo('BalanceSheet');
  }, [book?.id, navigation]);
  return book?.id ? <Statement opened={book} /> : null;
}

function Statement({ opened }: { opened: AccountingBook }) {
  const { navigate, exitTo } = useNavigation();
  const isAdmin = useRole() === 'admin';
  const { isDenied, pwid } = useRights();
  const filter = useForm({ balancesheet_id: opened.id as string | number, ...thisMonth(), month: '0' });
  const load = useLoad(BALANCE_SHEET_STATEMENT_LIST_URL, filter.values);
  const download = useDownload(DOWNLOAD_OVERVIEW_URL);
  const books = load.response ? listOf(load.response.balancesheet) : [opened];
  const book = books.find(({ id }) => same(id, filter.values.balancesheet_id));
  const mayEdit = isAdmin && pwid === '0' && !isDenied(adminMay.editBook);
  return (
    <ListScreen
      title={book?.name ?? (same(filter.values.balancesheet_id, 0) ? 'All' : 'Statement')}
      onBack={() => exitTo('BalanceSheet')}
      load={load}
      right={
        book &&
        mayEdit && (
          <IconButton icon="pencil" label="Edit" onPress={() => navigate('BalanceSheetManage', { data: book })} />
        )
      }
      above={
        <>
          <MonthFilterBar filter={filter} books={books} />
          {isAdmin && <RoundButton icon="download" label="Download" onPress={() => download(filter.values)} />}
        </>
      }
      top={<StatementTotals {...load.response} />}
      keyOf={byPosition}
      row={line => (
        <LineRow
          line={line}
          date={isAdmin ? line.created_at : line.transaction_date}
          onPress={() => navigate('BalanceSheetView', { data: line })}
        />
      )}
    />
  );
}

/** A journal or a bill can have several lines with its id. */
export const byPosition = () => undefined;

export const StatementTotals = ({ total_income, total_expense }: Partial<StatementResponse<unknown>>) => (
  <Totals
    sign="Rs"
    totals={[
      { label: 'Total Income', value: total_income },
      { label: 'Total Expenses', value: total_expense },
      { label: 'Closing Balance', value: twoDecimals(toNumber(total_income) - toNumber(total_expense)) },
    ]}
  />
);

/** A total across the screen, above or below a list. */
export function TotalBar({ text }: { text: string }) {
  const { bright, primary, buttonText } = useTheme();
  return (
    <Text style={[buttonText, s.centered, { padding: space.medium, color: bright, backgroundColor: primary }]}>
      {text}
    </Text>
  );
}

type LineRowProps = Pick<ComponentProps<typeof MoneyRow>, 'date' | 'onPress' | 'lines' | 'color'> & {
  line: BookStatementLine;
};

const kindOf = ({ type }: BookStatementLine) => (same(type, entryType.debit) ? 'Expense' : 'Income');

export function LineRow({ line, lines = [], ...row }: LineRowProps) {
  const colorOf = useEntryColor();
  return (
    <MoneyRow
      title={line.name}
      lines={[`Added by: ${fullName(line)}`, ...lines]}
      amount={line.amount}
      color={colorOf(line)}
      status={kindOf(line)}
      {...row}
    />
  );
}

export function LineFacts({ line, date }: { line: BookStatementLine; date: string }) {
  const colorOf = useEntryColor();
  return (
    <Facts
      facts={[
        { label: 'Transaction Date', value: format_date(date) },
        { label: 'Name', value: line.name },
        { label: 'Amount', value: <Amount value={line.amount} color={colorOf(line)} /> },
        line.payment_method !== paymentMethod.none && {
          label: 'Payment Method',
          value: payment_method_name(line.payment_method),
        },
        { label: 'Description', value: line.desc },
        { label: 'Payment Notes', value: line.notes },
      ]}
    />
  );
}

export function BalanceSheetView({ route }: ScreenProps<{ data: BookStatementLine }>) {
  const line = route.params.data;
  const isAdmin = useRole() === 'admin';
  return (
    <DetailsPage title={isAdmin ? 'Balance' : kindOf(line)}>
      <LineFacts line={line} date={isAdmin ? line.created_at : line.transaction_date} />
    </DetailsPage>
  );
}
