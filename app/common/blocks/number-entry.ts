import { india, isInternational, mobileDigits, mobileNumber } from '../../../protocol/mobile-numbers.ts';

const otherDigits = '०१२३४५६७८९০১২৩৪৫৬৭৮৯۰۱۲۳۴۵۶۷۸۹';

/** A phone's number keyboard may have the digits of its language: Marathi, Bengali or Urdu. */
export const plainDigits = (text: string) =>
  text.replace(/[०-९০-৯۰-۹]/g, digit => `${otherDigits.indexOf(digit) % 10}`);

export type MobileRules = { countryCode?: string; max?: number };

/**
 * What a mobile number field holds after an edit has changed its text from `before` to `text`.
 *
 * A number is never cut to fit, because the rest would be somebody else's number. What is still too long, or has another
 * country's "+", stays as it is and fails `fitsMobile`.
 */
export function editMobile(
  before: string,
  text: string,
  { countryCode, max = mobileDigits }: MobileRules = {},
): string {
  const code = countryCode?.replace(/\D/g, '') || india;
  const typed = (/^\D*\+/.test(text) ? '+' : '') + text.replace(/\D/g, '');
  const number = mobileNumber(typed, code);
  // What was typed loses its prefix once that can't be the number's own beginning.
  if (number && (number.length === mobileDigits || isInternational(typed))) return number;

  // A full field ignores further keys where no number is longer, unless its first digits may still turn out to be a prefix.
  return code === india && number === typed && before.length === max && addsOneCharacter(before, typed)
    ? before
    : typed;
}

/** The same where a landline may stand too. A 0 in front stays: 080 and 079 are cities, so the digits can't tell. */
export function editPhone(before: string, text: string, rules?: MobileRules): string {
  const number = text.replace(/[\s()-]/g, '');
  return /^0[1-9]\d*$/.test(number) ? number : editMobile(before, text, rules);
}

/**
 * The same for a code or a count. Blanks go, and so does the text around a single number. Nothing else is dropped or
 * cut, because "2.5" is not 25 and "971" is not 97: the server refuses what does not fit.
 */
export function editDigits(before: string, text: string, { max }: { max?: number } = {}): string {
  const compact = text.replace(/\s/g, '');
  const digits = /^\D*(\d*)\D*$/.exec(compact)?.[1] ?? compact;
  return before.length === max && addsOneCharacter(before, digits) ? before : digits;
}

/**
 * The same for an amount: "Rs. 1,25,000/-" is 125000. A comma goes only where it groups thousands, because "12,50" may
 * mean 12.50. What is no amount stays as it is, and the server refuses it.
 */
export function editAmount(_before: string, text: string): string {
  const bare = text
    .replace(/[\s\p{Cf}]/gu, '')
    .replace(/^(-?)(?:₹|Rs\.?|INR)(?=[-\d])/i, '$1')
    .replace(/\/-$/, '');
  return /^-?\d+(,\d{2,3})*,\d{3}(\.\d*)?$/.test(bare) ? bare.replaceAll(',', '') : bare;
}

const addsOneCharacter = (before: string, after: string) =>
  [...after].some((_, at) => after.slice(0, at) + after.slice(at + 1) === before);

export const fitsMobile = (number: string, max = mobileDigits) => number.length <= max && !number.startsWith('+');
