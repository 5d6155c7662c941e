import { india, mobileNumber } from '../../protocol/mobile-numbers.ts';

/** The system that the app runs on, by the name that the server knows. */
export type System = 'android' | 'ios' | 'web';

/** A record's "#" or "*" must not dial a service code. */
const dialled = (number: string) => number.replace(/[^\d+]/g, '');

/** The digits of a mobile number with its country's code, which is India's unless the number begins with another. */
function international(number: string) {
  const indian = mobileNumber(number);
  return indian === undefined ? number.replace(/\D/g, '').replace(/^00/, '') : india + indian;
}

export const callLink = (number: string) => `tel:${dialled(number)}`;

export const mailLink = (address: string) => `mailto:${encodeURIComponent(address.trim()).replace('%40', '@')}`;

/** Android looks for the text behind a "?", an iPhone behind an "&". A browser may run on either. */
const beforeText = { android: '?', ios: '&', web: '?&' };

export const smsLink = (number: string, text: string, system: System) =>
  `sms:+${international(number)}${beforeText[system]}body=${encodeURIComponent(text)}`;

/** Opens a chat. A browser gets the web address, which works without the app. */
export function whatsAppLink(message: string, number: string, system: System) {
  const text = encodeURIComponent(message);
  const phone = international(number);
  return system === 'web' ? `https://wa.me/${phone}?text=${text}` : `whatsapp://send?text=${text}&phone=${phone}`;
}
