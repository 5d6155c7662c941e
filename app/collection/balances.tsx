import type { UnitBalances } from '../../protocol/money/records.ts';
import { twoDecimals } from '../../protocol/values.ts';
import { Totals } from '../common/blocks/totals.tsx';
import { useTheme } from '../common/theme/role.tsx';

/** The deposit shows only with its label. */
type Props = { of: Partial<UnitBalances>; depositLabel?: string | false; sign?: 'Rs' };

/** A unit's balances as boxes. */
export function Balances({ of, depositLabel, sign }: Props) {
  const theme = useTheme();
  return (
    <Totals
      sign={sign}
      totals={[
        { label: 'Total Due', value: twoDecimals(of.total_due), color: theme.debit_color },
        { label: 'Current Balance', value: twoDecimals(of.total_user_balance) },
        !!depositLabel && { label: depositLabel, value: twoDecimals(of.total_user_deposit) },
        { label: 'Uncleared Balance', value: twoDecimals(of.total_amount_pending_approval) },
      ]}
    />
  );
}
