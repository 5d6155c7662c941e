/** A mobile number is what is dialled after "+" and its country's code. Only this form is stored, compared and sent to. */

export const india = '91';

/** The digits of India's numbers, and the most that the forms take for another country's. */
export const mobileDigits = 10;
/** The least that a number has. Without a country's code it may be any country's. */
export const fewestDigits = (country_code?: string) => (country_code === india ? mobileDigits : 6);
export const isWhole = (number: string, country_code?: string) =>
  number.length >= fewestDigits(country_code) && number.length <= mobileDigits;

/** Only their numbers keep the 0 in front when they are dialled from abroad. In Italy that is a landline's. */
export const countriesWithZero = ['225', '229', '242', '39'];

/**
 * Where a mobile number has so few digits, or so many, that its country's code in front can't be told by `mobileDigits`:
 * 65 9123 4567.
 */
const ownLength: Record<string, number> = { 45: 8, 47: 8, 55: 11, 65: 8, 960: 7 };

/** Whether a number was typed with a country's code: "+65 …" or "0065 …". Zeros alone stand for "not known". */
export const isInternational = (typed: string) => /^\D*(\+|0\D*0\D*[1-9])/.test(typed);

/**
 * Brings a number of the country with this code, India's unless given, into the one form, however it was typed. Another
 * country's number is undefined. One that is too short or too long stays so.
 */
export function mobileNumber(typed: string, country_code?: string): string | undefined {
  const code = country_code || india;
  const withoutZero = (digits: string) =>
    countriesWithZero.includes(code) ? digits : digits.replace(/^0+(?=[1-9])/, '');
  let digits = typed.replace(/\D/g, '');
  if (isInternational(typed)) {
    digits = digits.replace(/^00/, '');
    if (!digits.startsWith(code)) return undefined;
    digits = digits.slice(code.length);
  }
  digits = withoutZero(digits);
  // A number that is not too long may begin like its country's code itself: 91982 20543.
  const longest = ownLength[code] ?? mobileDigits;
  while (digits.length > longest && digits.startsWith(code)) digits = withoutZero(digits.slice(code.length));
  return digits;
}

/** Whether somebody's number is what was typed, with or without their country's code. */
export const isTyped = (typed: string, country_code: string, number: string) =>
  [typed, `+${typed}`].some(one => mobileNumber(one, country_code) === number);
