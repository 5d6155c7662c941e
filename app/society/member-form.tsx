import { useState } from 'react';
import {
  MEMBER_SAVE_URL,
  memberType,
  RENT_OWNER_SAVE_URL,
  type Member,
  type MemberForm,
} from '../../protocol/society/members.ts';
import { societyType } from '../../protocol/society/societies.ts';
import type { ByUnit, UnitEntry } from '../../protocol/unit-status.ts';
import { unitName, unitStatus, type SentWing, type UnitLegend } from '../../protocol/units.ts';
import { assign_empty, blankIfZero, check_not_empty, same } from '../../protocol/values.ts';
import { FormPage, Heading, PhoneField, TextField, useForm } from '../common/blocks/form.tsx';
import { Frame } from '../common/blocks/screen.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { useMemberUser } from '../common/requests/session.ts';
import { useBillingForm } from '../common/society/billing-form.tsx';
import { UnitGrid } from '../common/society/unit-grid.tsx';
import { MemberTypeDialog } from './member-type-dialog.tsx';

/** An existing member, or a new one with an empty `id`. */
type Edited = Pick<Member, 'unit_id' | 'flat_number' | 'unit_status_id'> &
  Partial<Omit<Member, 'id'>> & { id: number | '' };

const blank: MemberForm = {
  first_name: '',
  last_name: '',
  country_code_1: '91',
  contact: '',
  email: '',
  member_count: '0',
  child_member_count: 0,
  address: '',
  billing_name: ' ',
  billing_email: ' ',
  country_code_billing: '91',
  billing_mobile: ' ',
  billing_address: ' ',
  sq_feet: '',
  gst_number: '',
  country_code_2: '91',
  contact2: '',
  business_type: '',
  work: '',
};

type Params = {
  data: Partial<Edited>;
  /** For a new member: the wings, the one shown first, and who has which unit. */
  wings?: SentWing[];
  wing_id?: number;
  members?: ByUnit<UnitEntry>;
  legend?: UnitLegend[];
};

/** A new member begins with their unit. */
export function AdminMemberManage({ route }: ScreenProps<Params>) {
  const { data = {}, ...grid } = route.params;
  const [chosen, setChosen] = useState<Edited>();
  if (data.id !== undefined) return <MemberFields title="" member={data as Edited} />;
  if (chosen) return <MemberFields title="Add Member" member={chosen} />;
  return <UnitChoice {...grid} onChoose={setChosen} />;
}

type UnitChoiceProps = Omit<Params, 'data'> & { onChoose: (member: Edited) => void };

function UnitChoice({ wings = [], wing_id, members = {}, legend = [], onChoose }: UnitChoiceProps) {
  const [rented, setRented] = useState<Omit<Edited, 'unit_status_id'>>();
  return (
    <Frame title="Add Member">
      <UnitGrid
        view="members"
        wings={wings}
        wing_id={wing_id}
        selected_unit={members}
        legend={legend}
        onUnit={(unit, wing) => {
          const flat_number = unitName(wing, unit);
          const member = { id: '' as const, unit_id: unit.id!, flat_number, invoice_prefix: `${flat_number} ` };
          if (unit.status === unitStatus.rented) setRented(member);
          else onChoose({ ...member, unit_status_id: memberType.owner });
        }}
      />
      {rented && (
        <MemberTypeDialog
          entry={members[`unit_${rented.unit_id}`]}
          onChoose={unit_status_id => onChoose({ ...rented, unit_status_id })}
          onClose={() => setRented(undefined)}
        />
      )}
    </Frame>
  );
}

function MemberFields({ title, member }: { title: string; member: Edited }) {
  const isCommercial = same(useMemberUser()?.type, societyType.commercial);
  const invoice_prefix = check_not_empty(member.invoice_prefix) ? member.invoice_prefix : member.flat_number;
  const stored = { ...blank, ...member, invoice_prefix };
  const form = useBillingForm({
    ...stored,
    member_count: blankIfZero(stored.member_count),
    child_member_count: blankIfZero(stored.child_member_count),
    sq_feet: blankIfZero(stored.sq_feet),
  });
  const save = useSave(MEMBER_SAVE_URL, title);
  // An untouched billing field is sent as one space, which must not show or count towards the field's length.
  const billing = (key: keyof MemberForm) => ({ ...form.of(key), value: assign_empty(form.values[key]).trimStart() });
  const submit = () => {
    const { member_count, child_member_count } = form.values;
    return save.run({
      ...form.values,
      member_count: member_count || blank.member_count,
      child_member_count: child_member_count || blank.child_member_count,
    });
  };
  return (
    <FormPage title={title} busy={save.busy} onSave={submit}>
      <Heading text={`Flat Number : ${member.flat_number}`} />
      <TextField label="First Name" {...form.of('first_name')} />
      <TextField label="Last Name" {...form.of('last_name')} />
      <PhoneField label="Mobile Number" code={form.of('country_code_1')} number={form.of('contact')} />
      <TextField label="Email (optional)" kind="email" {...form.of('email')} />
      {!isCommercial && (
        <>
          <TextField label="Adult Members Count" kind="digits" {...form.of('member_count')} />
          <TextField label="Child Members Count" kind="digits" {...form.of('child_member_count')} />
        </>
      )}
      <TextField
        label="Address (optional)"
        kind="lines"
        note="Optional - Member stay at another area."
        {...form.of('address')}
      />

      <Heading text="Billing Details" />
      {form.copyBox}
      <TextField label="Billing Name" {...billing('billing_name')} />
      <TextField label="Billing Email" kind="email" {...billing('billing_email')} />
      <PhoneField
        label="Billing Mobile Number"
        code={form.of('country_code_billing')}
        number={billing('billing_mobile')}
      />
      <TextField label="Billing Address (optional)" kind="lines" {...billing('billing_address')} />
      <TextField
        label="Area in Square Feet (optional)"
        kind="amount"
        note="Required only for SQ FEET based bill"
        {...form.of('sq_feet')}
      />
      <TextField label="GST Number (optional)" {...form.of('gst_number')} />

      <Heading text="Other Details (optional)" />
      <PhoneField label="Mobile Number 2" code={form.of('country_code_2')} number={form.of('contact2')} />
      <TextField label="Business Type" {...form.of('business_type')} />
      <TextField label="Work" note="Help you to connect with your other members work." {...form.of('work')} />
    </FormPage>
  );
}

function useSave(endpoint: typeof MEMBER_SAVE_URL, title: string) {
  const { exitTo } = useNavigation();
  return useAction(endpoint, { title, done: () => exitTo('MemberList') });
}

type OwnerParams = { unit: Pick<Member, 'unit_id' | 'flat_number'>; data?: Partial<Member> };

/** The owner of a rented unit by name and number alone. Only a notification opens it. */
export function AdminOwnerDetails({ route }: ScreenProps<OwnerParams>) {
  const { unit, data } = route.params;
  const title = data ? 'Edit Onwer Details' : 'Add Owner Details';
  const empty = { first_name: '', last_name: '', contact: '', email: '' };
  const form = useForm({ ...empty, ...data, unit_id: unit?.unit_id, flat_number: unit?.flat_number });
  const save = useSave(RENT_OWNER_SAVE_URL, title);
  if (!unit) return <Frame title={title} />;
  return (
    <FormPage title={title} busy={save.busy} onSave={() => save.run(form.values)}>
      <Heading text={`Flat Number : ${unit.flat_number}`} />
      <TextField label="First Name" {...form.of('first_name')} />
      <TextField label="Last Name" {...form.of('last_name')} />
      <TextField label="Mobile Number" kind="mobile" max={15} {...form.of('contact')} />
      <TextField label="Email" kind="email" {...form.of('email')} />
    </FormPage>
  );
}
