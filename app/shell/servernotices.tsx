import { useEffect, useEffectEvent, useRef } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { SESSION_CHECK_URL } from '../../protocol/account.ts';
import { ORVELLA_ANDROID_APP_LINK, ORVELLA_IOS_APP_LINK } from '../../protocol/links.ts';
import { SPONER_ADS_IMAGE_URL, type SponsorPicture } from '../../protocol/memberships.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { check_not_empty } from '../../protocol/values.ts';
import { asFailure, tellFailure } from '../common/loading.ts';
import { useBackKey, type ScreenProps } from '../common/navigation.tsx';
import { Button } from '../common/press.tsx';
import { fetchData, Refused } from '../common/requests.ts';
import { useTheme } from '../common/role.tsx';
import { Page } from '../common/screen.tsx';
import { forgetMembership, tokenFor } from '../common/session.ts';
import { exitApp } from '../platform/backkey';
import { system } from '../platform/device.ts';
import { openLink } from '../platform/phone.ts';
import { write } from '../platform/storage';
import type { Stop } from './arrival.ts';
import { orScreen } from './entering.ts';
import { PleaseWait } from './notices.tsx';

/** A sponsor's picture on the way into a role app, whose place it keeps for as long as the server says. */
export function SponserAds({ navigation, route }: ScreenProps<{ data: SponsorPicture; navigate_name: RouteName }>) {
  const { data, navigate_name } = route.params;
  const timer = data?.timer ?? 0;
  const goOn = () => navigate_name && navigation.replace(navigate_name);
  const onTime = useEffectEvent(goOn);
  useEffect(() => {
    const waiting = setTimeout(onTime, timer);
    return () => clearTimeout(waiting);
  }, [timer]);
  if (!data) return null;
  return (
    <Image
      source={{ uri: SPONER_ADS_IMAGE_URL + data.image }}
      accessibilityLabel="From our sponsor"
      resizeMode="stretch"
      onError={goOn}
      style={StyleSheet.absoluteFill}
    />
  );
}

export function Migration({ route }: ScreenProps<{ data: { text?: string } }>) {
  const theme = useTheme();
  const text = route.params.data?.text;
  return (
    <Page title="Migration" left={null}>
      <View style={theme.get_started_box}>
        <Text role="heading" style={theme.main_title}>
          Scheduled maintenance
        </Text>
        {check_not_empty(text) && <Text style={theme.description}>{text}</Text>}
      </View>
    </Page>
  );
}

export function DownloadNewVersion() {
  const theme = useTheme();
  // There is no way back to what this version can no longer do.
  useBackKey(() => {});
  const update = () => openLink(system === 'android' ? ORVELLA_ANDROID_APP_LINK : ORVELLA_IOS_APP_LINK);
  return (
    <Page title="Update App" left={null}>
      <View style={theme.get_started_box}>
        <Text style={[theme.cardTitle, styles.large]}>Kindly download new version by clicking below button.</Text>
      </View>
      <Button text="Click Here!" onPress={update} />
    </Page>
  );
}

/** Asks the server anew what the entered membership may do, and where it goes. */
export function AdminSplashScreen({ navigation }: ScreenProps) {
  const lastPress = useRef(0);
  useBackKey(() => {
    if (Date.now() - lastPress.current <= 2000) exitApp();
    lastPress.current = Date.now();
  });

  useEffect(() => {
    const goOn = async (): Promise<void> => {
      try {
        navigation.reset(...(await check()));
      } catch (thrown) {
        const failure = asFailure(thrown);
        const isEnded = failure instanceof Refused && failure.sessionEnded;
        if (isEnded) await forgetMembership();
        else await tellFailure('Error', failure);
        if (failure instanceof Refused) navigation.reset('Drawer');
        else await goOn();
      }
    };
    void goOn();
  }, [navigation]);
  return <PleaseWait />;
}

async function check(): Promise<Stop> {
  const token = tokenFor(SESSION_CHECK_URL);
  if (!token) return ['Login'];
  const ask = { version: '2.3', device: 'android' };
  const { roles, pwid, route, error, param } = await orScreen(
    fetchData(SESSION_CHECK_URL, ask, { role: 'admin', token }),
  );
  if (roles) await write({ roles, pwid: String(pwid) });
  return [route as RouteName, error ? { data: param } : undefined];
}

const styles = StyleSheet.create({ large: { fontSize: 20 } });
