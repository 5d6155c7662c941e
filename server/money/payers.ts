import type { BillingContact } from '../../protocol/money/records.ts';
import { fullName } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { unitLabel } from '../core/society/layout.ts';
import { householdOf, isActiveResident } from '../core/society/occupancy.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import type { Voucher } from './tables.ts';

export const billingName = (member: Pick<Membership, 'first_name' | 'last_name' | 'billing_name'>) =>
  member.billing_name || fullName(member);

/** What invoices and receipts keep of their payer. */
export const payerFields = (payer?: Membership) => ({
  payer_id: payer?.id ?? null,
  payer_name: payer ? billingName(payer) : '',
});

/** Whoever has given no number for bills gets them on their own. */
const billingNumberOf = ({ country_code_billing, billing_mobile, country_code_1, contact }: Membership) =>
  billing_mobile
    ? { country_code_billing, billing_mobile }
    : { country_code_billing: country_code_1, billing_mobile: contact };

/** A unit and its billing contact, as the money screens show them. */
export function billingContactOf(
  db: ReadOnlyDatabase,
  unit_id: number,
  payer: Membership | null = householdOf(db, unit_id) ?? null,
): BillingContact {
  return {
    unit_id,
    show_number: unitLabel(db, unit_id),
    billing_name: payer ? billingName(payer) : '',
    ...(payer ? billingNumberOf(payer) : { country_code_billing: '', billing_mobile: '' }),
    billing_email: payer?.billing_email || payer?.email || '',
    image: payer?.image ?? '',
  };
}

/** The contact of whom an invoice or a receipt was made out to. Their numbers, mail and picture go with their membership. */
export const namedContactOf = (
  db: ReadOnlyDatabase,
  { unit_id, payer_id, payer_name }: Pick<Voucher, 'unit_id' | 'payer_id' | 'payer_name'>,
): BillingContact => ({
  ...billingContactOf(db, unit_id!, db.find(Memberships, { id: payer_id }) ?? null),
  billing_name: payer_name,
});

/**
 * A payment or an invoice as a member may see it. Its amount and date are the unit's, but the payer's contacts, bank, notes
 * and proof are for the payer and the committee: neither for the unit's other party nor for the next one.
 */
export const seenBy = <Made extends { payer_id: number | null }>(member: Membership, made: Made): Made =>
  member.role !== 'user' || made.payer_id === member.id ? made : { ...made, ...withoutPayer };

const withoutPayer = {
  payer_id: null,
  bank_name: '',
  cheque_number: '',
  custom_number: '',
  txn_id: '',
  txn_ref: '',
  notes: '',
  payment_notes: '',
  reject_reason: '',
  image: '',
};

/** The residents who see this unit's bills in their app, and the owner of an extra unit, who only hears of them. */
export const readersOf = (db: ReadOnlyDatabase, unit_id: number) => db.all<{ id: number; is_extra: number }>`
  select id, 0 as is_extra from memberships where unit_id = ${unit_id} and ${isActiveResident}
  union all select membership_id, 1 from extra_units where unit_id = ${unit_id}`;

export const residentsOn = (db: ReadOnlyDatabase, unit_id: number) => readersOf(db, unit_id).map(({ id }) => id);
