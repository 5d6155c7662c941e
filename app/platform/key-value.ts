import AsyncStorage from '@react-native-async-storage/async-storage';
import * as SecureStore from 'expo-secure-store';
import type { Change } from './storage.ts';

const secrets = ['primary_token', 'token'];

const readSecret = async (key: string): Promise<Change> => [key, await SecureStore.getItemAsync(key).catch(() => null)];

/** Everything that the phone has stored: the session tokens in its secure store, the rest in the ordinary one. */
export async function load(): Promise<readonly Change[]> {
  const texts = await AsyncStorage.getAllKeys()
    .then(keys => AsyncStorage.multiGet(keys))
    .catch(() => null);
  // An iPhone keeps tokens when the app is deleted. They must not sign in whoever installs it next.
  if (texts?.length === 0) await save(secrets.map(key => [key, null])).catch(() => null);
  const tokens = await Promise.all(secrets.map(readSecret));
  return [...(texts ?? []), ...tokens];
}

export async function save(changes: Change[]) {
  await Promise.all(
    changes.map(([key, text]) => {
      if (!secrets.includes(key)) return text === null ? AsyncStorage.removeItem(key) : AsyncStorage.setItem(key, text);
      if (text === null) return SecureStore.deleteItemAsync(key);
      // Pushes are answered with a token also while the phone is locked. No backup takes it to another phone.
      return SecureStore.setItemAsync(key, text, {
        keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY,
      });
    }),
  );
}
