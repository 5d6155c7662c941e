import { View } from 'react-native';
import { WALLET_BILL_RECEIPT_URL } from '../../protocol/collection/receipts.ts';
import { WALLET_URL } from '../../protocol/collection/wallet.ts';
import { receiptStatus } from '../../protocol/money/kinds.ts';
import type { PaymentReceipt } from '../../protocol/money/records.ts';
import { same } from '../../protocol/values.ts';
import { ListScreen } from '../common/blocks/list.tsx';
import { MoneyRow, useEntryColor } from '../common/blocks/money.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Totals } from '../common/blocks/totals.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { PayerBand, type Payer } from '../common/society/payer-band.tsx';
import { useRole } from '../common/theme/role.tsx';
import { space } from '../common/theme/theme.ts';

/** The unit that a money screen is opened with. The opener's other keys travel along. */
export type UnitRecord = Payer & { unit_id: number };

/** Without `color`, an approved amount is coloured by its `type`. */
type RowProps = { entry: PaymentReceipt; list: 'Wallet' | 'WalletBillReceipt'; color?: string };

function WalletEntryRow({ entry, list, color }: RowProps) {
  const { navigate } = useNavigation();
  const colorOf = useEntryColor();
  const isApproved = same(entry.status_id, receiptStatus.approved);
  return (
    <MoneyRow
      title={entry.name}
      amount={entry.amount}
      date={entry.payment_date}
      color={color ?? (isApproved ? colorOf(entry) : entry.color)}
      status={!isApproved && entry.status_name}
      statusColor={entry.color}
      onPress={() => navigate('WalletView', { data: { ...entry, navigate_name: list } })}
    />
  );
}

/** The committee names the unit in `data`. A resident sees their own, and can add money to it. */
export function Wallet({ navigation, route }: ScreenProps<{ data?: UnitRecord }>) {
  const isCommittee = useRole() === 'admin';
  const unit = isCommittee ? route.params.data : undefined;
  const load = useLoad(WALLET_URL, { unit_id: unit?.unit_id });
  const wallet = load.response;
  return (
    <ListScreen
      title="Wallet"
      load={load}
      rows={wallet?.transactions ?? []}
      above={
        wallet && (
          <>
            {unit && <PayerBand payer={unit} />}
            <Totals
              sign={isCommittee ? '₹' : 'Rs'}
              totals={[
                { label: 'Current Balance', value: wallet.total_user_balance },
                { label: 'Uncleared Balance', value: wallet.total_amount_pending_approval },
              ]}
            />
            {!isCommittee && !same(wallet.visible_pay_now, 0) && (
              <View style={{ paddingHorizontal: space.large, paddingBottom: space.medium }}>
                <Button text="Add Money" onPress={() => navigation.navigate('BillPayment', { navigate: 'Wallet' })} />
              </View>
            )}
          </>
        )
      }
      row={entry => (
        <WalletEntryRow entry={entry} list="Wallet" color={isCommittee ? entry.voucher_color : undefined} />
      )}
    />
  );
}

/** The receipts that have paid the invoice in `data`. */
export function InvoiceReceipts({ route }: ScreenProps<{ data: UnitRecord & { id: number } }>) {
  const invoice = route.params.data;
  const load = useLoad(WALLET_BILL_RECEIPT_URL, { unit_id: invoice.unit_id, id: invoice.id });
  return (
    <ListScreen
      title="Receipt"
      load={load}
      rows={load.response?.transactions ?? []}
      above={<PayerBand payer={invoice} />}
      row={entry => <WalletEntryRow entry={entry} list="WalletBillReceipt" />}
    />
  );
}
