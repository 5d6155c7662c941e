import {
  MEMBER_WALLET_STATEMENT_DOWNLOAD_URL,
  MEMBER_WALLET_STATEMENT_LIST_URL,
} from '../../protocol/collection/wallet.ts';
import { Menu } from '../common/blocks/details.tsx';
import { FilterButton, FilterPanel, useFilter } from '../common/blocks/filter.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import { Totals } from '../common/blocks/totals.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { rowsOf } from '../common/requests/responses.ts';
import { PayerBand } from '../common/society/payer-band.tsx';
import { useRole } from '../common/theme/role.tsx';
import type { UnitRecord } from './wallet.tsx';

/** The committee names the unit in `data`. A resident sees their own. */
export function Statement({ route }: ScreenProps<{ data?: Partial<UnitRecord> }>) {
  const unit = useRole() === 'admin' ? route.params.data : undefined;
  const unit_id = unit?.unit_id;
  const filter = useFilter({ start_date: '', end_date: '' });
  const load = filter.applyOnReload(useLoad(MEMBER_WALLET_STATEMENT_LIST_URL, { unit_id, ...filter.applied }));
  const download = useDownloadActions({ ...filter.values, unit_id });
  const { total, transactions, total_credit, total_debit, total_due } = load.response ?? {};
  const fileName = unit ? `${unit.show_number}-statement` : 'statement';
  return (
    <ListScreen
      title="Statement"
      load={load}
      rows={rowsOf({ total, data: transactions })}
      right={
        <>
          <FilterButton filter={filter} />
          <Menu actions={[download.pdf(MEMBER_WALLET_STATEMENT_DOWNLOAD_URL, fileName)]} />
        </>
      }
      above={
        <>
          {unit && <PayerBand payer={unit} />}
          <FilterPanel filter={filter} onGo={load.reload} />
        </>
      }
      top={
        <Totals
          totals={[
            { label: 'Credit Balance', value: total_credit },
            { label: 'Debit Balance', value: total_debit },
            { label: 'Total Due', value: total_due },
          ]}
        />
      }
      row={entry => (
        <MoneyRow title={entry.name} amount={entry.total_amount} date={entry.date} color={entry.voucher_color} />
      )}
    />
  );
}
