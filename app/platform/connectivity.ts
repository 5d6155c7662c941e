import NetInfo from '@react-native-community/netinfo';

// Only the phone's connection matters, not whether the library's test server can be reached.
NetInfo.configure({ reachabilityShouldRun: () => false });

/** Reports whether there is a connection, now and after each change. Returns a function that unsubscribes. */
export const onConnection = (listener: (connected: boolean) => void) =>
  NetInfo.addEventListener(({ isConnected }) => listener(isConnected !== false));
