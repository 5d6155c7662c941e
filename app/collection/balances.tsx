import type { UnitBalances } from '../../protocol/money/records.ts';
import { toNumber, twoDecimals } from '../../protocol/values.ts';
import { useTheme } from '../common/theme/role.tsx';
import { Totals } from '../common/blocks/totals.tsx';

/** The deposit shows only with its label. */
type Props = { of: Partial<UnitBalances>; depositLabel?: string | false; sign?: 'Rs' };

/** A unit's balances as boxes. What is due is red unless it is nothing. */
export function Balances({ of, depositLabel, sign }: Props) {
  const theme = useTheme();
  const color = toNumber(of.total_due) ? theme.debit_color : undefined;
  return (
    <Totals
      sign={sign}
      totals={[
        { label: 'Total Due', value: twoDecimals(of.total_due), color },
        { label: 'Current Balance', value: twoDecimals(of.total_user_balance) },
        !!depositLabel && { label: depositLabel, value: twoDecimals(of.total_user_deposit) },
        { label: 'Uncleared Balance', value: twoDecimals(of.total_amount_pending_approval) },
      ]}
    />
  );
}
