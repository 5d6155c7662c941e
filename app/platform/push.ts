import { getApps } from '@react-native-firebase/app';
import {
  getInitialNotification,
  getMessaging,
  getToken,
  onMessage as listen,
  onNotificationOpenedApp,
  onTokenRefresh,
  requestPermission,
  setBackgroundMessageHandler,
  type RemoteMessage,
} from '@react-native-firebase/messaging';
import { PermissionsAndroid, Platform } from 'react-native';
import type { PushMessage } from '../../protocol/push.ts';

/** An app that was built without Firebase settings gets no pushes, and works all the same. */
const messaging = getApps().length ? getMessaging() : undefined;

const dataOf = ({ data, messageId = '' }: RemoteMessage) => ({ ...data, message_id: messageId }) as PushMessage;

/** The token to which the server sends this device's pushes. Empty while there is none. */
export async function pushToken(): Promise<string> {
  return messaging ? getToken(messaging).catch(() => '') : '';
}

/** Calls `listener` with each new token, and with a first one that comes late. Returns a function that unsubscribes. */
export const onPushTokenChange = (listener: (token: string) => void): (() => void) =>
  messaging ? onTokenRefresh(messaging, listener) : () => {};

/** Reports the tapped message that started the app, and later tapped ones. Returns a function that unsubscribes. */
export function onOpening(listener: (message: PushMessage) => void): () => void {
  if (!messaging) return () => {};
  const report = (message: RemoteMessage | null) => message && listener(dataOf(message));
  getInitialNotification(messaging).then(report, () => {});
  return onNotificationOpenedApp(messaging, report);
}

/** Reports messages that arrive while the app is in front. Returns a function that unsubscribes. */
export const onMessage = (listener: (message: PushMessage) => void): (() => void) =>
  messaging ? listen(messaging, message => listener(dataOf(message))) : () => {};

/** `onMessage` misses what comes while the app is not in front. */
export { onReturn } from './front.ts';

/** Handles messages that arrive in the background. The phone keeps the app running until the handler has finished. */
export function onBackgroundMessage(handler: (message: PushMessage) => Promise<void>) {
  if (messaging) setBackgroundMessageHandler(messaging, message => handler(dataOf(message)));
}

/** Asks for the permission to show notifications. */
export async function askPermission(): Promise<void> {
  if (!messaging) return;
  if (Platform.OS === 'android') await PermissionsAndroid.request('android.permission.POST_NOTIFICATIONS');
  else await requestPermission(messaging);
}
