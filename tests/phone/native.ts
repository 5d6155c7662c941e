// Stands in for what is Kotlin or Swift on a phone. The JavaScript of the app and of its libraries is the real one.
import { request, type IncomingMessage } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { jest } from '@jest/globals';
import {
  AccessibilityInfo,
  AppRegistry,
  AppState,
  DeviceEventEmitter,
  Linking,
  NativeModules,
  Platform,
} from 'react-native';
import type { Event, IOSNotificationCategory, Notification } from 'react-native-notify-kit';
import type { PushMessage } from '../../protocol/push.ts';

/** Whatever went wrong since the last look. A test that ends with any fails. */
export const faults: string[] = [];

/** The state of the phone, for tests to read and to set. */
export const device = {
  /** Without one the push service fails, as it does early on iOS. */
  pushToken: '',
  isOnline: true,
  openRequests: 0,
  /** What the gallery returns. */
  picture: { uri: '', fileName: '' },
  secureStore: new Map<string, string>(),
  notifications: new Map<string, Notification>(),
  iosCategories: [] as IOSNotificationCategory[],
  showsOverLockScreen: false,
  /** What the payer does in the card checkout. */
  checkoutEnd: 'cancel' as 'pay' | 'fail' | 'cancel',
};

const done = async () => {};
const emitter = { addListener() {}, removeListeners() {} };
const { modules, SharedObject } = globalThis.expo as unknown as { modules: object; SharedObject: new () => object };

type Received = { url: string; message: IncomingMessage; body: Buffer };
const received = new WeakMap<object, Received>();

class NativeResponse extends SharedObject {
  get _rawHeaders() {
    return Object.entries(received.get(this)!.message.headers);
  }
  get status() {
    return received.get(this)!.message.statusCode;
  }
  get url() {
    return received.get(this)!.url;
  }
  async arrayBuffer() {
    return new Uint8Array(received.get(this)!.body).buffer;
  }
  async text() {
    return received.get(this)!.body.toString();
  }
}

class NativeRequest {
  response: NativeResponse;
  constructor(response: NativeResponse) {
    this.response = response;
  }
  async start(url: string, init: { method: string; headers: [string, string][] }, body: Uint8Array | null) {
    if (!device.isOnline) throw new Error('The phone is offline.');
    device.openRequests++;
    try {
      const options = { method: init.method, headers: Object.fromEntries(init.headers), agent: false };
      const message = await new Promise<IncomingMessage>((resolve, reject) =>
        request(url, options, resolve)
          .on('error', reject)
          .end(body && Buffer.from(body)),
      );
      if (message.statusCode! >= 500) faults.push(`${url} responded with ${message.statusCode}.`);
      received.set(this.response, { url, message, body: await buffer(message) });
    } finally {
      device.openRequests--;
    }
  }
  cancel() {}
}

Object.assign(modules, {
  ExpoFetchModule: { NativeRequest, NativeResponse },
  ExpoSecureStore: {
    getValueWithKeyAsync: async (key: string) => device.secureStore.get(key) ?? null,
    setValueWithKeyAsync: async (value: string, key: string) => void device.secureStore.set(key, value),
    deleteValueWithKeyAsync: async (key: string) => void device.secureStore.delete(key),
  },
  ExpoCamera: { requestCameraPermissionsAsync: async () => ({ granted: true }) },
  ExponentImagePicker: { launchImageLibraryAsync: async () => ({ canceled: false, assets: [device.picture] }) },
  ExpoImageManipulator: {
    manipulate: (uri: string) => ({ renderAsync: async () => ({ saveAsync: async () => ({ uri }) }) }),
  },
  ...(Platform.OS === 'android' && {
    LockScreen: { setShowWhenLocked: async (show: boolean) => void (device.showsOverLockScreen = show) },
  }),
});

const cancel = async (ids: string | string[]) => [ids].flat().forEach(id => device.notifications.delete(id));

const nativeModules = {
  RNShare: { getConstants: () => ({}), open: async () => ({ success: true }) },
  RNCNetInfo: { ...emitter, configure() {}, getCurrentState: async () => ({ type: 'wifi', isConnected: true }) },
  RNCWebViewModule: {},
  RazorpayEventEmitter: emitter,
  RNRazorpayCheckout: {
    async open({ order_id }: { order_id: string }) {
      const url = `${process.env.EXPO_PUBLIC_API_BASE_URL}/practice-gateway/${order_id}/${device.checkoutEnd}`;
      const event = device.checkoutEnd === 'pay' ? 'PAYMENT_SUCCESS' : 'PAYMENT_ERROR';
      DeviceEventEmitter.emit(`Razorpay::${event}`, await (await fetch(url, { method: 'POST' })).json());
    },
  },
  RNCDatePicker: {},
  RNCTimePicker: {},
  RNCMaterialDatePicker: {},
  RNCMaterialTimePicker: {},
  NativeRNFBTurboApp: {
    ...emitter,
    NATIVE_FIREBASE_APPS: [{ appConfig: { name: '[DEFAULT]' }, options: {} }],
    FIREBASE_RAW_JSON: '{}',
    eventsNotifyReady() {},
    eventsAddListener() {},
    eventsRemoveListener() {},
  },
  NativeRNFBTurboMessaging: {
    getToken: async () => device.pushToken || Promise.reject(new Error('There is no token yet.')),
    getInitialNotification: async () => null,
    requestPermission: async () => 1,
    signalBackgroundMessageHandlerSet() {},
    completeNotificationProcessing() {},
  },
  NotifeeApiModule: {
    ...emitter,
    getConstants: () => ({ ANDROID_API_LEVEL: 35 }),
    createChannel: done,
    setNotificationConfig: done,
    displayNotification: async (shown: Notification) => void device.notifications.set(shown.id!, shown),
    getDisplayedNotifications: async () =>
      Array.from(device.notifications.values(), notification => ({ notification })),
    cancelNotification: cancel,
    cancelAllNotificationsWithIds: cancel,
    getNotificationCategories: async () => device.iosCategories,
    setNotificationCategories: async (all: IOSNotificationCategory[]) => void (device.iosCategories = all),
  },
  PermissionsAndroid: { requestPermission: async () => 'granted' },
};
Object.defineProperties(NativeModules, Object.getOwnPropertyDescriptors(nativeModules));

jest.mock('@react-native-async-storage/async-storage', () =>
  jest.requireActual('@react-native-async-storage/async-storage/jest/async-storage-mock'),
);
jest.mock(
  'react-native-safe-area-context',
  () => jest.requireActual<{ default: object }>('react-native-safe-area-context/jest/mock').default,
);
jest.requireActual('react-native-gesture-handler/jestSetup');

jest.mocked(Linking.openURL).mockResolvedValue(undefined);

// Nothing is laid out, but a menu opens only once its button has been measured.
jest
  .requireActual<{ default: { measureInWindow: jest.Mock<(report: (...box: number[]) => void) => void> } }>(
    '@react-native/jest-preset/jest/MockNativeMethods',
  )
  .default.measureInWindow.mockImplementation(report => report(0, 0, 44, 44));

// Screens change at once, without sliding.
jest.mocked(AccessibilityInfo.isReduceMotionEnabled).mockResolvedValue(true);

// The preset leaves Node's own FormData in place, which takes other parts than a phone's.
globalThis.FormData = jest
  .requireActual<{ installFormDataPatch: (formData: unknown) => typeof FormData }>('expo/src/winter/FormData')
  .installFormDataPatch(jest.requireActual<{ default: unknown }>('react-native/Libraries/Network/FormData').default);

const headlessTasks = jest.spyOn(AppRegistry, 'registerHeadlessTask');

/** Wakes the app without a screen: Android starts a headless task, iOS emits an event. */
function wake(androidTask: string, iosEvent: string, data: object) {
  if (Platform.OS === 'ios') return DeviceEventEmitter.emit(iosEvent, data);
  const [, task] = headlessTasks.mock.calls.findLast(([name]) => name === androidTask)!;
  void task()(data);
}

export const pushInBackground = (data: PushMessage) =>
  wake('ReactNativeFirebaseMessagingHeadlessTask', 'rnfb_messaging_message_received_background', { data });

jest
  .mocked(AppState.addEventListener)
  .mockImplementation((event, listener) => DeviceEventEmitter.addListener<string>(`app state ${event}`, listener));

export const returnToApp = () => DeviceEventEmitter.emit('app state change', 'active');

export const notificationEvent = (event: Event) =>
  wake('app.notifee.notification-event', 'app.notifee.notification-event-background', event);

export function changePushToken(token: string) {
  device.pushToken = token;
  DeviceEventEmitter.emit('rnfb_messaging_token_refresh', { token });
}
