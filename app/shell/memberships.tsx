import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { ActivityIndicator, Image, StyleSheet, Text, View } from 'react-native';
import { roleIds, SOCIETY_LISTS_URL, type Membership } from '../../protocol/account/memberships.ts';
import { appVersion } from '../../protocol/app-version.ts';
import { roles } from '../../protocol/endpoint.ts';
import { DEFAULT_IMAGE_URL, IMAGE_URL } from '../../protocol/pictures.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { inactiveText } from '../../protocol/society/members.ts';
import { APP_PICTURE_URL } from '../../protocol/society/societies.ts';
import { check_not_empty, same } from '../../protocol/values.ts';
import engineer from '../assets/engineer.png';
import policeman from '../assets/policeman.png';
import { Picture } from '../common/blocks/picture.tsx';
import { Button, Press } from '../common/blocks/press.tsx';
import { DrawerButton, Page } from '../common/blocks/screen.tsx';
import { Badge } from '../common/blocks/tiles.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad, type Load } from '../common/requests/loading.ts';
import { Refused } from '../common/requests/requests.ts';
import { listOf } from '../common/requests/responses.ts';
import { clearPerson } from '../common/requests/session.ts';
import { Bell } from '../common/society/menus.tsx';
import { ink } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { font, s, space } from '../common/theme/theme.ts';
import { deviceFacts } from '../platform/device.ts';
import { useEntering } from './entering.ts';
import { FullNotice } from './notices.tsx';
import { useOpeningMessage } from './opening.ts';
import { preload } from './registries.ts';

const title = 'My Properties';

/** The person's home screen: one card for each of their memberships. */
export function SocietyAll({ navigation }: ScreenProps) {
  const [device] = useState(deviceFacts);
  const load = useLoad(SOCIETY_LISTS_URL, { ...device, version: appVersion });
  const { enter, entering } = useEntering(title);
  const isTokenUnknown = load.failure instanceof Refused && load.failure.response.found === 'no';
  const { response } = load;
  const { unread_count = 0 } = response ?? {};
  const memberships = response?.route ? [] : listOf(response?.data as Membership[]);

  useEffect(() => {
    if (isTokenUnknown) void clearPerson().then(() => navigation.reset('Drawer'));
    else if (response?.route) {
      const { route, data, unsent } = response;
      navigation.reset(uncheckedRoute(route), { data, unsent });
    }
  }, [response, isTokenUnknown, navigation]);
  useReloadOnReturn(load);
  useRoleAppsAhead(memberships);
  useOpeningMessage(enter);

  return (
    <Page
      title={title}
      load={isTokenUnknown ? { ...load, failure: undefined } : load}
      left={<DrawerButton />}
      right={<Bell count={unread_count} onPress={() => navigation.navigate('SocietyNotification')} />}
    >
      {!response?.route && <Boxes memberships={memberships} entering={entering} onPress={enter} />}
    </Page>
  );
}

/** Reloads on return from a role app, where the unread counts may have changed. */
function useReloadOnReturn({ response, reload }: Load<object>) {
  const isFocused = useIsFocused();
  const onReturn = useEffectEvent(() => response && reload());
  useEffect(() => {
    if (isFocused) onReturn();
  }, [isFocused]);
}

/** Loads the person's role apps while they look for their card, so that a tap has only the server to wait for. */
function useRoleAppsAhead(memberships: Membership[]) {
  useEffect(() => {
    for (const role of roles) if (memberships.some(({ role_id }) => same(role_id, roleIds[role]))) preload(role);
  }, [memberships]);
}

type BoxesProps = { memberships: Membership[]; entering?: object; onPress: (membership: Membership) => void };

function Boxes({ memberships, entering, onPress }: BoxesProps) {
  const theme = useTheme();
  const { navigate } = useNavigation();
  const connect = () => navigate('SocietySelect');
  if (!memberships.length)
    return (
      <FullNotice
        icon="home"
        heading="Welcome to Orvella"
        text="Connect with your building: join it with its code, or set up a new one."
      >
        <Button icon="plus" text="Connect" onPress={connect} />
      </FullNotice>
    );
  return (
    <View style={[s.wrap, styles.boxes]}>
      {memberships.map((membership, index) => (
        <View key={membership.id ?? `gap ${index}`} style={styles.place}>
          {membership.id !== undefined && (
            <Box {...membership} busy={entering === membership} onPress={() => onPress(membership)} />
          )}
        </View>
      ))}
      <View style={styles.place}>
        <Press
          onPress={connect}
          label="Connect"
          style={[s.center, styles.box, styles.connect, { borderColor: theme.primary }]}
        >
          <Icon family="Feather" name="plus" style={[styles.plus, { color: theme.primary }]} />
          <Text style={theme.cardTitle}>Connect</Text>
        </Press>
      </View>
    </View>
  );
}

const ownPictures = { [roleIds.visitor]: policeman, [roleIds.worker]: engineer };

function Box({ busy, onPress, ...membership }: Membership & { busy: boolean; onPress: () => void }) {
  const theme = useTheme();
  const { role_id, role_name, designation_name, notification_count } = membership;
  const name = !same(role_id, roleIds.worker) && membership.name;
  const band = role_name || designation_name || '';
  const hasUnit = !same(role_id, roleIds.admin) && check_not_empty(membership.unit_status_name);
  const unit = hasUnit && `${membership.show_number} ${membership.unit_status_name}`;
  const unread = notification_count > 0 && `${notification_count} unread`;
  const ledBy = check_not_empty(membership.led_by) && `Led by ${membership.led_by}`;
  const inactive = inactiveText(membership.status);
  const isUnfinished = same(membership.is_setup, 0);
  return (
    <Press
      onPress={onPress}
      disabled={busy}
      label={[name, band, unit, ledBy, unread, inactive, isUnfinished && 'not set up'].filter(Boolean).join(', ')}
      style={[theme.shadow_container, styles.box, inactive ? styles.inactive : styles.active]}
    >
      <View>
        {busy ? (
          <ActivityIndicator size="large" color={theme.primary} style={styles.busy} />
        ) : (
          <Emblem {...membership} />
        )}
        <View style={styles.unread}>
          <Badge count={notification_count} />
        </View>
      </View>
      {name && (
        <Text numberOfLines={3} style={[theme.cardTitle, s.centered]}>
          {name}
        </Text>
      )}
      <View style={styles.bands}>
        {check_not_empty(band) && <Band text={band} color={role_name ? membership.role_color : theme.credit_color} />}
        {unit && <Band text={unit} color={membership.box_bg_color} />}
      </View>
      {ledBy && <Text style={styles.status}>{ledBy}</Text>}
      {inactive && <Text style={styles.status}>{inactive}</Text>}
      {isUnfinished && <Text style={styles.status}>Not set up</Text>}
      {isUnfinished && (
        <Image source={{ uri: `${IMAGE_URL}exclamation-mark.png` }} aria-hidden style={styles.warning} />
      )}
    </Press>
  );
}

function Emblem({ role_id, role_color, image }: Membership) {
  const theme = useTheme();
  const tintColor = check_not_empty(role_color) && !same(role_color, 0) ? role_color : theme.primary;
  const own = ownPictures[Number(role_id)];
  const symbol = (
    <Image
      source={own ?? { uri: `${DEFAULT_IMAGE_URL}apartment.png` }}
      aria-hidden
      style={[theme.society_box_custom_icon, { tintColor }]}
    />
  );
  if (own || !check_not_empty(image)) return symbol;
  return <Picture uri={APP_PICTURE_URL + image} fallback={symbol} style={theme.thumbnail_50x50} />;
}

function Band({ text, color }: { text: string; color: string }) {
  const theme = useTheme();
  return (
    <View style={[styles.band, { backgroundColor: color }]}>
      <Text numberOfLines={2} style={[theme.badge_text_label, s.centered]}>
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  boxes: { margin: -space.small },
  place: { width: '50%', padding: space.small },
  box: {
    flex: 1,
    alignItems: 'center',
    minHeight: 140,
    borderRadius: s.card.borderRadius,
    gap: space.small,
    paddingHorizontal: space.small,
  },
  active: { backgroundColor: '#FAFAFA' },
  inactive: { backgroundColor: '#ddd' },
  busy: { width: 50, height: 50 },
  status: { color: ink.strong, fontFamily: font.medium, fontSize: 13, textAlign: 'center' },
  unread: { position: 'absolute', top: -6, right: -12, width: 25, height: 25 },
  warning: { position: 'absolute', top: space.small, right: space.small, width: 16, height: 16 },
  bands: { maxWidth: '100%', alignItems: 'center', gap: space.tiny },
  band: { paddingVertical: 3, paddingHorizontal: 10, borderRadius: 10 },
  connect: { borderWidth: 1, borderStyle: 'dashed' },
  plus: { fontSize: 32 },
});
