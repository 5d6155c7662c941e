import { WALLET_DELETE_MONEY } from '../../protocol/collection/wallet.ts';
import { voucherKind } from '../../protocol/money/kinds.ts';
import type { NotifiedReceipt } from '../../protocol/money/records.ts';
import { adminMay } from '../../protocol/permissions.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { same } from '../../protocol/values.ts';
import { deleteEntry, editEntry } from '../common/blocks/details.tsx';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { useRole } from '../common/theme/role.tsx';

/** The committee's "Edit" and "Delete" of a receipt, where they are offered. Both end on the list `view`. */
export function useReceiptActions(receipt: NotifiedReceipt | undefined, title: string, view: RouteName) {
  const { navigate, backTo } = useNavigation();
  const { isDenied } = useRights();
  const remove = useAction(WALLET_DELETE_MONEY, { title, done: () => backTo(view) });
  const isOffered =
    useRole() === 'admin' && !isDenied(adminMay.editReceipt) && !same(receipt?.voucher_type_id, voucherKind.settlement);
  if (!receipt || !isOffered) return { busy: false };

  const isRefund = same(receipt.voucher_type_id, voucherKind.refund);
  const question = isRefund
    ? 'Are you sure you want to delete this entry?\nCredit will be added to user wallet.'
    : 'Are you sure to delete this receipt?\nthis will make all paid bill as unpaid.';
  const edit = editEntry(() => navigate('EditMoneyWallet', { data: receipt, view }));
  const deletion = deleteEntry(async () => (await confirm('Delete', question)) && remove.run(receipt));
  return {
    busy: remove.busy,
    edit: !isRefund && edit,
    deletion: !isDenied(adminMay.deleteReceiptOrAnnouncement) && deletion,
  };
}
