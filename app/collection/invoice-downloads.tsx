import { StyleSheet, View } from 'react-native';
import { invoiceDocument, type BILL_DOWNLOAD } from '../../protocol/collection/invoices.ts';
import { RECEIPT_DOWNLOAD_PRINT_PDF_URL } from '../../protocol/collection/receipts.ts';
import type { UnitInvoice } from '../../protocol/money/records.ts';
import { assign_empty } from '../../protocol/values.ts';
import { Button } from '../common/blocks/press.tsx';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

/** Saves an invoice from the role's `download`, or the receipts that have paid it. */
export function useInvoiceDownloads(download: typeof BILL_DOWNLOAD, bill?: UnitInvoice) {
  const billAddress = useAddress(download);
  const receiptAddress = useAddress(RECEIPT_DOWNLOAD_PRINT_PDF_URL);
  const { id, generate_bill_id: generated_bill_id, show_invoice_id } = bill ?? {};
  return {
    saveBill: () =>
      DOWNLOAD_PDF(
        billAddress({ id, generated_bill_id, status_id: invoiceDocument.bill }),
        assign_empty(show_invoice_id),
      ),
    saveReceipt: () =>
      DOWNLOAD_PDF(receiptAddress({ bill_id: id, generated_bill_id, status_id: invoiceDocument.receipt }), 'Receipt'),
  };
}

type Props = { isPaid: boolean; saveBill: () => void; saveReceipt: () => void };

export function DownloadButtons({ isPaid, saveBill, saveReceipt }: Props) {
  const theme = useTheme();
  return (
    <View style={[s.wrap, s.gap]}>
      <Button text="Download Bill" style={styles.button} onPress={saveBill} />
      {isPaid && (
        <Button text="Download Receipt" color={theme.credit_color} style={styles.button} onPress={saveReceipt} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ button: { flexGrow: 1 } });
