import { useEffect, useMemo, useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaInsetsContext, SafeAreaProvider, useSafeAreaInsets } from 'react-native-safe-area-context';
import { Alerts } from '../common/blocks/alert-layer.tsx';
import { LayerHost } from '../common/blocks/layers.tsx';
import { recordChange } from '../common/requests/changes.ts';
import { useStored } from '../common/requests/session.ts';
import { loadFonts } from '../common/theme/fonts.ts';
import { RoleProvider } from '../common/theme/role.tsx';
import { s, themes } from '../common/theme/theme.ts';
import { onConnection } from '../platform/connectivity';
import { onReturn } from '../platform/front.ts';
import { openStorage } from '../platform/storage.ts';
import { FullAlerts } from './full-alerts.tsx';
import { Navigator } from './navigator.tsx';
import { Pushes } from './pushes.tsx';
import { load } from './registries.ts';
// Every start needs the person's screens. Named here they are in the main bundle, which saves a browser a round trip.
import './roles/person.ts';

/** Everything that must be loaded before the first screen is drawn. */
const ready = Promise.all([openStorage(), loadFonts(), load('person')]);

const longAway = 60_000;

/** Others go on while somebody is elsewhere, so what is shown reloads afterwards, once there is a connection. */
function reloadOnReturn() {
  let isConnected = true;
  let isOld = false;
  const reload = () => {
    if (!isConnected || !isOld) return;
    isOld = false;
    void recordChange();
  };
  const stops = [
    onConnection(connected => {
      isConnected = connected;
      reload();
    }),
    onReturn(away => {
      isOld ||= away >= longAway;
      reload();
    }),
  ];
  return () => stops.forEach(stop => stop());
}

/** The root component: the screens, and the alerts and bars that are drawn above them. */
export function Root() {
  const [isReady, setReady] = useState(false);
  useEffect(() => void ready.then(() => setReady(true)), []);
  useEffect(reloadOnReturn, []);
  if (!isReady) return null;
  return (
    <GestureHandlerRootView style={s.fill}>
      <SafeAreaProvider>
        <RoleProvider role="admin">
          <LayerHost>
            <UnderOfflineBar>
              <Navigator />
            </UnderOfflineBar>
            <Alerts />
            <OwnPushes />
            <FullAlerts />
          </LayerHost>
        </RoleProvider>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  );
}

/** Remounts when another person signs in, so that they don't see the previous person's pushes. */
const OwnPushes = () => <Pushes key={useStored('primary_token')} />;

function UnderOfflineBar({ children }: { children: ReactNode }) {
  const [connected, setConnected] = useState(true);
  useEffect(() => onConnection(setConnected), []);
  const insets = useSafeAreaInsets();
  // While the offline bar shows, it takes the status bar's inset instead of the screens.
  const below = useMemo(() => (connected ? insets : { ...insets, top: 0 }), [connected, insets]);
  return (
    <>
      {!connected && (
        <View role="alert" style={[s.center, styles.offline, { height: 50 + insets.top, paddingTop: insets.top }]}>
          <Text style={[themes.admin.cardTitle, styles.offlineText]}>No Internet connection</Text>
        </View>
      )}
      <SafeAreaInsetsContext value={below}>{children}</SafeAreaInsetsContext>
    </>
  );
}

const styles = StyleSheet.create({
  offline: { backgroundColor: themes.admin.debit_color },
  offlineText: { color: '#fff' },
});
