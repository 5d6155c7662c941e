import { useState } from 'react';
import { View } from 'react-native';
import {
  BILL_TYPE_DETAILS_URL,
  BILL_TYPES_SAVE_DRAFT_URL,
  GENERATE_BILL_EDIT_DETAILS,
  scheduleSentence,
  type BillRecord,
  type BillTypeDetails,
  type GeneratedBillDetails,
} from '../../protocol/billing/bill-forms.ts';
import { lineChange, type BillItem, type Figure } from '../../protocol/billing/item-templates.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { Pair, Section } from '../common/blocks/cards.tsx';
import { leavesOf, Picker, withSelect } from '../common/blocks/choices.tsx';
import { Form } from '../common/blocks/form-keys.tsx';
import { FootButton, TextField, useForm } from '../common/blocks/form.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm, inform } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf, type Received } from '../common/requests/responses.ts';
import { today } from '../common/requests/today.ts';
import { ink } from '../common/theme/colors.ts';
import { s } from '../common/theme/theme.ts';
import { LineDetails, PenaltyCard, PeriodFields, RecipientsField, ScheduleFields } from './bill-fields.tsx';
import { billKinds, namesOf, recipientsWith, wingIdsOf, type BillForm } from './bill-kinds.ts';
import { asTexts, MinimumFields } from './line-form.tsx';
import { LineCards, LoadingBill, useLines } from './lines.tsx';
import { isOn, withId } from './records.ts';

const noBook = 'There is none yet. Add one under "Accounting" on the dashboard first.';

type Props = ScreenProps<{ data?: BillRecord; is_regular?: Figure; refresh?: boolean }>;

const newBill = {
  balancesheet_id: '0',
  penalty_enabled: 0,
  penalty_time: 0,
  penalty_days: 0,
  penalty_type_id: 0,
  penalty_ledger_account_id: '',
  tax_enabled: 0,
  tax: '0.00',
  tax_desc: '',
  tax_ledger_account_id: '',
  number_of_due_days: 0,
  save_as_template: '0',
};
const newSchedule = {
  schedule_start_from: '',
  schedule_due_day_of_month: '',
  schedule_day_of_month: '',
  schedule_duration_days: '',
};

const reopened = (stored: BillRecord): BillRecord => ({
  ...asTexts(stored, ['number_of_due_days', 'penalty', 'tax', 'penalty_days']),
  save_as_template: '0',
});

/** A new bill is for all wings, or for no member yet. A stored type keeps those of its choice that are still offered. */
function startingRecord(name: BillForm, { new_flag, data, wings }: BillTypeDetails): BillRecord {
  const { is_regular, isSchedule } = billKinds[name];
  const isStored = data && `${new_flag}` === '0';
  const blank = { ...newBill, ...(is_regular && { is_advanced_settlement: 1 }), ...(isSchedule && newSchedule) };
  const record: BillRecord = isStored ? reopened(data) : blank;
  const isForAll = is_regular && !record.selectedItems;
  const chosen = isForAll ? leavesOf(listOf(wings)) : recipientsWith(wings, record.selectedItems);
  return {
    ...record,
    invoice_date: assign_empty(record.invoice_date) || today(),
    selectedItems: chosen.map(({ id }) => id),
  };
}

/** Makes a regular or a special bill, or a schedule: from nothing, or from a stored type. */
export function NewBill(props: Props) {
  const name = props.route.name as BillForm;
  const { title, is_regular, isSchedule } = billKinds[name];
  const [type] = useState(props.route.params.data);
  const load = useLoad(BILL_TYPE_DETAILS_URL, { ...type, is_regular, ...(isSchedule && { scheduler: 1 }) });
  const loaded = load.response;
  if (!loaded) return <LoadingBill title={title} alertTitle="Bill Types" load={load} />;
  return <BillEditor {...props} loaded={loaded} initial={startingRecord(name, loaded)} />;
}

function storedRecord({ data, wings, members_arr }: Received<GeneratedBillDetails>, isRegular: number): BillRecord {
  const selectedItems = isRegular ? recipientsWith(wings, wingIdsOf(data!)).map(({ id }) => id) : listOf(members_arr);
  return { ...reopened(data!), penalty_enabled: data!.is_penalty, tax_enabled: data!.is_tax, selectedItems };
}

/** Changes a bill that was generated. */
export function EditBill(props: ScreenProps<{ data: BillRecord; refresh?: boolean }>) {
  const { title, is_regular } = billKinds[props.route.name as BillForm];
  const [generate_bill_id] = useState(props.route.params.data.id!);
  const load = useLoad(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id, is_regular });
  const loaded = load.response;
  if (!loaded?.data) return <LoadingBill title={title} alertTitle="Edit Bill" load={load} />;
  return <BillEditor {...props} loaded={loaded} initial={storedRecord(loaded, is_regular)} />;
}

const marked = (line: BillItem) => ({ ...line, is_dirty: line.id ? lineChange.edited : lineChange.added });

function BillEditor({ navigation, route, loaded, initial }: Props & { loaded: BillTypeDetails; initial: BillRecord }) {
  const name = route.name as BillForm;
  const { title, is_regular, isEdit, isSchedule, endpoint, page_name, confirmation } = billKinds[name];
  const form = useForm(initial);
  const items = useLines(listOf(loaded.bill_item), route.params, isEdit ? marked : undefined);
  const { values: bill } = form;
  const { bill_item, delete_item } = items;
  const { category, wings, balancesheet } = loaded;
  const { balancesheet_id = '' } = bill;
  const book = withId(balancesheet, balancesheet_id);
  const accounts = listOf(book?.ledger_accounts);
  const isPlain = !isEdit && !isSchedule;

  const check = useAction(endpoint, {
    title: 'Generate Bill',
    silent: true,
    readOnly: true,
    done: ({ notice }, posted) => {
      const data = { ...posted, ...(isSchedule && { schedule_msg: scheduleSentence(posted) }) };
      navigation.navigate(confirmation, {
        data,
        bill_item: [...items.lines],
        wings,
        balancesheet,
        ledger_accounts: accounts,
        notice,
      });
    },
  });
  const keep = useAction(BILL_TYPES_SAVE_DRAFT_URL, {
    title: 'Generate Bill',
    done: () => navigation.backTo('BillTypes'),
  });
  const update = useAction(endpoint, {
    title,
    question: 'Are you sure to generate new bill?',
    done: () => navigation.backTo('BillTypePaid'),
  });
  const busy = check.busy || keep.busy || update.busy;
  const submit = () =>
    isEdit
      ? update.run({ ...bill, bill_item, delete_item, validate: 'false' })
      : check.run({ ...bill, ...(is_regular && { is_regular }), bill_item, validate: 'true' });

  async function chooseBook(id: Figure) {
    const question = is_regular
      ? 'Are you sure?\nYou need to update ledger accounts for every bill items.'
      : 'You also need to changes into items ledger accounts. Are you sure?';
    if (same(id, balancesheet_id) || !items.lines.length || (await confirm('Change Balancesheet', question)))
      form.set({ balancesheet_id: id });
  }
  const withBook = (open: () => void) =>
    isOn(balancesheet_id) ? open() : void inform('Generate Bill', 'Select Balancesheet');
  const editLine = (line: BillItem, index: number) =>
    navigation.navigate('BillItemManage', {
      data: { ...line, balancesheet_id },
      index,
      category,
      ledger_accounts: accounts,
      navigate_name: name,
    });

  const footer = (
    <View style={s.row}>
      {isPlain && (
        <View style={s.fill}>
          <FootButton
            text="Save as Draft"
            color={ink.normal}
            onPress={() => keep.run({ ...bill, bill_item, is_regular })}
          />
        </View>
      )}
      <View style={s.fill}>
        <FootButton text={isEdit ? 'Update' : 'Next'} onPress={submit} />
      </View>
    </View>
  );
  return (
    <Page title={title} background="shaded" isForm busy={busy} footer={footer}>
      <Form onSubmit={submit} busy={busy}>
        <Section title="Bill Details">
          <TextField label="Name" {...form.of('name')} />
          <TextField label={is_regular ? 'Note (optional)' : 'Notes (optional)'} kind="lines" {...form.of('desc')} />
          {isEdit ? (
            <Pair label="Balancesheet: " value={book?.name} />
          ) : (
            <Picker
              label="Balancesheet"
              note={listOf(balancesheet).length ? undefined : noBook}
              options={withSelect(balancesheet)}
              value={balancesheet_id}
              onChange={chooseBook}
            />
          )}
        </Section>
        <Section title="Bill Duration">
          {isSchedule ? (
            <ScheduleFields form={form} loaded={loaded} />
          ) : (
            <PeriodFields form={form} isOptional={!is_regular && !isEdit} isEdit={isEdit} />
          )}
          {isEdit && is_regular ? (
            <Pair label="Wing: " value={namesOf(wings, bill.selectedItems)} />
          ) : (
            <RecipientsField form={form} of={is_regular ? 'wings' : 'members'} options={wings} />
          )}
        </Section>
        <LineCards
          {...items}
          prefix="Name: "
          details={line => <LineDetails line={line} accounts={accounts} />}
          onEdit={(line, index) => withBook(() => editLine(line, index))}
          onAdd={() => withBook(() => navigation.navigate('BillItemLists', { balancesheet_id, page_name }))}
        />
        <PenaltyCard form={form} accounts={accounts} />
        {isPlain && !is_regular && same(bill.type, priceType.metered) && <MinimumFields form={form} wording="line" />}
        {!isEdit && !!is_regular && (
          <Section>
            <SwitchField label="Advanced Payment Settlement" {...form.of('is_advanced_settlement')} />
          </Section>
        )}
        {isPlain && (
          <Section>
            <SwitchField label="Save as Template" {...form.of('save_as_template')} />
            {isOn(bill.save_as_template) && <TextField label="Template Name" {...form.of('template_name')} />}
          </Section>
        )}
      </Form>
    </Page>
  );
}
