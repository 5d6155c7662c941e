import { View } from 'react-native';
import {
  scheduleSentence,
  type BillRecord,
  type BillTypeDetails,
  type Recipient,
} from '../../protocol/billing/bill-forms.ts';
import type { BillItem } from '../../protocol/billing/item-templates.ts';
import { penaltyOccurrence, penaltyType, priceType } from '../../protocol/money/kinds.ts';
import type { Named } from '../../protocol/options.ts';
import { same } from '../../protocol/values.ts';
import { Notice, Pair, Section } from '../common/blocks/cards.tsx';
import { MultiPicker, Picker, withSelect } from '../common/blocks/choices.tsx';
import { DateField, TextField } from '../common/blocks/form.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import { listOf } from '../common/requests/responses.ts';
import { today } from '../common/requests/today.ts';
import { s } from '../common/theme/theme.ts';
import { type Editing } from './line-form.tsx';
import { isOn, withId } from './records.ts';

/** The groups of fields that the bill forms and the single-charge forms are made of. */

type Props = { form: Editing<BillRecord> };

const PenaltyTypeOptions = [
  { id: penaltyType.none, name: 'Select' },
  { id: penaltyType.fixed, name: 'Fixed Price' },
  { id: penaltyType.percentage, name: 'Percentage' },
];

const PenaltyTimeOptions = [
  { id: penaltyOccurrence.none, name: 'Select' },
  { id: penaltyOccurrence.once, name: 'One Time' },
  { id: penaltyOccurrence.recurring, name: 'Recurring' },
];

export const PenaltyTypePicker = ({ form }: Props) => (
  <Picker label="Penalty Type" options={PenaltyTypeOptions} {...form.of('penalty_type_id')} />
);

export const PenaltySwitch = ({ form }: Props) => (
  <SwitchField
    label="Enable Penalty"
    value={form.values.penalty_enabled}
    onChange={on =>
      form.set({ penalty_enabled: on, ...(!on && { penalty: '0.00', penalty_type_id: penaltyType.fixed }) })
    }
  />
);

export function PenaltyCard({ form, accounts }: Props & { accounts: Named[] }) {
  const { penalty_enabled, penalty_time, penalty_type_id } = form.values;
  return (
    <Section>
      <PenaltySwitch form={form} />
      {isOn(penalty_enabled) && (
        <>
          <Picker label="Select Occurance" options={PenaltyTimeOptions} {...form.of('penalty_time')} />
          {same(penalty_time, penaltyOccurrence.recurring) && (
            <TextField
              label="Day(s)"
              kind="digits"
              note="set how many days after penalty calcuate again."
              {...form.of('penalty_days')}
            />
          )}
          <PenaltyTypePicker form={form} />
          {isOn(penalty_type_id) && (
            <TextField
              label={same(penalty_type_id, penaltyType.fixed) ? 'Fixed Price' : 'Percentage (%)'}
              kind="amount"
              {...form.of('penalty')}
            />
          )}
          <Picker label="Ledger Account" options={withSelect(accounts)} {...form.of('penalty_ledger_account_id')} />
        </>
      )}
    </Section>
  );
}

export function PeriodFields({ form, isOptional, isEdit }: Props & { isOptional: boolean; isEdit: boolean }) {
  const suffix = isOptional ? ' (optional)' : '';
  const placeholder = (text: string) => (isEdit ? text : undefined);
  return (
    <>
      <View style={[s.row, s.gap]}>
        <View style={s.fill}>
          <DateField label={`From${suffix}`} placeholder={placeholder('From')} {...form.of('start_date')} />
        </View>
        <View style={s.fill}>
          <DateField label={`To${suffix}`} placeholder={placeholder('To')} {...form.of('end_date')} />
        </View>
      </View>
      <DateField label="Due Date" placeholder={placeholder('Select Due Date')} {...form.of('due_date')} />
      {!isEdit && <DateField label="Invoice Date" {...form.of('invoice_date')} />}
    </>
  );
}

export const ScheduleFields = ({ form, loaded }: Props & { loaded: BillTypeDetails }) => (
  <>
    <DateField label="Start From" earliest={today()} {...form.of('schedule_start_from')} />
    <Picker label="Duration" options={withSelect(loaded.schedule_duration)} {...form.of('schedule_duration_month')} />
    <Picker
      label="Due duration from Bill date (days)"
      options={withSelect(loaded.bill_due_creation_range)}
      {...form.of('schedule_due_day_of_month')}
    />
    <Notice text={scheduleSentence(form.values)} />
  </>
);

const recipientTexts = {
  wings: { label: 'Wing', search: 'Search Items...' },
  members: { label: 'Members', placeholder: 'Select Members', search: 'Search Members' },
};

export const RecipientsField = ({
  form,
  of,
  options,
}: Props & { of: keyof typeof recipientTexts; options?: Recipient[] }) => (
  <MultiPicker
    {...recipientTexts[of]}
    options={listOf(options)}
    value={form.values.selectedItems ?? []}
    onChange={selectedItems => form.set({ selectedItems })}
  />
);

export function LineDetails({ line, accounts }: { line: BillItem; accounts: Named[] }) {
  const account = withId(accounts, line.ledger_account_id);
  return (
    <>
      <Pair label="Owner amount: " value={line.amount} />
      <Pair label="rent amount: " value={line.rent_amount} />
      <Pair label="closed amount: " value={line.closed_amount} />
      <Pair label="Ledger Account: " value={account?.name ?? 'required.'} isFault={!account} />
      {isOn(line.is_minimum) && <Pair label="Minimum Unit Consumed: " value={line.minimum_amount} />}
      {isOn(line.is_free) && <Pair label="Free usages Unit: " value={line.free_usage_amount} />}
      {same(line.type, priceType.metered) && (
        <Notice text="* Notice: Water reading add option comes after you generate bill. *" />
      )}
    </>
  );
}
