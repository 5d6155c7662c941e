import { useEffect, useEffectEvent, useState } from 'react';
import { Text } from 'react-native';
import type { Figure } from '../../protocol/billing/item-templates.ts';
import { GET_PREVIOUS_UNIT_URL } from '../../protocol/billing/meters.ts';
import { BILL_UNIT_ITEM_SAVE_URL, type UnitLine } from '../../protocol/billing/unit-bills.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { assign_empty, blankIfZero, same, toNumber, twoDecimals } from '../../protocol/values.ts';
import { Section } from '../common/blocks/cards.tsx';
import { TextField } from '../common/blocks/form.tsx';
import { useFailureAlert } from '../common/blocks/screen.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { useTheme } from '../common/theme/role.tsx';
import { LineForm, useLine, type Editing, type LineParams } from './line-form.tsx';
import { isOn, withId } from './records.ts';

type MeterProps = {
  form: Editing<{ previous_reading: Figure; is_demanged: Figure }>;
  /** The previous reading that the server has; empty if it has none. */
  stored: string;
  current: { value: Figure | undefined; onChange: (value: string) => void };
};

/** The two readings. A stored previous reading can be changed only while "New Meter Or Damaged" is on. */
export function MeterFields({ form, stored, current }: MeterProps) {
  const theme = useTheme();
  const { is_demanged } = form.values;
  return (
    <>
      {stored && !isOn(is_demanged) ? (
        <Text style={theme.cardLabel}>{`Previous Reading : ${stored}`}</Text>
      ) : (
        <TextField label="Previous Reading" kind="amount" {...form.of('previous_reading')} />
      )}
      <TextField label="Current Reading" kind="amount" {...current} />
      {!!stored && (
        <SwitchField
          label="New Meter Or Damaged"
          value={is_demanged}
          onChange={on => form.set({ is_demanged: on, ...(!on && { previous_reading: stored }) })}
        />
      )}
    </>
  );
}

/** Asks for the previous reading as it opens. A new meter's line keeps its own. */
function LoadedMeterFields({ form, ids, isNew }: { form: Editing<UnitLine>; ids: object; isNew: boolean }) {
  const [line] = useState({ name: '', ...form.values, ...ids });
  const load = useLoad(GET_PREVIOUS_UNIT_URL, line);
  useFailureAlert('Update Bill Item', load);
  const loaded = load.response?.data;
  const take = useEffectEvent((reading: Figure) => {
    const { is_demanged, previous_reading } = form.values;
    const hasLast = !!blankIfZero(reading);
    const followsLast = hasLast && !isOn(is_demanged);
    const startsWithoutLast = !hasLast && isNew && !previous_reading;
    if (followsLast || startsWithoutLast) form.set({ previous_reading: assign_empty(reading) });
  });
  useEffect(() => {
    if (loaded !== undefined) take(loaded);
  }, [loaded]);
  return <MeterFields form={form} stored={blankIfZero(loaded)} current={form.of('current_reading')} />;
}

type Params = LineParams<UnitLine> & {
  bill?: { id?: number; generate_bill_id?: number };
  unit_details?: { id: number; sq_feet?: number };
};

/**
 * What a template proposes to charge this unit, and how that is worked out: the owner's amount, whoever lives there.
 * Without the area, a price per square foot is no charge.
 */
function chargeFor({ type, amount }: UnitLine, sq_feet?: number) {
  if (!same(type, priceType.byArea)) return { amount, basis: '' };
  return sq_feet
    ? { amount: twoDecimals(toNumber(amount) * sq_feet), basis: `Rs ${amount} times ${sq_feet} sq ft.` }
    : { amount: '', basis: `Rs ${amount} per sq ft. The area of this unit is not known.` };
}

const meterFigures = ['unit_price', 'previous_reading', 'current_reading', 'minimum_amount', 'free_usage_amount'];

export function UnitLineForm({ route: { name, params } }: ScreenProps<Params>) {
  const { data, bill, unit_details, navigate_name, category } = params;
  const isNew = name === 'BillItemUnitManage';
  const isMetered = same(data.type, priceType.metered);
  const charge = isNew ? chargeFor(data, unit_details?.sq_feet) : undefined;
  const form = useLine(
    charge ? { ...params, data: { ...data, amount: charge.amount } } : params,
    isNew ? undefined : ['amount', ...(isMetered ? meterFigures : [])],
  );
  const note = same(data.type, priceType.byArea)
    ? charge?.basis || 'For the whole unit.'
    : withId(category, data.type)?.desc;
  const ids = {
    generate_bill_id: bill?.generate_bill_id,
    // A bill that is being created has the generated bill's id.
    user_bill_id: navigate_name === 'GenerateBillUnitNew' ? undefined : bill?.id,
    unit_id: unit_details?.id,
  };
  return (
    <LineForm
      {...{ params, form }}
      endpoint={BILL_UNIT_ITEM_SAVE_URL}
      wording={isNew ? 'template' : 'line'}
      added={ids}
    >
      <Section>
        <TextField
          label={isMetered ? 'Unit Price' : 'Amount'}
          kind="amount"
          note={note}
          {...form.of(isMetered ? 'unit_price' : 'amount')}
        />
        {isMetered && <LoadedMeterFields {...{ form, ids, isNew }} />}
      </Section>
    </LineForm>
  );
}
