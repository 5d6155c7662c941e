import { BackHandler } from 'react-native';

/** Hands every press of the phone's back key to the app. */
export function onBackKey(press: () => void) {
  const listener = BackHandler.addEventListener('hardwareBackPress', () => {
    press();
    return true;
  });
  return () => listener.remove();
}

export const exitApp = () => BackHandler.exitApp();

/** Only a browser has to know how many presses the app still has a use for. */
export const expectPresses = (_count: number) => {};
