const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
const { getTransformOptions } = config.transformer;

module.exports = {
  ...config,
  // The browser's QR decoder is served with the app.
  resolver: { ...config.resolver, assetExts: [...config.resolver.assetExts, 'wasm'] },
  transformer: {
    ...config.transformer,
    // Every release build for a phone passes here, whatever started it. Phones refuse plain HTTP in such a build.
    getTransformOptions: (entries, options, dependencies) => {
      const isPhoneRelease = !options.dev && options.platform !== 'web';
      if (isPhoneRelease && !/^https:\/\/\w/.test(process.env.EXPO_PUBLIC_API_BASE_URL ?? ''))
        throw new Error(
          'A release build for a phone needs the https:// address of its server in EXPO_PUBLIC_API_BASE_URL.',
        );
      return getTransformOptions(entries, options, dependencies);
    },
  },
};
