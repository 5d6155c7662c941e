import NetInfo from '@react-native-community/netinfo';

// The app asks whether the phone is connected, not whether some far server can be reached.
NetInfo.configure({ reachabilityShouldRun: () => false });

/** Tells whether there is a connection, now and after every change, until the returned function is called. */
export const onConnection = (listener: (connected: boolean) => void) =>
  NetInfo.addEventListener(({ isConnected }) => listener(isConnected !== false));
