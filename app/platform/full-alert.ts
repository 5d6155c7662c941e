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

/** Something to see at once, whatever the phone is doing. It stays until it is answered or has rung out. */
export type FullAlert = {
  /** Of this alert alone: made of what it is about. */
  key: string;
  id: string;
  apartment_id: string;
  title: string;
  lines: string[];
  image_url: string;
  answers: { event: string; text: string }[];
  /** Somebody waits for the answer: it rings for a minute, like a phone call. */
  isCall: boolean;
  /** Whom "Call" calls, if anybody. */
  contact: string;
  /** Where the answer goes. */
  action_url: string;
};

/** The strongest notification that the phone has: on a locked screen too, with its answers as buttons. */
export async function showAlert(alert: FullAlert): Promise<void> {
  const { title, lines, image_url, isCall } = alert;
  const buttons = alert.answers.map(answer => ({ ...answer, opensApp: false }));
  if (alert.contact) buttons.push({ event: 'call', text: 'Call', opensApp: true });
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
      category: isCall ? AndroidCategory.CALL : AndroidCategory.EVENT,
      fullScreenAction: { id: 'default' },
      autoCancel: false,
      lightUpScreen: true,
      ...(body && { style: { type: AndroidStyle.BIGTEXT, text: body } }),
      ...(isCall && { ongoing: true, loopSound: true, timeoutAfter: 60_000 }),
      ...(image_url && { largeIcon: image_url }),
      actions: buttons.map(({ event, text, opensApp }) => ({
        title: text,
        pressAction: { id: event, ...(opensApp && { launchActivity: 'default' }) },
      })),
    },
    ios: { categoryId: await iosButtons(buttons), sound: 'default', interruptionLevel: 'timeSensitive' },
  });
  await tell();
}

/** An iPhone knows sets of buttons by name. Those of alerts that still wait have to stay. */
async function iosButtons(buttons: { event: string; text: string; opensApp: boolean }[]) {
  const name = buttons.map(({ event }) => event).join(' ');
  const others = (await notifee.getNotificationCategories()).filter(({ id }) => id !== name);
  const actions = buttons.map(({ event, text, opensApp }) => ({ id: event, title: text, foreground: opensApp }));
  await notifee.setNotificationCategories([...others, { id: name, actions }]);
  return name;
}

const alertIn = (notification?: Notification): FullAlert | undefined =>
  notification?.data?.alert ? JSON.parse(String(notification.data.alert)) : undefined;

let tell = async () => {};

/** Tells which alerts wait, after a change and whenever the app comes to the front, until the returned function is called. */
export function onAlerts(listener: (waiting: FullAlert[]) => void): () => void {
  tell = async () => {
    const shown = await notifee.getDisplayedNotifications();
    listener(shown.map(({ notification }) => alertIn(notification)).filter(alert => !!alert));
  };
  void tell();
  const changes = AppState.addEventListener('change', state => void (state === 'active' && tell()));
  return () => {
    changes.remove();
    tell = async () => {};
  };
}

export async function endAlert(alert: FullAlert): Promise<void> {
  await notifee.cancelNotification(alert.key);
  await tell();
}

/** Takes the answers that are given outside of the app, also while it is closed. */
export function onAnswer(handler: (alert: FullAlert, event: string) => Promise<void>) {
  const take = async ({ type, detail }: Event) => {
    const alert = alertIn(detail.notification);
    if (type === EventType.ACTION_PRESS && alert) await handler(alert, detail.pressAction!.id);
  };
  notifee.onBackgroundEvent(take);
  notifee.onForegroundEvent(take);
  // Taps on the server's own notices belong to the push service, see onOpening.
  void notifee.setNotificationConfig({ ios: { handleRemoteNotifications: false } });
}
