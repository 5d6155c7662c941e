import type { ReactNode } from 'react';
import {
  BILL_ITEM_SAVE_URL,
  type BillItem,
  type LineChoices,
  type Prices,
  type PriceType,
  type UsageLimits,
} from '../../protocol/billing/item-templates.ts';
import type { Endpoint } from '../../protocol/endpoint.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { uncheckedRoute, type RouteName } from '../../protocol/routes.ts';
import { same, textsOf } from '../../protocol/values.ts';
import { Section } from '../common/blocks/cards.tsx';
import { Picker, withSelect } from '../common/blocks/choices.tsx';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { isOn, withId } from './records.ts';

/** What fields need of a `useForm` whose record has at least these keys. */
export type Editing<Fields> = ReturnType<typeof useForm<Partial<Fields>>>;

/** A copy of the record in which these keys hold texts, as their fields will write them. */
export const asTexts = <Row extends object>(row: Row, keys: readonly string[]): Row => ({
  ...row,
  ...textsOf(row, keys),
});

type Line = Partial<BillItem>;

export type LineParams<Data = Line> = LineChoices & {
  /** A line of the bill, or a template where `page_name` is "item_template". */
  data: Data;
  index?: number;
  page_name?: string;
  /** The bill's screen, which gets the line back. */
  navigate_name: RouteName;
};

const quantities = ['amount', 'rent_amount', 'closed_amount', 'minimum_amount', 'free_usage_amount'];

/** The form of a line: a copy of it, or a new line made from a template. `figures` are the keys that it holds as text. */
export function useLine<Data extends Line>({ data, index, page_name }: LineParams<Data>, figures = quantities) {
  const asNew = page_name === 'item_template' && { bill_type_item_id: data.id, id: '', ledger_account_id: '' };
  return useForm<Data>({ ...asTexts(data, figures), ...asNew, index });
}

type LineFormProps = {
  params: LineParams;
  form: Editing<Line>;
  /** Checks the line. */
  endpoint: Endpoint;
  wording: keyof typeof wordings;
  /** Further keys of the request, which go back with the line. */
  added?: object;
  /** The card with the amounts. */
  children: ReactNode;
};

/** Edits one line of a bill or of a unit's bill. Once the server accepts it, the line goes back to `useLines`. */
export function LineForm({ params, form, endpoint, wording, added, children }: LineFormProps) {
  const { navigate } = useNavigation();
  const title = 'id' in params.data ? 'Update Bill Item' : 'Add Bill Item';
  const check = useAction(endpoint as typeof BILL_ITEM_SAVE_URL, {
    title,
    silent: true,
    readOnly: true,
    done: (_, { validate: _validate, ...data }) =>
      navigate(uncheckedRoute(params.navigate_name), { data, refresh: true }),
  });
  const save = () => check.run({ ...form.values, ...added, validate: 'true' });
  return (
    <FormPage title={title} background="shaded" busy={check.busy} onSave={save}>
      <Section>
        <NameFields form={form} />
        <Picker label="Ledger Account" options={withSelect(params.ledger_accounts)} {...form.of('ledger_account_id')} />
      </Section>
      {children}
      {same(form.values.type, priceType.metered) && <LimitFields form={form} wording={wording} />}
    </FormPage>
  );
}

export function AdminBillItemManage({ route: { params } }: ScreenProps<LineParams>) {
  const form = useLine(params);
  return (
    <LineForm params={params} form={form} endpoint={BILL_ITEM_SAVE_URL} wording="line">
      {!!form.values.type && (
        <Section>
          <PriceFields form={form} category={params.category} />
        </Section>
      )}
    </LineForm>
  );
}

export const NameFields = ({ form }: { form: Editing<{ name: string; desc: string }> }) => (
  <>
    <TextField label="Item Name" {...form.of('name')} />
    <TextField label="Notes (optional)" kind="lines" {...form.of('desc')} />
  </>
);

type PriceFieldsProps = { form: Editing<Prices>; category?: PriceType[]; labels?: readonly string[] };

const priceLabels = ['For owner (self occupied)', 'For rent', 'For closed unit'];

export const PriceFields = ({ form, category, labels = priceLabels }: PriceFieldsProps) =>
  (['amount', 'rent_amount', 'closed_amount'] as const).map((key, at) => (
    <TextField
      key={key}
      label={labels[at]}
      kind="amount"
      note={withId(category, form.values.type)?.desc}
      {...form.of(key)}
    />
  ));

const wordings = {
  template: {
    minimum: 'Enable Minimum usage Limit',
    free: 'Enable Free usage Limit',
    freeNote: 'set limit for free units consumed',
  },
  line: {
    minimum: 'Enable Minimum Limit usages',
    free: 'Enable Free usages Limit',
    freeNote: 'set limit for free usuages units consumed',
  },
};

type LimitProps = { form: Editing<UsageLimits>; wording: keyof typeof wordings };

export const MinimumFields = ({ form, wording }: LimitProps) => (
  <Section>
    <SwitchField
      label={wordings[wording].minimum}
      note="set limit for mimimum units consumed"
      {...form.of('is_minimum')}
    />
    {isOn(form.values.is_minimum) && (
      <TextField label="Minimum units consumed" kind="amount" {...form.of('minimum_amount')} />
    )}
  </Section>
);

export const LimitFields = ({ form, wording }: LimitProps) => (
  <>
    <MinimumFields form={form} wording={wording} />
    <Section>
      <SwitchField label={wordings[wording].free} note={wordings[wording].freeNote} {...form.of('is_free')} />
      {isOn(form.values.is_free) && (
        <TextField label="Free units consumed" kind="amount" {...form.of('free_usage_amount')} />
      )}
    </Section>
  </>
);
