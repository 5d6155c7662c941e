import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { UnitMoney } from '../../protocol/collection/invoices.ts';
import type { PaymentAccount } from '../../protocol/collection/received-money.ts';
import { receiptStatus } from '../../protocol/money/kinds.ts';
import type { BillingContact } from '../../protocol/money/records.ts';
import { HelpTexts } from '../../protocol/options.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, phoneNumber, same, toNumber, twoDecimals } from '../../protocol/values.ts';
import type { MenuAction } from '../common/blocks/details.tsx';
import { HelpDialog } from '../common/blocks/dialogs.tsx';
import { Heading } from '../common/blocks/form.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import { Button, IconButton } from '../common/blocks/press.tsx';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { share_content } from '../common/requests/downloads.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { system } from '../platform/device.ts';
import { sendSms } from '../platform/phone.ts';
import { Balances } from './balances.tsx';

/** What a unit's invoice and the page of its bills have in common. */

export type UnitPage = {
  route: 'InvoiceAllItem' | 'BillUnit';
  payer: BillingContact;
  money: Partial<UnitMoney>;
  accounts: PaymentAccount[];
};

/** The ways to a unit's money that the member may take, in the order of the menu. */
export function useUnitActions(
  page?: UnitPage,
): Partial<Record<'wallet' | 'advance' | 'refund' | 'receipts' | 'statement', MenuAction | false>> {
  const { navigate } = useNavigation();
  const { isDenied } = useRights();
  if (!page) return {};
  const { payer: data, money } = page;
  const form = { data, account: page.accounts, view: page.route, payment_mode: listOf(money.payment_mode) };
  const refunds_deposits = same(money.refunds_deposits, 1);
  const action = (permission: number, text: string, icon: string, onPress: () => void) =>
    !isDenied(permission) && { text, icon, onPress };
  return {
    wallet: action(adminMay.seeWallet, 'Wallet', 'credit-card', () => navigate('Wallet', { data })),
    advance: action(adminMay.receiveAdvance, 'Advanced Payment', 'plus', () => navigate('AddMoneyWallet', form)),
    refund:
      Math.max(toNumber(money.total_user_balance), refunds_deposits ? toNumber(money.total_user_deposit) : 0) >= 1 &&
      action(adminMay.refund, 'Refund Payment', 'undo', () =>
        navigate('WalletRefundAmount', { ...form, refunds_deposits }),
      ),
    receipts: action(adminMay.seeDuesAndReceipts, 'Receipts', 'file-text', () => navigate('UserReceiptList', { data })),
    statement: action(adminMay.seeStatement, 'Statement', 'list', () => navigate('MemberStatement', { data })),
  };
}

const reminderText = ({ billing_name, show_number }: BillingContact, due: string) =>
  `Dear ${assign_empty(billing_name)}\nyour bills for ${show_number} of Rs ${due} pending.Kindly pay the bill asap.`;

type OverviewProps = {
  page: UnitPage;
  /** Without a bill there is nothing to download or share. WhatsApp gets the reminder unless there is a `message`. */
  bill?: { title: string; message?: string; download: () => void };
};

/** A unit's balances, its buttons, and the payments that wait for a decision. */
export function UnitOverview({ page, bill }: OverviewProps) {
  const theme = useTheme();
  const { wallet, advance, refund } = useUnitActions(page);
  const whatsAppNumber = phoneNumber(page.payer.billing_mobile, page.payer.country_code_billing);
  const { total_due, total_amount_pending_approval, has_paid } = page.money;
  // Nobody is reminded of nothing, nor of what they have paid and the committee has still to accept.
  const owes = !same(has_paid, 1) && toNumber(total_due) > toNumber(total_amount_pending_approval);
  const reminder = owes ? reminderText(page.payer, twoDecimals(total_due)) : '';
  const message = bill?.message ?? reminder;
  const icon = (name: string, label: string, onPress: () => void) => (
    <IconButton icon={name} label={label} color={theme.primary} onPress={onPress} />
  );
  return (
    <>
      <Balances depositLabel="Deposit" of={page.money} />
      <View style={[s.wrap, styles.actions]}>
        {wallet && icon(wallet.icon, 'Wallet', wallet.onPress)}
        {bill && icon('download', 'Download', bill.download)}
        {advance && <Button text="Advance" onPress={advance.onPress} style={styles.button} />}
        {refund && <Button text="Refund" onPress={refund.onPress} style={styles.button} />}
        {bill && (
          <View style={[s.row, styles.share]}>
            {!!message &&
              icon('whatsapp', 'Share by WhatsApp', () =>
                share_content({ title: bill.title, subject: bill.title, message, whatsAppNumber }),
              )}
            {system !== 'ios' &&
              !!reminder &&
              !!whatsAppNumber &&
              icon('envelope', 'Remind by SMS', () => sendSms(whatsAppNumber, reminder))}
          </View>
        )}
      </View>
      <PaymentRequests {...page} />
    </>
  );
}

function PaymentRequests({ route, money, accounts }: UnitPage) {
  const theme = useTheme();
  const { navigate } = useNavigation();
  const [showsHelp, setShowsHelp] = useState(false);
  const payments = listOf(money.uncleared_balance);
  if (!payments.length) return null;
  const reject_reason = listOf(money.reject_reason);
  return (
    <View>
      <View style={[s.between, styles.heading]}>
        <Heading text="Payment Request" />
        <IconButton icon="question-circle" label="Help" color={theme.primary} onPress={() => setShowsHelp(true)} />
      </View>
      {payments.map(obj => (
        <MoneyRow
          key={obj.id}
          title={obj.name}
          amount={obj.amount}
          sign="Rs"
          date={obj.payment_date}
          status={!same(obj.status_id, receiptStatus.approved) && obj.status_name}
          background={obj.color}
          onPress={() => navigate('BillPayment', { obj, accounts, reject_reason, navigate_name: route })}
        />
      ))}
      {showsHelp && (
        <HelpDialog title="Payment Request" text={HelpTexts.payment_request} onClose={() => setShowsHelp(false)} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  actions: { alignItems: 'center', gap: space.tiny, paddingHorizontal: space.small },
  button: { paddingHorizontal: space.medium },
  share: { marginLeft: 'auto' },
  heading: { paddingLeft: space.large, paddingRight: space.small },
});
