import { BackHandler } from 'react-native';

/** Calls `press` for each press of the phone's back key, in place of the phone's own handling. */
export function onBackKey(press: () => void) {
  const listener = BackHandler.addEventListener('hardwareBackPress', () => {
    press();
    return true;
  });
  return () => listener.remove();
}

export const exitApp = () => BackHandler.exitApp();

/** Only a browser needs to know how many more presses the app will handle. */
export const expectPresses = (_count: number) => {};
