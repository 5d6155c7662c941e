import { AppState } from 'react-native';
import notifee, {
  AndroidCategory,
  AndroidImportance,
  AndroidStyle,
  AndroidVisibility,
  EventType,
  type Event,
  type Notification,
} from 'react-native-notify-kit';
import { setShowWhenLocked } from './lock-screen.ts';

/** An alert that interrupts whatever the phone is doing. It stays until it is answered or times out. */
export type FullAlert = {
  /** Identifies the alert by its item, so that a second push about the item replaces it. */
  key: string;
  id: string;
  apartment_id: string;
  title: string;
  lines: string[];
  image_url: string;
  answers: { event: string; text: string }[];
  /** Somebody waits for the answer: it rings for a minute, like a phone call. */
  isCall: boolean;
  /** The number that "Call" dials. Empty for no such button. */
  contact: string;
  /** The address that the answer is posted to. */
  action_url: string;
};

/** Shows the phone's most urgent kind of notification, on the lock screen too, with the answers as buttons. */
export async function showAlert(alert: FullAlert): Promise<void> {
  const { title, lines, image_url, isCall } = alert;
  const buttons = alert.contact ? [...alert.answers, { event: 'call', text: 'Call' }] : alert.answers;
  const channelId = await notifee.createChannel({
    id: 'alerts',
    name: 'Visitors and urgent notices',
    importance: AndroidImportance.HIGH,
    visibility: AndroidVisibility.PUBLIC,
    sound: 'default',
  });
  const body = lines.join('\n');
  await notifee.displayNotification({
    id: alert.key,
    title,
    body,
    data: { alert: JSON.stringify(alert) },
    android: {
      channelId,
      smallIcon: 'notification_icon',
      category: isCall ? AndroidCategory.CALL : AndroidCategory.EVENT,
      fullScreenAction: { id: 'default' },
      autoCancel: false,
      lightUpScreen: true,
      ...(body && { style: { type: AndroidStyle.BIGTEXT, text: body } }),
      ...(isCall && { ongoing: true, loopSound: true, timeoutAfter: 60_000 }),
      ...(image_url && { largeIcon: image_url }),
      actions: buttons.map(({ event, text }) => ({
        title: text,
        pressAction: { id: event, ...(event === 'call' && { launchActivity: 'default' }) },
      })),
    },
    ios: { categoryId: await iosCategory(buttons), sound: 'default', interruptionLevel: 'timeSensitive' },
  });
  await refresh();
}

/** Registers a set of buttons on iOS and returns its name. The sets of alerts that are still waiting must stay. */
async function iosCategory(buttons: FullAlert['answers']) {
  const name = buttons.map(({ event }) => event).join(' ');
  const others = (await notifee.getNotificationCategories()).filter(({ id }) => id !== name);
  // Every button opens the app: iOS does not keep a closed app running for long enough to send the answer.
  const actions = buttons.map(({ event, text }) => ({ id: event, title: text, foreground: true }));
  await notifee.setNotificationCategories([...others, { id: name, actions }]);
  return name;
}

const alertIn = (notification?: Notification): FullAlert | undefined =>
  notification?.data?.alert ? JSON.parse(String(notification.data.alert)) : undefined;

let listener: ((waiting: FullAlert[]) => void) | undefined;

/**
 * Reads which alerts are waiting, and lets the app show over the lock screen only while there is one. Android goes on
 * listing a cancelled notification for a moment, so the caller names it.
 */
async function refresh(ended?: Pick<FullAlert, 'key'>) {
  const displayed = await notifee.getDisplayedNotifications();
  const waiting = displayed
    .flatMap(({ notification }) => alertIn(notification) ?? [])
    .filter(({ key }) => key !== ended?.key);
  // In this order the alert covers the app for as long as the lock screen does not.
  if (!waiting.length) await setShowWhenLocked(false);
  listener?.(waiting);
  if (waiting.length) await setShowWhenLocked(true);
}

/** Reports the waiting alerts now, after each change and when the app comes to the front. Returns a function that unsubscribes. */
export function onAlerts(next: (waiting: FullAlert[]) => void): () => void {
  listener = next;
  void refresh();
  const changes = AppState.addEventListener('change', state => void (state === 'active' && refresh()));
  return () => {
    changes.remove();
    listener = undefined;
  };
}

export async function endAlert(alert: Pick<FullAlert, 'key'>): Promise<void> {
  await notifee.cancelNotification(alert.key);
  await refresh(alert);
}

/** Handles presses on a notification's buttons, also while the app is closed. */
export function onAnswer(handler: (alert: FullAlert, event: string) => Promise<void>) {
  const onEvent = async ({ type, detail }: Event) => {
    const alert = alertIn(detail.notification);
    if (!alert) return;
    if (type === EventType.ACTION_PRESS) await handler(alert, detail.pressAction!.id);
    // It was swiped away, or has timed out.
    if (type === EventType.DISMISSED) await refresh(alert);
  };
  notifee.onBackgroundEvent(onEvent);
  notifee.onForegroundEvent(onEvent);
  // The push service handles taps on the server's own notifications, see onOpening.
  void notifee.setNotificationConfig({ ios: { handleRemoteNotifications: false } });
}
