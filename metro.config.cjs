const { readdirSync } = require('node:fs');
const { join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
const { getTransformOptions } = config.transformer;

// In a browser an import runs when it is first used, so that the first screen does not wait for all the others. The
// platform's files keep theirs in place, because some listen to the whole page from the start.
const platform = join(__dirname, 'app/platform');
const lazyImports = { blockList: Object.fromEntries(readdirSync(platform).map(name => [join(platform, name), true])) };

module.exports = {
  ...config,
  // The browser's QR decoder is served with the app.
  resolver: { ...config.resolver, assetExts: [...config.resolver.assetExts, 'wasm'] },
  transformer: {
    ...config.transformer,
    // Every release build for a phone passes here, whatever started it. Phones refuse plain HTTP in such a build.
    getTransformOptions: async (entries, options, dependencies) => {
      const isPhoneRelease = !options.dev && options.platform !== 'web';
      if (isPhoneRelease && !/^https:\/\/\w/.test(process.env.EXPO_PUBLIC_API_BASE_URL ?? ''))
        throw new Error(
          'A release build for a phone needs the https:// address of its server in EXPO_PUBLIC_API_BASE_URL.',
        );
      const { transform, ...others } = await getTransformOptions(entries, options, dependencies);
      return { ...others, transform: { ...transform, inlineRequires: options.platform === 'web' && lazyImports } };
    },
  },
};
