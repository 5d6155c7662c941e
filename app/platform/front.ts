import { AppState } from 'react-native';

/**
 * Reports when the app comes back to the front, and after how many milliseconds elsewhere. Returns a function that
 * unsubscribes.
 */
export function onReturn(listener: (away: number) => void): () => void {
  let left: number | undefined;
  const changes = AppState.addEventListener('change', state => {
    if (state !== 'active') left ??= Date.now();
    else {
      listener(left === undefined ? 0 : Date.now() - left);
      left = undefined;
    }
  });
  return () => changes.remove();
}
