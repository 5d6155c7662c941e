import { useEffect, useRef } from 'react';
import { ActivityIndicator, Image, StyleSheet, Text, View } from 'react-native';
import { SESSION_CHECK_URL } from '../../protocol/account/login.ts';
import { roleIds } from '../../protocol/account/memberships.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import splash from '../assets/splash-screen.jpg';
import { useBackKey, type ScreenProps } from '../common/navigation/navigation.tsx';
import { asFailure, showFailure, startOver } from '../common/requests/loading.ts';
import { fetchData, Refused } from '../common/requests/requests.ts';
import { tokenFor } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { exitApp } from '../platform/back-key';
import { read, write } from '../platform/storage.ts';
import type { Destination } from './arrival.ts';
import { acceptRedirect } from './entering.ts';
import { begin } from './start.ts';

/** Redirects to the login, or to the home of whoever is signed in. */
export function Spalsh({ navigation }: ScreenProps) {
  useBackKey(() => {});
  useEffect(() => navigation.reset(begin({ read, write })), [navigation]);
  return <PleaseWait />;
}

/** Fetches the entered membership's current rights and opens the route that the server names. */
export function AdminSplashScreen({ navigation }: ScreenProps) {
  useExitOnSecondPress();
  useEffect(() => {
    const redirect = async (): Promise<void> => {
      try {
        const [route, params] = await check();
        navigation.reset(uncheckedRoute(route), params);
      } catch (thrown) {
        const failure = asFailure(thrown);
        if (failure instanceof Refused && failure.sessionEnded) return startOver();
        await showFailure('Error', failure);
        return failure instanceof Refused ? navigation.reset('Drawer') : redirect();
      }
    };
    void redirect();
  }, [navigation]);
  return <PleaseWait />;
}

async function check(): Promise<Destination> {
  const token = tokenFor(SESSION_CHECK_URL);
  if (!token) return ['Login'];
  const body = { token, version: '2.3', device: 'android' };
  const response = await acceptRedirect(fetchData(SESSION_CHECK_URL, body, { role: 'admin', token }));
  const { roles, pwid = '0', route = 'Drawer', error, param } = response;
  if (roles) await write({ roles, pwid: String(pwid) });
  return [route, error ? { data: param } : undefined];
}

const routesByRoleId: Record<string, 'AdminAuth' | 'UserAuth'> = {
  [roleIds.admin]: 'AdminAuth',
  [roleIds.user]: 'UserAuth',
};

/** The start-up screen for a login of an earlier version, which stored its role under `rid`. No route opens it. */
export function UserSplashScreen({ navigation }: ScreenProps) {
  useExitOnSecondPress();
  useEffect(() => {
    const timer = setTimeout(() => {
      const route = read('token') ? routesByRoleId[read('rid') ?? ''] : 'Login';
      if (route) navigation.reset(route);
    }, 3000);
    return () => clearTimeout(timer);
  }, [navigation]);
  return <Image source={splash} accessibilityLabel="Orvella" style={styles.splash} />;
}

function useExitOnSecondPress() {
  const lastPress = useRef(0);
  useBackKey(() => {
    if (Date.now() - lastPress.current <= 2000) exitApp();
    lastPress.current = Date.now();
  });
}

function PleaseWait() {
  const theme = useTheme();
  return (
    <View role="status" style={[s.fill, s.row, s.center, s.gapWide, { backgroundColor: theme.primary }]}>
      <ActivityIndicator color={theme.bright} />
      <Text style={theme.headerTitleText}>Please Wait...</Text>
    </View>
  );
}

const styles = StyleSheet.create({ splash: { width: '100%', height: '100%' } });
