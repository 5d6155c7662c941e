import { useState } from 'react';
import type { AccountingBook } from '../../protocol/accounting/books.ts';
import { LEDGER_ACCOUNT_DD_URL } from '../../protocol/accounting/ledgers.ts';
import { VOUCHER_SAVE_URL, voucherParts, type AccountingVoucher } from '../../protocol/accounting/vouchers.ts';
import { same, textsOf } from '../../protocol/values.ts';
import { AttachmentField } from '../common/blocks/attachment-field.tsx';
import type { Attachment } from '../common/blocks/attachments.ts';
import { MenuCard } from '../common/blocks/cards.tsx';
import { Picker } from '../common/blocks/choices.tsx';
import { DateField, FormPage, TextField, useLoadedForm } from '../common/blocks/form.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useToday } from '../common/requests/today.ts';
import { contraForms, Voucher_Menu, voucherForms } from './voucher-kinds.ts';

export function AdminVoucher({ navigation, route }: ScreenProps<{ balancesheet: AccountingBook }>) {
  const { balancesheet } = route.params;
  return (
    <Page title="Voucher" background="shaded">
      {Voucher_Menu.map(row => (
        <MenuCard
          key={row.name}
          {...row}
          onPress={() =>
            navigation.push(row.route, {
              data: {},
              balancesheet,
              ...('voucher_id' in row && { voucher_id: row.voucher_id }),
            })
          }
        />
      ))}
    </Page>
  );
}

type FormParams = { balancesheet: AccountingBook; data?: Partial<AccountingVoucher>; voucher_id?: number };

/** Records or edits a voucher of the kind that its route stands for. */
export function VoucherForm({ navigation, route }: ScreenProps<FormParams>) {
  const { balancesheet, data, voucher_id } = route.params;
  const stored = data?.id ? data : undefined;
  const contraKind = stored?.voucher_type_id ?? voucher_id;
  const shape = voucherForms[route.name] ?? contraForms.find(({ kind }) => same(kind, contraKind)) ?? contraForms[0];
  const title = (stored && shape.editTitle) ?? shape.title;
  const today = useToday();
  const opened = {
    ...(stored ?? { transaction_date: today, main_to_id: '0', main_from_id: '0' }),
    voucher_type_id: shape.kind,
    type: shape.type,
    balancesheet_id: balancesheet.id,
  };
  const form = useLoadedForm<Partial<AccountingVoucher> & { type: string }>(opened);
  const [attachment, setAttachment] = useState<Attachment>();
  const accounts = useLoad(LEDGER_ACCOUNT_DD_URL, opened);
  const save = useAction(VOUCHER_SAVE_URL, {
    title: shape.saveAlert ?? title,
    done: () => (stored ? navigation.exitTo : navigation.replace)('Transactions', { balancesheet }),
  });
  const submit = () => save.run({ image: attachment?.image, ...textsOf(form.values, voucherParts) });
  const { from_arr, to_arr } = accounts.response?.data ?? {};
  return (
    <FormPage title={title} alertTitle={shape.loadAlert} load={accounts} busy={save.busy} onSave={submit}>
      <Picker label={shape.from} options={listOf(from_arr)} {...form.of('from_id')} />
      <Picker label={shape.to} options={listOf(to_arr)} {...form.of('to_id')} />
      <TextField label="Narration" kind="lines" {...form.of('notes')} />
      <TextField label="Amount" kind="amount" {...form.of('amount')} />
      {shape.hasPaymentNote && <TextField label="Payment Note" kind="lines" {...form.of('payment_notes')} />}
      <DateField label="Transaction Date" placeholder="select date" latest={today} {...form.of('transaction_date')} />
      <AttachmentField
        label="Attachement"
        note="Only image, pdf and excel file allowed."
        value={attachment}
        onChange={setAttachment}
        busy={save.busy}
      />
    </FormPage>
  );
}
