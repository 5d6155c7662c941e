import type { AccountingBook } from '../../protocol/accounting/books.ts';
import { TRANSACTION_DETAILS_URL, type TransactionEntry } from '../../protocol/accounting/transactions.ts';
import {
  EXPENSE_IMAGE_URL,
  VOUCHER_DELETE_URL,
  VOUCHER_PAYMENT_DOWNLOAD_URL,
} from '../../protocol/accounting/vouchers.ts';
import { format_date } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { StoredAttachment } from '../common/blocks/attachment-field.tsx';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { Amount } from '../common/blocks/money.tsx';
import { Button } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { useRole } from '../common/theme/role.tsx';
import { voucherTitle } from './transaction-parts.tsx';

const labels = {
  admin: {
    date: 'Transaction Date:',
    from: 'Paid From (-):',
    to: 'Paid To (+):',
    amount: 'Amount:',
    notes: 'Narration:',
    paymentNotes: 'Payment Note:',
  },
  user: {
    date: 'Transaction Date',
    from: 'Paid From',
    to: 'Paid To',
    amount: 'Amount',
    notes: 'Description',
    paymentNotes: 'Payment Notes',
  },
};

/** With `is_action`, whatever its value, the voucher can't be changed. */
type Params = { data: TransactionEntry; balancesheet: AccountingBook; is_action?: number };

export function VoucherView({ navigation, route }: ScreenProps<Params>) {
  const { data: row, balancesheet, is_action } = route.params;
  const isAdmin = useRole() === 'admin';
  const { isDenied } = useRights();
  const title = voucherTitle(row);
  const load = useLoad(TRANSACTION_DETAILS_URL, { ...row, balancesheet_id: balancesheet.id });
  const address = useAddress(VOUCHER_PAYMENT_DOWNLOAD_URL);
  const remove = useAction(VOUCHER_DELETE_URL, {
    title,
    question: deleteQuestion,
    done: () => navigation.exitTo('Transactions', { balancesheet }),
  });
  const { editVoucher, deleteVoucher } = adminMay;
  const data = load.response?.data;
  const menu = is_action === undefined && !!data?.route_name && (
    <EditMenu
      edit={[editVoucher, () => navigation.push(uncheckedRoute(data.route_name), { data, balancesheet })]}
      remove={[deleteVoucher, () => remove.run(data)]}
    />
  );
  const label = isAdmin ? labels.admin : labels.user;
  return (
    <DetailsPage title={title} load={load} busy={remove.busy} right={menu}>
      {({ data: voucher }) => (
        <>
          <Facts
            facts={[
              { label: label.date, value: format_date(voucher.transaction_date) },
              { label: label.from, value: voucher.debit_name },
              { label: label.to, value: voucher.credit_name },
              { label: label.amount, value: <Amount value={voucher.amount} color={voucher.color} /> },
              { label: label.notes, value: voucher.notes },
              { label: label.paymentNotes, value: voucher.payment_notes },
            ]}
          />
          {isAdmin && !isDenied(editVoucher) && (
            <Button
              text="Download Voucher"
              onPress={() => DOWNLOAD_PDF(address({ id: voucher.id }), voucher.show_invoice_id)}
            />
          )}
          {listOf(voucher.images).map(({ file }) => (
            <StoredAttachment key={file} url={EXPENSE_IMAGE_URL + file} label="Download Attachment" picture={false} />
          ))}
        </>
      )}
    </DetailsPage>
  );
}
