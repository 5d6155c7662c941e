import { Roboto_400Regular } from '@expo-google-fonts/roboto/400Regular';
import { Roboto_500Medium } from '@expo-google-fonts/roboto/500Medium';
import { Roboto_700Bold } from '@expo-google-fonts/roboto/700Bold';
import { FontDisplay, loadAsync } from 'expo-font';
import { Platform } from 'react-native';

/** The families that styles name. */
const fonts = {
  'Roboto-Regular': Roboto_400Regular,
  'Roboto-Medium': Roboto_500Medium,
  'Roboto-Bold': Roboto_700Bold,
};

/** A phone has them at once. A browser fetches them, and shows texts in a font of its own meanwhile. */
export function loadFonts() {
  const display = FontDisplay.SWAP;
  const loading = loadAsync(Object.fromEntries(Object.entries(fonts).map(([name, uri]) => [name, { uri, display }])));
  return Platform.OS === 'web' ? undefined : loading.catch(() => {});
}
