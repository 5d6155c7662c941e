import { paymentTypeKind, type PaymentGatewaySettings } from '../../protocol/collection/payments.ts';
import { ledgerGroup, paymentMode } from '../../protocol/money/kinds.ts';
import type { RouteName } from '../../protocol/routes.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types } from '../core/database/schema.ts';
import { Refusal } from '../core/refusal.ts';
import type { Settings } from '../core/settings.ts';
import { Societies, type Society } from '../core/society/records.ts';
import { cashAndBankAccountsOf } from '../money/books.ts';
import { gatewayOf } from './gateway.ts';

/** The committee's switches. A way to pay without a row is on wherever it is available. */
export const PaymentChoices = table(
  'payment_choices',
  { society_id: types.of(Societies), payment_type_id: types.integer, is_on: types.flag },
  { unique: ['society_id, payment_type_id'] },
);

export const onlineWay = { card: 4, icici: 5, easebuzz: 6, paytm: 7 } as const;

type Way = { id: number; name: string; desc: string; navigate_name: RouteName; is_type: number };

const offline = (id: number, name: string, proof: string): Way => ({
  id,
  name,
  desc: `Residents upload a picture of ${proof}. It counts once the committee accepts it.`,
  navigate_name: 'UploadReceipt',
  is_type: paymentTypeKind.offline,
});
const offlineWays = [
  offline(paymentMode.cash, 'Cash', 'their receipt'),
  offline(paymentMode.transfer, 'Bank Transfer', "the bank's confirmation"),
  offline(paymentMode.cheque, 'Cheque', 'the cheque'),
];
const card: Way = {
  id: onlineWay.card,
  name: 'Card, UPI or Net Banking',
  desc: "Residents pay in the app and get their receipt at once. It needs the society's account at the gateway, and a bank account in the books.",
  navigate_name: 'RazorPayPayment',
  is_type: paymentTypeKind.gateway,
};
/** This server has no contract with these gateways, so only the practice gateway stands behind their pages. */
const practicePages = (
  [
    [onlineWay.icici, 'ICICI', 'ICICIPayment'],
    [onlineWay.easebuzz, 'Easebuzz', 'UsereasebuzzPayment'],
    [onlineWay.paytm, 'Paytm', 'UserpaytmPayment'],
  ] as const
).map(([id, name, navigate_name]): Way => ({ ...card, id, name, navigate_name, desc: 'A practice page of the demo.' }));

type Place = { db: ReadOnlyDatabase; settings: Settings; society: Society };

/** The ways to pay that the committee can switch. */
export function knownWays({ settings, society }: Place) {
  const hasGateway = !!gatewayOf(settings, society);
  return [...offlineWays, card, ...(settings.practiceGateway ? practicePages : [])].map(way => ({
    ...way,
    isAvailable: way.is_type === paymentTypeKind.offline || hasGateway,
  }));
}

export const storedChoices = ({ db, society }: Place): PaymentGatewaySettings =>
  Object.fromEntries(
    db.findAll(PaymentChoices, { society_id: society.id }).map(row => [`md${row.payment_type_id}`, row.is_on]),
  );

export function offeredWays(place: Place): Way[] {
  const { db, society } = place;
  const choices = storedChoices(place);
  const canReceive = cashAndBankAccountsOf(db, society.id).some(({ group_id }) => group_id === ledgerGroup.bank);
  return knownWays(place).filter(
    ({ id, is_type, isAvailable }) =>
      isAvailable && choices[`md${id}`] !== 0 && (is_type === paymentTypeKind.offline || canReceive),
  );
}

export function checkOffered(place: Place, id: number) {
  if (!offeredWays(place).some(way => way.id === id)) throw new Refusal("Your society doesn't offer this way to pay.");
}

/** The `visible_pay_now` of a resident's bills and wallet. */
export const visiblePayNow = (place: Place) => Number(offeredWays(place).length > 0);
