import { Text, View } from 'react-native';
import { RECEIEPT_PICTURE_URL } from '../../protocol/collection/receipts.ts';
import { format_date } from '../../protocol/dates.ts';
import { paymentMode, receiptStatus } from '../../protocol/money/kinds.ts';
import type { NotifiedReceipt } from '../../protocol/money/records.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { check_not_empty, same } from '../../protocol/values.ts';
import { StoredAttachment } from '../common/blocks/attachment-field.tsx';
import { DetailsPage, Facts, Menu } from '../common/blocks/details.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { useReceiptActions } from './receipt-actions.ts';

export const get_transaction_id = ({ txn_ref_id, txn_id }: Pick<NotifiedReceipt, 'txn_ref_id' | 'txn_id'>) =>
  check_not_empty(txn_ref_id) ? txn_ref_id : txn_id;

/** `navigate_name` is the list that it was opened from. It makes no request, so that a notification can open it too. */
export function WalletView({ route }: ScreenProps<{ data: NotifiedReceipt & { navigate_name?: RouteName } }>) {
  const entry = route.params.data?.id ? route.params.data : undefined;
  const title = entry?.name ?? 'Details';
  const { edit, deletion } = useReceiptActions(entry, title, entry?.navigate_name ?? 'Wallet');
  return (
    <DetailsPage title={title} right={<Menu actions={[edit, deletion]} />}>
      {entry && <EntryFacts entry={entry} />}
    </DetailsPage>
  );
}

function EntryFacts({ entry }: { entry: NotifiedReceipt }) {
  const theme = useTheme();
  const isCommittee = useRole() === 'admin';
  const is = (status: keyof typeof receiptStatus) => same(entry.status_id, receiptStatus[status]);
  const isCheque = same(entry.payment_method, paymentMode.cheque);
  const note = isCommittee ? 'Note' : 'Notes';
  const status = (
    <View>
      <Text style={[theme.cardTitle, { color: entry.color }]}>{entry.status_name}</Text>
      {is('waiting') && <Text style={theme.caption}>Waiting for admin appoval.</Text>}
    </View>
  );
  return (
    <>
      <Facts
        facts={[
          { label: 'Name:', value: entry.name },
          { label: 'Transaction Id:', value: get_transaction_id(entry) },
          { label: 'Payment Date:', value: format_date(entry.payment_date) },
          { label: 'Amount:', value: entry.amount },
          isCommittee
            ? { label: 'Ledger Account:', value: entry.ledger_account_name }
            : { label: 'Receipt Notes:', value: entry.receipt_notes },
          { label: 'Payment Method:', value: entry.payment_method_name },
          isCheque && { label: 'Bank Name', value: entry.bank_name },
          isCheque && { label: 'Cheque No:', value: entry.cheque_number },
          { label: 'Custom Voucher no:', value: entry.custom_receipt },
          isCommittee && { label: 'Receipt Note:', value: entry.receipt_notes },
        ]}
      />
      <Facts
        facts={[
          is('approved') && { label: 'Received By:', value: entry.receiver_name },
          is('rejected') && !isCommittee && { label: 'Rejected By:', value: entry.receiver_name },
          !is('approved') && { label: 'Status:', value: status },
          { label: 'Reject Reason:', value: entry.reject_reason },
          { label: `${is('rejected') ? 'Reject' : 'Payment'} ${note}`, value: entry.payment_notes },
        ]}
      />
      {check_not_empty(entry.receipt_image) && (
        <StoredAttachment picture label="Receipt picture" url={RECEIEPT_PICTURE_URL + entry.receipt_image} />
      )}
    </>
  );
}
