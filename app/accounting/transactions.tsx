import { useState } from 'react';
import { View } from 'react-native';
import type { AccountingBook } from '../../protocol/accounting/books.ts';
import { LEDGER_ACCOUNT_DELETE_URL, type LedgerAccount, type LedgerGroup } from '../../protocol/accounting/ledgers.ts';
import {
  TRANSACTION_EXCEL_DOWNLOAD_URL,
  TRANSACTION_LIST_URL,
  TRANSACTION_PDF_DOWNLOAD_URL,
  TRANSACTION_VOUCHER_ALL_PDF_DOWNLOAD_URL,
  type TransactionEntry,
  type TransactionFilter,
} from '../../protocol/accounting/transactions.ts';
import { monthSoFar } from '../../protocol/dates.ts';
import { voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { same } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { deleteEntry, editEntry, Menu } from '../common/blocks/details.tsx';
import { FilterButton, FilterPanel, useFilter } from '../common/blocks/filter.tsx';
import { TextField } from '../common/blocks/form.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf, rowsOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { today } from '../common/requests/today.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { TransactionSummary, VoucherRow } from './transaction-parts.tsx';

/** With `data` the list opens for that ledger account. */
type Params = { balancesheet: AccountingBook; data?: LedgerAccount; categories?: LedgerGroup[] };

const summedKinds = [voucherKind.billCollection, voucherKind.receipt, voucherKind.memberAdvance];
const isSum = ({ voucher_type_id }: TransactionEntry) => summedKinds.some(kind => same(kind, voucher_type_id));

export function Transactions({ navigation, route }: ScreenProps<Params>) {
  const { balancesheet, data: opened } = route.params;
  const isAdmin = useRole() === 'admin';
  const { isDenied, pwid } = useRights();
  const filter = useFilter<TransactionFilter>({
    ...monthSoFar(today()),
    ledger_account_id: opened?.id ?? '0',
    ...(isAdmin && { amount_from: 0, amount_to: 0 }),
    category_id: opened?.category_id ?? 0,
    balancesheet_id: balancesheet.id,
  });
  const load = filter.applyOnReload(useLoad(TRANSACTION_LIST_URL, filter.applied));
  const { response } = load;
  const accounts = listOf(response?.ledger_accounts);
  const accountWith = (id: number | string) => [...accounts, opened].find(one => one && same(one.id, id));
  const ledger = accountWith(filter.values.ledger_account_id)?.name;
  const [hasPicked, setPicked] = useState(false);
  const pick = (ledger_account_id: number | string) => {
    setPicked(true);
    filter.set({ ledger_account_id, category_id: accountWith(ledger_account_id)?.category_id ?? 0 });
  };
  const title = ledger ?? (hasPicked ? 'All' : 'Transactions');

  const remove = useAction(LEDGER_ACCOUNT_DELETE_URL, {
    title,
    question: deleteQuestion,
    done: () => navigation.backTo('LedgerAccounts'),
  });
  const download = useDownloadActions(filter.values);
  const { editLedgerAccount, deleteLedgerAccount, downloadReports } = adminMay;
  const changeable = !hasPicked && pwid === '0' && !isDenied([editLedgerAccount, deleteLedgerAccount]) && opened;
  const edit = () =>
    navigation.navigate('LedgerAccountManage', { data: opened, categories: listOf(response?.category), balancesheet });
  const actions = [
    changeable && !isDenied(editLedgerAccount) && editEntry(edit, 'Edit Ledger'),
    changeable &&
      !isDenied(deleteLedgerAccount) &&
      deleteEntry(() => remove.run({ id: changeable.id }), 'Delete Ledger'),
    ...(isDenied(downloadReports)
      ? []
      : [
          download.excel(TRANSACTION_EXCEL_DOWNLOAD_URL),
          download.pdf(TRANSACTION_PDF_DOWNLOAD_URL, 'Transactions'),
          download.pdf(TRANSACTION_VOUCHER_ALL_PDF_DOWNLOAD_URL, 'Voucher', 'Vouchers PDF'),
        ]),
  ];
  const hasMenu = isAdmin && !!response && !isDenied([editLedgerAccount, deleteLedgerAccount, downloadReports]);
  const mayAdd = isAdmin && pwid === '0' && !isDenied(adminMay.addVoucher);
  // A missing amount is no number, so its row stays.
  const isBelowOne = (entry: TransactionEntry) => Number(isAdmin ? entry.amount : entry.received_amount) < 1;

  return (
    <ListScreen
      title={title}
      load={load}
      right={
        <>
          <FilterButton filter={filter} />
          {hasMenu && <Menu actions={actions} />}
        </>
      }
      above={
        <FilterPanel filter={filter} onGo={load.reload}>
          <Picker<number | string>
            label="Select Ledger"
            options={[{ id: '0', name: 'All' }, ...accounts]}
            value={filter.values.ledger_account_id}
            onChange={pick}
          />
          {isAdmin && (
            <View style={[s.row, s.gap]}>
              <View style={s.fill}>
                <TextField label="Amount From" kind="amount" {...filter.of('amount_from')} />
              </View>
              <View style={s.fill}>
                <TextField label="Amount To" kind="amount" {...filter.of('amount_to')} />
              </View>
            </View>
          )}
        </FilterPanel>
      }
      top={
        <TransactionSummary
          filter={filter}
          ledger={ledger}
          figures={isAdmin ? response : { ...response, balance_arr: [] }}
        />
      }
      onAdd={mayAdd ? () => navigation.push('Voucher', { balancesheet }) : undefined}
      rows={rowsOf(response ?? {}).filter(entry => !isSum(entry) || !isBelowOne(entry))}
      keyOf={({ voucher_type_id, id }) => `${voucher_type_id} ${id}`}
      row={entry =>
        isSum(entry) ? (
          <SumRow entry={entry} filter={filter.applied} balancesheet={balancesheet} />
        ) : (
          <VoucherRow
            entry={entry}
            onPress={() => navigation.navigate('TransactionsView', { data: entry, balancesheet })}
          />
        )
      }
    />
  );
}

type SumRowProps = { entry: TransactionEntry; filter: TransactionFilter; balancesheet: AccountingBook };

/** A bill's collection, the receipts or the advances of the period. It opens the receipts that make it up. */
function SumRow({ entry, filter, balancesheet }: SumRowProps) {
  const theme = useTheme();
  const isAdmin = useRole() === 'admin';
  const { navigate } = useNavigation();
  const isBill = same(entry.voucher_type_id, voucherKind.billCollection);
  const isAdvance = same(entry.voucher_type_id, voucherKind.memberAdvance);
  function open() {
    const { category_id, ledger_account_id, start_date, end_date } = filter;
    const params = { data: { ...filter }, balancesheet, category_id };
    const withRow = { ...params, selected_data: entry };
    const [year, month] = start_date.split('-');
    // The residents' page of the advances shows one month, one year, or all of them.
    const shown = {
      year: end_date.startsWith(year) ? year : '0',
      month: end_date.startsWith(`${year}-${month}`) ? month : '0',
    };
    const ofBill = { ...params, data: { ...filter, transaction_id: entry.id } };
    if (isBill) navigate('TransactionsBillReceipt', isAdmin ? withRow : ofBill);
    else if (!isAdvance) navigate('BillSummary', params);
    else
      navigate(
        'TransactionMemberAdvanced',
        isAdmin ? withRow : { ...params, data: entry, ledger_account_id, ...shown },
      );
  }
  return (
    <MoneyRow
      title={entry.vname}
      lines={[entry.notes]}
      amount={isAdvance ? entry.received_amount : entry.amount}
      color={isAdvance ? theme.credit_color : entry.color}
      date={isBill && !isAdmin ? entry.transaction_date : undefined}
      onPress={open}
    />
  );
}
