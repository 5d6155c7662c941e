import { Text } from 'react-native';
import {
  BILL_TYPE_DELETE_URL,
  BILL_TYPE_LIST_URL,
  BILL_TYPE_NOT_REGULAR_LIST_URL,
  BILL_TYPE_NOT_REGULAR_SAVE_URL,
  BILL_TYPE_SAVE_URL,
  type BillChoices,
  type BillRecord,
} from '../../protocol/billing/bill-forms.ts';
import type { PriceType } from '../../protocol/billing/item-templates.ts';
import { penaltyOccurrence, penaltyType, priceType } from '../../protocol/money/kinds.ts';
import { assign_empty } from '../../protocol/values.ts';
import { Section } from '../common/blocks/cards.tsx';
import { Picker, Radios } from '../common/blocks/choices.tsx';
import { FootButton, FormPage, Labelled, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { PenaltySwitch, PenaltyTypePicker, RecipientsField } from './bill-fields.tsx';
import { asTexts, PriceFields, type Editing } from './line-form.tsx';
import { isOn, withId } from './records.ts';

/** Bill types that hold one charge in place of a list of lines. Only the server opens their lists. */

export function AdminBillTypesNotRegular({ navigation }: ScreenProps) {
  const theme = useTheme();
  const types = useLoad(BILL_TYPE_NOT_REGULAR_LIST_URL, { is_regular: 0 });
  return (
    <ListScreen
      title="Special Bill Types"
      alertTitle="Bill Types"
      load={types}
      onAdd={
        types.response &&
        (() => navigation.navigate('BillTypesNotRegularManage', { data: {}, category: types.response?.category }))
      }
      row={data => (
        <Row onPress={() => navigation.navigate('GroupGenerateBill', { data })}>
          <Text style={theme.cardTitle}>{data.name}</Text>
        </Row>
      )}
    />
  );
}

export function AdminBillTypeList({ navigation }: ScreenProps) {
  const types = useLoad(BILL_TYPE_LIST_URL, {});
  const open = (data: BillRecord) =>
    navigation.navigate('BillTypeManage', { data, category: types.response?.category });
  return (
    <ListScreen
      title="Bill Type"
      load={types}
      footer={types.response && <FootButton text="Add BillType" onPress={() => open({})} />}
      row={type => (
        <MoneyRow title={assign_empty(type.name)} notes={type.desc} amount={type.amount} onPress={() => open(type)} />
      )}
    />
  );
}

type Fields = { form: Editing<BillRecord> };

const DueDays = ({ form }: Fields) => (
  <TextField label="Dues (Number of days) *" kind="digits" {...form.of('number_of_due_days')} />
);

/** Without `switched`, both cards are always open. */
const PenaltyAndTax = ({ form, switched }: Fields & { switched: boolean }) => (
  <>
    <Section>
      {switched && <PenaltySwitch form={form} />}
      {(!switched || isOn(form.values.penalty_enabled)) && (
        <>
          <TextField label="Penalty (optional)" kind="amount" {...form.of('penalty')} />
          <PenaltyTypePicker form={form} />
        </>
      )}
    </Section>
    <Section>
      {switched && (
        <SwitchField
          label="Enable Tax"
          value={form.values.tax_enabled}
          onChange={on => form.set({ tax_enabled: on, ...(!on && { tax: '0.00', tax_desc: '' }) })}
        />
      )}
      {(!switched || isOn(form.values.tax_enabled)) && (
        <>
          <TextField label="Tax (%) (optional)" kind="amount" {...form.of('tax')} />
          <TextField
            label="Tax Description (optional)"
            note="Tax description show in bill tax. Ex. CGST (9%) IGST(9%) "
            {...form.of('tax_desc')}
          />
        </>
      )}
    </Section>
  </>
);

const figures = ['number_of_due_days', 'amount', 'penalty', 'tax'];

const newType = {
  type: priceType.fixed,
  rent_amount: '0.00',
  closed_amount: '0.00',
  number_of_due_days: '15',
  penalty: '0.00',
  penalty_type_id: penaltyType.fixed,
  tax: '0.00',
};

const kinds = {
  regular: { title: 'Add Bill Type', endpoint: BILL_TYPE_SAVE_URL, list: 'BillTypes', blank: newType },
  special: {
    title: 'Add Special Bill Type',
    endpoint: BILL_TYPE_NOT_REGULAR_SAVE_URL,
    list: 'BillTypesNotRegular',
    blank: { ...newType, penalty_enabled: 0, tax_enabled: 0 },
  },
} as const;

const deletion = { ...BILL_TYPE_DELETE_URL, as: 'form' } as const;

export function SingleChargeForm({ navigation, route }: ScreenProps<{ data?: BillRecord; category?: PriceType[] }>) {
  const { data = {}, category } = route.params;
  const isRegular = route.name === 'BillTypeManage';
  const { title, endpoint, list, blank } = kinds[isRegular ? 'regular' : 'special'];
  const form = useForm<BillRecord>(data.id ? asTexts(data, figures) : blank);
  const save = useAction(endpoint, { title, done: () => navigation.exitTo(list) });
  const remove = useAction(deletion, { title, question: deleteQuestion, done: navigation.goBack });
  const prefix = withId(category, form.values.type)?.help_text ?? 'Amount';
  const labels = ['owner (self occupied) *', 'rent *', 'closed unit'].map(whom => `${prefix} for ${whom}`);
  const bin = !!data.id && <IconButton icon="trash" label="Delete" onPress={() => remove.run({ id: data.id })} />;
  return (
    <FormPage
      title={title}
      background="shaded"
      onBack={() => navigation.backTo(list)}
      right={bin}
      busy={save.busy || remove.busy}
      onSave={() => save.run(form.values)}
    >
      <Section>
        <TextField label="Name *" {...form.of('name')} />
        <TextField label="Description *" kind="lines" {...form.of('desc')} />
        {isRegular ? (
          <>
            <Labelled label="Select Type *">
              <Radios label="Select Type" options={listOf(category)} {...form.of('type')} />
            </Labelled>
            <PriceFields form={form} category={category} labels={labels} />
          </>
        ) : (
          <TextField label="Amount *" kind="amount" {...form.of('amount')} />
        )}
        <DueDays form={form} />
      </Section>
      <PenaltyAndTax form={form} switched={!isRegular} />
    </FormPage>
  );
}

/** Makes a bill for wings out of one single-charge type. */
export function AdminAdvancePayment({ navigation, route }: ScreenProps<BillChoices & { data: BillRecord }>) {
  const { data, category, wings, balancesheet } = route.params;
  const placeholder = withId(category, data.type)?.help_text;
  const form = useForm<BillRecord & { placeholder?: string }>({
    // A single charge's penalty does not recur, and the confirmation must not say so.
    penalty_time: penaltyOccurrence.once,
    ...asTexts(data, [...figures, 'rent_amount', 'closed_amount']),
    balancesheet_id: listOf(balancesheet)[0]?.id,
    wing_id: listOf(wings)[0]?.id,
    selectedItems: listOf(wings).map(({ id }) => id),
    placeholder,
  });
  const next = () => navigation.navigate('BillConfirmView', { data: form.values, wings, balancesheet });
  return (
    <FormPage title={assign_empty(data.name)} background="shaded" saveText="Generate Bill" busy={false} onSave={next}>
      <Section title="Bill Details">
        <TextField label="Name" {...form.of('name')} />
        <TextField label="Notes" kind="lines" {...form.of('desc')} />
        <DueDays form={form} />
      </Section>
      <Section title={placeholder}>
        <PriceFields form={form} category={category} />
      </Section>
      <Section>
        <Picker label="Balance Sheet" options={listOf(balancesheet)} {...form.of('balancesheet_id')} />
        <RecipientsField form={form} of="wings" options={wings} />
      </Section>
      <PenaltyAndTax form={form} switched />
      <Section>
        <SwitchField label="Enable Minimum" {...form.of('is_minimum')} />
        {isOn(form.values.is_minimum) && (
          <TextField label="Minimum Unit" kind="amount" {...form.of('minimum_amount')} />
        )}
      </Section>
    </FormPage>
  );
}
