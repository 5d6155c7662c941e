import { useEffect, useEffectEvent } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { ORVELLA_ANDROID_APP_LINK, ORVELLA_IOS_APP_LINK } from '../../protocol/account/links.ts';
import { SPONER_ADS_IMAGE_URL, type SponsorPicture } from '../../protocol/account/memberships.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { check_not_empty } from '../../protocol/values.ts';
import { Button } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { useBackKey, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { system } from '../platform/device.ts';
import { openLink } from '../platform/phone.ts';
import { FullNotice } from './notices.tsx';

/** Shows a sponsor's picture for the time that the server sets, then replaces itself with the role app. */
export function SponserAds({ navigation, route }: ScreenProps<{ data: SponsorPicture; navigate_name: string }>) {
  const theme = useTheme();
  const { data, navigate_name } = route.params;
  const timer = data?.timer ?? 0;
  const openRoleApp = () => (navigate_name ? navigation.exitTo(uncheckedRoute(navigate_name)) : navigation.goBack());
  const onTimeout = useEffectEvent(openRoleApp);
  useEffect(() => {
    const timeout = setTimeout(onTimeout, timer);
    return () => clearTimeout(timeout);
  }, [timer]);
  if (!data) return null;
  return (
    <View role="main" style={[s.fill, { backgroundColor: theme.bright }]}>
      <Image
        source={{ uri: SPONER_ADS_IMAGE_URL + data.image }}
        accessibilityLabel="From our sponsor"
        resizeMode="stretch"
        onError={openRoleApp}
        style={styles.sponsor}
      />
    </View>
  );
}

export function Migration({ route }: ScreenProps<{ data?: { text?: string } }>) {
  const text = route.params.data?.text;
  return (
    <Page title="Migration" left={null}>
      <FullNotice icon="tool" heading="Scheduled maintenance" text={check_not_empty(text) ? text : undefined} />
    </Page>
  );
}

export function DownloadNewVersion() {
  // The server no longer supports this version, so the back key does nothing.
  useBackKey(() => {});
  const update = () => openLink(system === 'android' ? ORVELLA_ANDROID_APP_LINK : ORVELLA_IOS_APP_LINK);
  return (
    <Page title="Update App" left={null} simple>
      <FullNotice icon="download" heading="Kindly download new version by clicking below button.">
        <Button text="Click Here!" onPress={update} />
      </FullNotice>
    </Page>
  );
}

// The picture is made for a phone, so it stays at a phone's width in a wide window.
const styles = StyleSheet.create({ sponsor: { flex: 1, width: '100%', maxWidth: 480, alignSelf: 'center' } });
