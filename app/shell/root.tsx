import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { Alerts } from '../common/alerts.tsx';
import { loadFonts } from '../common/fonts.ts';
import { LayerHost } from '../common/layers.tsx';
import { navigation } from '../common/navigation.tsx';
import { RoleProvider } from '../common/role.tsx';
import { s, themes } from '../common/theme.ts';
import { onConnection } from '../platform/connectivity';
import { openStorage } from '../platform/storage';
import { FullAlerts } from './fullalerts.tsx';
import { Navigator } from './navigator.tsx';
import { Pushes } from './pushes.tsx';
import { load } from './registries.ts';

/** What the first screen stands on. */
const ready = Promise.all([openStorage(), loadFonts(), load('person').catch(() => {})]);

// In a build for trying things out any screen can be opened from the console: navigation.navigate('MemberList').
if (process.env.EXPO_PUBLIC_TRIAL) Object.assign(globalThis, { navigation });

/** Lives as long as the app: what stands above every screen, and the screens. */
export function Root() {
  const [isReady, setReady] = useState(false);
  useEffect(() => void ready.then(() => setReady(true)), []);
  if (!isReady) return null;
  return (
    <GestureHandlerRootView style={s.fill}>
      <SafeAreaProvider>
        <RoleProvider role="admin">
          <LayerHost>
            <OfflineBar />
            <Navigator />
            <Alerts />
            <Pushes />
            <FullAlerts />
          </LayerHost>
        </RoleProvider>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  );
}

function OfflineBar() {
  const [connected, setConnected] = useState(true);
  useEffect(() => onConnection(setConnected), []);
  if (connected) return null;
  return (
    <View role="alert" style={[s.center, styles.offline]}>
      <Text style={[themes.admin.cardTitle, styles.offlineText]}>No Internet connection</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  offline: { height: 50, backgroundColor: themes.admin.debit_color },
  offlineText: { color: '#fff' },
});
