import { useState } from 'react';
import { Text, View } from 'react-native';
import type { LineChoices } from '../../protocol/billing/item-templates.ts';
import { calculate_unit } from '../../protocol/billing/readings.ts';
import {
  BILL_UNIT_ALL_ITEM_EDIT_DETAILS_URL,
  BILL_UNIT_ALL_ITEM_SAVE_URL,
  BILL_UNIT_GENERATE_NEW_DETAILS_URL,
  BILL_UNIT_GENERATE_NEW_SAVE_URL,
  type UnitLine,
} from '../../protocol/billing/unit-bills.ts';
import type { Versioned } from '../../protocol/endpoint.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import type { UnitInvoice } from '../../protocol/money/records.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, paise, same, sum, twoDecimals } from '../../protocol/values.ts';
import { Pair, Section } from '../common/blocks/cards.tsx';
import { FootButton, Heading, TextField } from '../common/blocks/form.tsx';
import { Amount, AmountLine } from '../common/blocks/money.tsx';
import { Frame, Scroll } from '../common/blocks/screen.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { PayerBand } from '../common/society/payer-band.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { LineCards, LoadingBill, useLines, type HandBack } from './lines.tsx';
import { isOn } from './records.ts';

const editing = {
  route: 'InvoiceAllItemEdit',
  title: 'Update Bill',
  button: 'Update',
  endpoint: BILL_UNIT_ALL_ITEM_SAVE_URL,
  page_name: 'unit_generate_edit_bill',
} as const;

const creating = {
  route: 'GenerateBillUnitNew',
  title: 'Create Bill',
  button: 'Create Bill',
  endpoint: BILL_UNIT_GENERATE_NEW_SAVE_URL,
  page_name: 'unit_generate_new_bill',
} as const;

const isMetered = (line: UnitLine) => same(line.type, priceType.metered);

/** A line that waits for its reading charges nothing yet. */
function received(line: UnitLine): UnitLine {
  const { previous_reading = '', current_reading = '', unit_price = '' } = line;
  const priced = isMetered(line) && {
    amount: current_reading === '' ? 0 : calculate_unit({ ...line, previous_reading, current_reading, unit_price }),
  };
  return { ...line, ...priced, navigate: 'BillUnit' };
}

type Params = HandBack & { balancesheet_id: number; unit_details: { id: number } };

type FormProps = {
  kind: typeof editing | typeof creating;
  params: Params;
  bill: Versioned & Partial<UnitInvoice>;
  items: readonly UnitLine[];
  choices: LineChoices;
};

function UnitBillForm({ kind, params, bill, items, choices: { category, ledger_accounts } }: FormProps) {
  const { route, title, button, endpoint, page_name } = kind;
  const { balancesheet_id, unit_details } = params;
  const theme = useTheme();
  const { navigate, backTo } = useNavigation();
  const { isDenied } = useRights();
  const charges = items
    .filter(line => !isOn(line.is_computed))
    .map((line): UnitLine => ({ ...line, navigate: 'BillUnit' }));
  const editable = useLines(charges, params, received);
  const { lines, bill_item, delete_item } = editable;
  const [member_notes, setNotes] = useState(bill.member_notes);
  const hasComputed = charges.length < items.length;
  const total_amount =
    (!editable.isChanged && !hasComputed && bill.total_amount) ||
    twoDecimals(sum(lines.map(({ amount }) => paise(amount) || 0)) / 100);
  const record = { ...bill, member_notes, total_amount };
  const save = useAction(endpoint, {
    title,
    question: 'Are you sure to generate new bill?',
    silent: true,
    done: () => backTo('InvoiceAllItem'),
  });
  const send = () => save.run({ ...record, bill_item, delete_item, validate: 'false', unit_id: unit_details.id });
  const passed = { bill: record, unit_details };
  return (
    <Frame
      title={title}
      background="shaded"
      saving={save.busy}
      footer={<FootButton text={button} busy={save.busy} onPress={send} />}
    >
      <PayerBand payer={bill} />
      <Scroll>
        {lines.length > 0 && kind === editing && (
          <Section>
            <TextField label="Notes (optional)" kind="lines" value={member_notes} onChange={setNotes} />
          </Section>
        )}
        {lines.length > 0 && <Heading text={assign_empty(bill.name)} />}
        <LineCards
          {...editable}
          details={line => <LineDetails line={line} />}
          onEdit={(data, index) =>
            navigate('InvoiceItemUnitEdit', {
              ...passed,
              data,
              index,
              category,
              ledger_accounts,
              page_name,
              navigate_name: route,
            })
          }
          onAdd={
            isDenied(adminMay.addBillItem)
              ? undefined
              : () => navigate('BillItemLists', { ...passed, balancesheet_id, ...(kind === creating && { page_name }) })
          }
        />
        <Section>
          <View>
            <AmountLine label="Sub Total" sign="Rs" value={total_amount} />
            <AmountLine total label="Total Due" sign="Rs" value={total_amount} />
          </View>
          {hasComputed && <Text style={theme.caption}>Penalty and tax amount is not included.</Text>}
        </Section>
      </Scroll>
    </Frame>
  );
}

function LineDetails({ line }: { line: UnitLine }) {
  const theme = useTheme();
  return (
    <>
      {!!assign_empty(line.desc) && <Text style={theme.caption}>{line.desc}</Text>}
      {isMetered(line) && (
        <>
          <Pair label="Unit Price: " value={line.unit_price} />
          <Pair label="Previous Reading: " value={line.previous_reading} />
          <Pair label="Current Reading: " value={line.current_reading} />
        </>
      )}
      <Amount sign="Rs" value={line.amount} style={{ textAlign: 'right' }} />
    </>
  );
}

export function AdminInvoiceAllEdit({
  route: { params },
}: ScreenProps<Params & { bills: UnitInvoice; bill_item: UnitLine[] }>) {
  const load = useLoad(BILL_UNIT_ALL_ITEM_EDIT_DETAILS_URL, { balancesheet_id: params.balancesheet_id, is_regular: 1 });
  if (!load.response) return <LoadingBill title={editing.title} alertTitle="Item Types" load={load} />;
  return (
    <UnitBillForm
      kind={editing}
      params={params}
      bill={params.bills}
      items={listOf(params.bill_item)}
      choices={load.response}
    />
  );
}

export function AdminBillUnitNew({ route: { params } }: ScreenProps<Params & { data: { id: number } }>) {
  const { balancesheet_id, unit_details } = params;
  // A line that comes back takes the place of `data`.
  const [generate_bill_id] = useState(params.data.id);
  const load = useLoad(BILL_UNIT_GENERATE_NEW_DETAILS_URL, {
    balancesheet_id,
    generate_bill_id,
    unit_id: unit_details.id,
  });
  const { response } = load;
  if (!response) return <LoadingBill title={creating.title} alertTitle="Item Types" load={load} />;
  const bill = { ...response.data, generate_bill_id, total_amount: undefined };
  return <UnitBillForm kind={creating} {...{ params, bill }} items={listOf(response.bill_item)} choices={response} />;
}
