import { useState } from 'react';
import { LEDGER_ACCOUNT_DD_URL } from '../../protocol/accounting/ledgers.ts';
import { EXPENSE_DELETE_URL, type ExpenseEntry } from '../../protocol/accounting/statements.ts';
import { VOUCHER_SAVE_URL } from '../../protocol/accounting/vouchers.ts';
import type { Upload } from '../../protocol/endpoint.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { textsOf } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { DateField, FormPage, Heading, PictureField, TextField, useLoadedForm } from '../common/blocks/form.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useToday } from '../common/requests/today.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { Attachments } from './expenses.tsx';

const title = 'Balance/Expense';

/** The text parts of a save. Each is sent, be it empty. */
const parts = [
  'amount',
  'desc',
  'id',
  'name',
  'to_id',
  'from_id',
  'transaction_date',
  'type',
  'payment_method',
  'notes',
  'version',
] as const;

export function AdminExpenseManage({ navigation, route }: ScreenProps<{ data?: Partial<ExpenseEntry> }>) {
  const { data } = route.params;
  const today = useToday();
  const opened: Partial<ExpenseEntry> = data?.id ? data : { transaction_date: today };
  const form = useLoadedForm(opened);
  const { id } = opened;
  const [image, setImage] = useState<Upload>();
  const accounts = useLoad(LEDGER_ACCOUNT_DD_URL, opened);
  const done = () => navigation.exitTo(uncheckedRoute('Expenses'));
  const save = useAction(VOUCHER_SAVE_URL, { title: 'Balance Manager', done });
  const remove = useAction(EXPENSE_DELETE_URL, { title, question: deleteQuestion, done });
  const { from_arr, to_arr } = accounts.response?.data ?? {};
  return (
    <FormPage
      title="Add Balance/Expense"
      alertTitle={title}
      load={accounts}
      right={
        !!id &&
        !remove.busy && <IconButton icon="trash" label="Delete" onPress={() => remove.run({ ...form.values, id })} />
      }
      busy={save.busy}
      onSave={() => save.run({ image, ...textsOf(form.values, parts) })}
    >
      <Heading text="Voucher" />
      <Picker label="From Account" options={listOf(from_arr)} {...form.of('from_id')} />
      <Picker label="To Account" options={listOf(to_arr)} {...form.of('to_id')} />
      <TextField label="Narration" kind="lines" {...form.of('desc')} />
      <Heading text="Payment Details" />
      <TextField label="Amount" kind="amount" {...form.of('amount')} />
      <TextField label="Payment Notes" kind="lines" {...form.of('notes')} />
      <DateField label="Transaction Date" placeholder="select date" latest={today} {...form.of('transaction_date')} />
      <PictureField
        title="Choose Image"
        cameraTitle={title}
        unshrunk
        value={image}
        onChange={setImage}
        busy={save.busy}
      />
      <Attachments entry={opened} />
    </FormPage>
  );
}
