import { useState } from 'react';
import type { MemberForm } from '../../../protocol/society/members.ts';
import { assign_empty, fullName } from '../../../protocol/values.ts';
import { CheckBox } from '../blocks/check-box.tsx';
import { useForm } from '../blocks/form.tsx';

type Copied = Omit<MemberForm, 'sq_feet'>;

const copyOf = (values: Copied): Partial<Copied> => ({
  billing_name: fullName(values),
  country_code_billing: assign_empty(values.country_code_1),
  billing_mobile: assign_empty(values.contact),
  billing_email: assign_empty(values.email),
  billing_address: assign_empty(values.address),
});

/**
 * The form of a member, with a box that copies their own details to the billing details. While it is ticked, a copy follows
 * its original: a typo that is corrected later would otherwise send the dues to a stranger.
 */
export function useBillingForm<Values extends Copied>(initial: Values) {
  const { values, set } = useForm(initial);
  const [isCopied, setCopied] = useState(false);
  const change = (changed: Partial<Values>) => {
    const before = copyOf(values);
    const after = copyOf({ ...values, ...changed });
    const copies = Object.entries(after).filter(([name, value]) => {
      const key = name as keyof Copied;
      return value !== before[key] && values[key] === before[key];
    });
    set({ ...(isCopied && Object.fromEntries(copies)), ...changed });
  };
  const toggle = () => {
    if (!isCopied) set(copyOf(values) as Partial<Values>);
    setCopied(!isCopied);
  };
  return {
    values,
    of: <Key extends keyof Values>(key: Key) => ({
      value: values[key],
      onChange: (value: Values[Key]) => change({ [key]: value } as unknown as Partial<Values>),
    }),
    copyBox: <CheckBox text="Copy as Above" checked={isCopied} onPress={toggle} />,
  };
}
