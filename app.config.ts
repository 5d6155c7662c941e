import type { ConfigContext, ExpoConfig } from 'expo/config';
import { withPlugins, withPodfileProperties, type ConfigPlugin, type ExportedConfig } from 'expo/config-plugins';
import { appVersion } from './protocol/app-version.ts';

/** The files of a Firebase project. A phone app that is built without its file works, and gets no pushes. */
const { FIREBASE_ANDROID_FILE, FIREBASE_IOS_FILE } = process.env;

const cameraPermission =
  'Orvella scans gate passes and takes photos of visitors, receipts and meters for your society.';
const notificationIcon = './app/assets/notification-icon.png';

/**
 * Firebase's plugins change both native projects and fail where the file is missing, so the changes for such a platform
 * are dropped. That drops those of earlier plugins too: this one must come first.
 */
const withFirebase: ConfigPlugin = plain => {
  const config: ExportedConfig = withPlugins(plain, [
    '@react-native-firebase/app',
    ['@react-native-firebase/messaging', { android: { notificationIcon } }],
  ]);
  if (!FIREBASE_ANDROID_FILE) delete config.mods?.android;
  if (!FIREBASE_IOS_FILE) delete config.mods?.ios;
  return config;
};

const config: ExpoConfig = {
  name: 'Orvella',
  slug: 'orvella',
  version: `${appVersion}.0`,
  scheme: 'orvella',
  icon: './app/assets/icon.png',
  platforms: ['android', 'ios', 'web'],
  web: { output: 'single', favicon: './app/assets/favicon.png' },
  // Otherwise all code that two role apps share is loaded before the browser's first screen.
  experiments: { chunking: { mode: 'granular' } },
  android: {
    package: 'app.orvella',
    adaptiveIcon: { foregroundImage: './app/assets/adaptive-icon.png', backgroundColor: '#1CABF3' },
    permissions: ['POST_NOTIFICATIONS', 'USE_FULL_SCREEN_INTENT'],
    // The project template and a library ask for these; the app needs neither.
    blockedPermissions: ['android.permission.SYSTEM_ALERT_WINDOW', 'android.permission.SCHEDULE_EXACT_ALARM'],
    allowBackup: false,
    googleServicesFile: FIREBASE_ANDROID_FILE,
  },
  ios: {
    bundleIdentifier: 'app.orvella',
    googleServicesFile: FIREBASE_IOS_FILE,
    ...(FIREBASE_IOS_FILE && {
      entitlements: {
        'aps-environment': 'development',
        'com.apple.developer.usernotifications.time-sensitive': true,
      },
      infoPlist: { UIBackgroundModes: ['remote-notification'] },
    }),
  },
  plugins: [
    [
      'expo-image-picker',
      {
        photosPermission: 'Orvella sends the pictures that you choose to your society.',
        cameraPermission,
        microphonePermission: false,
      },
    ],
    ['expo-camera', { cameraPermission, microphonePermission: false, recordAudioAndroid: false }],
    // Its rules keep the app's stores out of a transfer to a new Android phone, which ignores `allowBackup`.
    ['expo-secure-store', { faceIDPermission: false }],
    [
      'react-native-notify-kit',
      { android: { icons: [{ name: 'notification_icon', path: notificationIcon, type: 'small' }] } },
    ],
  ],
};

// On iOS the Firebase library links only as a dynamic framework, with or without a Firebase project.
const withDynamicFrameworks: ConfigPlugin = config =>
  withPodfileProperties(config, podfile => {
    podfile.modResults['ios.useFrameworks'] = 'dynamic';
    return podfile;
  });

export default ({ config: defaults }: ConfigContext) =>
  withDynamicFrameworks(withFirebase({ ...config, _internal: defaults._internal }));
