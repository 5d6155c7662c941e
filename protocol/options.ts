export type Option = { id: string; name: string };

/** An entry of a list that the server sends: a wing, a role, a category. */
export type Named = { id: number; name: string };

/** Gives the names ids that count up from `first`. Where the ids are stored, a new name goes to the end. */
export const numbered = (first: number, names: string[]): Named[] =>
  names.map((name, at) => ({ id: first + at, name }));

/** The first option of a list from the server while nothing is chosen. */
export const SelectPlaceholderOption: Option = { id: '', name: 'Select' };

export const paymentMethod = { none: '0', cash: '1', cheque: '2', online: '3' } as const;

export const PaymentMethodOptions: readonly Option[] = [
  { id: paymentMethod.none, name: 'Select' },
  { id: paymentMethod.cash, name: 'Cash' },
  { id: paymentMethod.cheque, name: 'Cheque' },
  { id: paymentMethod.online, name: 'Online(NEFT/RTGS/Wallet/UPI)' },
];

const months = ['All', 'Jan', 'Feb', 'Mar', 'Apr', 'May', 'June', 'July', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
export const MonthOptions: readonly Option[] = months.map((name, month) => ({
  id: month === 0 ? '0' : String(month).padStart(2, '0'),
  name,
}));

/** "All", then every year from 2018 to that of `today`. */
export function YearOptions(today: string): Option[] {
  const years: Option[] = [{ id: '0', name: 'All' }];
  for (let year = 2018; year <= Number(today.slice(0, 4)); year++) years.push({ id: `${year}`, name: `${year}` });
  return years;
}

export const HelpTexts = {
  payment_request:
    'User has submitted payment receipt. \n\nCheck with Bank statement and either accept or reject the request.',
};
