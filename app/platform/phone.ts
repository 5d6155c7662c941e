import { setStringAsync } from 'expo-clipboard';
import { Linking } from 'react-native';
import { system } from './device.ts';
import { callLink, mailLink, smsLink } from './links.ts';

/** Opens a link in the app that handles it. Returns false when there is none. */
export const openApp = (link: string) =>
  Linking.openURL(link).then(
    () => true,
    () => false,
  );

export const call = (number: string) => openApp(callLink(number));
export const sendMail = (address: string) => openApp(mailLink(address));
export const sendSms = (number: string, text: string) => openApp(smsLink(number, text, system));

/** Opens a web address in the browser. Other schemes are refused, because addresses may come from records. */
export const openLink = async (url: string) => /^(https?:\/)?\//i.test(url) && openApp(url);

/** The app's own page in the phone's settings, where a refused permission can be given. */
export const openSettings = () => Linking.openSettings();

export const copyText = (text: string) => setStringAsync(text);
