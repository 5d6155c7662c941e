import type { ExpoConfig } from 'expo/config';
import { withPodfileProperties } from 'expo/config-plugins';

/** The files of a Firebase project. A phone app that is built without its file works, and gets no pushes. */
const { FIREBASE_ANDROID_FILE, FIREBASE_IOS_FILE } = process.env;
const firebase = FIREBASE_ANDROID_FILE || FIREBASE_IOS_FILE;

const config: ExpoConfig = {
  name: 'Orvella',
  slug: 'orvella',
  version: '4.7.0',
  scheme: 'orvella',
  icon: './app/assets/icon.png',
  platforms: ['android', 'ios', 'web'],
  web: { output: 'single', favicon: './app/assets/favicon.png' },
  android: {
    package: 'app.orvella',
    adaptiveIcon: { foregroundImage: './app/assets/adaptive-icon.png', backgroundColor: '#1CABF3' },
    permissions: ['POST_NOTIFICATIONS', 'USE_FULL_SCREEN_INTENT'],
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
        cameraPermission: 'Orvella takes photos of visitors, receipts and meters for your society.',
        microphonePermission: false,
      },
    ],
    ...(firebase ? ['@react-native-firebase/app', '@react-native-firebase/messaging'] : []),
  ],
};

// The Firebase library links on iOS in no other way, with or without a project.
export default withPodfileProperties(config, podfile => {
  podfile.modResults['ios.useFrameworks'] = 'dynamic';
  return podfile;
});
