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

const read = ({ data, messageId = '' }: RemoteMessage) => ({ ...data, message_id: messageId }) as PushMessage;

/** Where the server reaches this device; the empty text when nothing can reach it. */
export async function pushToken(): Promise<string> {
  return messaging ? getToken(messaging).catch(() => '') : '';
}

/** Calls `listener` with each new token, and with a first one that comes late. Returns a function that unsubscribes. */
export const onPushTokenChange = (listener: (token: string) => void): (() => void) =>
  messaging ? onTokenRefresh(messaging, listener) : () => {};

/** The message whose tap started the app, and those whose tap brings it back, until the returned function is called. */
export function onOpening(listener: (message: PushMessage) => void): () => void {
  if (!messaging) return () => {};
  const tell = (message: RemoteMessage | null) => message && listener(read(message));
  getInitialNotification(messaging).then(tell, () => {});
  return onNotificationOpenedApp(messaging, tell);
}

/** Messages that arrive while the app is in front, until the returned function is called. */
export const onMessage = (listener: (message: PushMessage) => void): (() => void) =>
  messaging ? listen(messaging, message => listener(read(message))) : () => {};

/** Messages that arrive while it is not. The phone lets the app run until the handler's promise is fulfilled. */
export function onBackgroundMessage(handler: (message: PushMessage) => Promise<void>) {
  if (messaging) setBackgroundMessageHandler(messaging, message => handler(read(message)));
}

/** Asks, where the phone wants it, whether messages may be shown. */
export async function askPermission(): Promise<void> {
  if (!messaging) return;
  if (Platform.OS === 'android') await PermissionsAndroid.request('android.permission.POST_NOTIFICATIONS');
  else await requestPermission(messaging);
}
