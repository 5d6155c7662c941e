import type { ComponentProps } from 'react';
import type { TransactionEntry, TransactionList } from '../../protocol/accounting/transactions.ts';
import { assign_empty, twoDecimals } from '../../protocol/values.ts';
import { PeriodSummary } from '../common/blocks/filter.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import { BalanceCarousel, Totals } from '../common/blocks/totals.tsx';

// What the transactions list and the cash and bank books share.

export const VoucherRow = ({ entry, onPress }: { entry: TransactionEntry; onPress: () => void }) => (
  <MoneyRow
    title={voucherTitle(entry)}
    lines={[entry.credit_name, `Via: ${assign_empty(entry.debit_name)}`]}
    amount={entry.amount}
    color={entry.color}
    date={entry.transaction_date}
    notes={entry.notes}
    onPress={onPress}
  />
);

export const voucherTitle = ({ vname, show_invoice_id }: TransactionEntry) =>
  `${assign_empty(vname)} - ${assign_empty(show_invoice_id)}`;

type SummaryProps = ComponentProps<typeof PeriodSummary> & { figures?: Partial<Omit<TransactionList, 'data'>> };

/** The filter in words, the balance boxes and the two totals. */
export const TransactionSummary = ({ figures = {}, filter, ledger = 'All' }: SummaryProps) => (
  <>
    <PeriodSummary filter={filter} ledger={ledger} />
    <BalanceCarousel boxes={figures.balance_arr} />
    <Totals
      totals={[
        { label: 'Total Income', value: twoDecimals(figures.total_income), color: figures.credit_bg_color },
        { label: 'Total Expenses', value: figures.total_expenses, color: figures.debit_bg_color },
      ]}
    />
  </>
);
