import { useNavigationState } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { IMAGE_URL } from '../../protocol/pictures.ts';
import { societyType, type Society } from '../../protocol/society/societies.ts';
import { WINGS_LISTS_URL, WINGS_SAVE_URL, type WingSetUp } from '../../protocol/society/wings.ts';
import type { SentWing, UnitLegend, UnitStatusChanges } from '../../protocol/units.ts';
import { same } from '../../protocol/values.ts';
import { Button, Press } from '../common/blocks/press.tsx';
import { Empty, Page } from '../common/blocks/screen.tsx';
import { useBackKey, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { changeMemberUser, useMemberUser } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { openNextRoute } from './onward.ts';

/** Row houses have their own set-up screen; all other society types use the one with floors. */
const setUpRoute = (type: unknown) =>
  Number(type) === societyType.rowHouses ? 'ManageSocietyWings' : 'ManageApartmentWings';

export function AdminWings({ navigation }: ScreenProps) {
  const theme = useTheme();
  const load = useLoad(WINGS_LISTS_URL, {});
  const { data, apartment } = load.response ?? {};
  useSocietyType(apartment);
  const isUnfinished = data !== undefined && !(data.wings?.length && data.wings.every(isSetUp));
  // While a society is being founded, back leads to its form. Inside the committee's app it leads to the dashboard.
  const isAboveDashboard = useNavigationState(({ routeNames }) => routeNames.includes('Dashboard'));
  const isFounding = isUnfinished && !isAboveDashboard;
  useBackKey(isFounding ? () => {} : undefined);
  const toSociety = () => navigation.navigate('SocietyCreate', { apartment });
  // The set-up edits the wing record that it is given, so outdated wings are hidden while the list reloads.
  const current = load.loading || load.failure ? { ...load, response: undefined } : load;
  return (
    <Page title="Setup Wings" background="soft" load={current} onBack={isFounding ? toSociety : undefined}>
      {({ data: { wings = [], legend = [] } }) => (
        <>
          {isUnfinished && (
            <Text style={theme.cardTitle}>Setup all your wings and you will be on dashboard screen.</Text>
          )}
          <WingTiles
            wings={wings}
            onChoose={wing => navigation.navigate(setUpRoute(apartment?.type), { data: wing, legend })}
          />
          {isUnfinished && isAboveDashboard && !same(apartment?.may_change, 0) && (
            <Button text="Building Details" onPress={toSociety} />
          )}
          {isUnfinished && (
            <Button text="Contact us" onPress={() => navigation.navigate('WingContactUS', { screen: 'wings' })} />
          )}
        </>
      )}
    </Page>
  );
}

const isSetUp = ({ is_setup }: SentWing) => !same(is_setup, 0);

/**
 * Each response updates the society type in the stored session, which decides the layout of the role apps' unit grids.
 * Once is enough: a list of wings beneath this one may still hold the type from before, and would set it back.
 */
function useSocietyType(apartment: Partial<Society> | undefined) {
  const user = useMemberUser();
  const update = useEffectEvent(() => {
    const type = apartment?.type;
    if (type && user && !same(user.type, type)) void changeMemberUser({ type });
  });
  useEffect(() => update(), [apartment]);
}

/** Two wings to a row, each with a mark that shows whether it is set up. An odd last one takes the whole row. */
function WingTiles({ wings, onChoose }: { wings: readonly SentWing[]; onChoose: (wing: SentWing) => void }) {
  const theme = useTheme();
  return (
    <View style={[theme.dashboard_main_container, s.wrap]}>
      {listOf(wings).map(wing => (
        <Press
          key={wing.id}
          label={`${wing.name}, ${isSetUp(wing) ? 'set up' : 'not set up yet'}`}
          onPress={() => onChoose(wing)}
          style={[theme.dashboard_container, s.center, styles.tile]}
        >
          <Text numberOfLines={2} style={[theme.main_title, styles.name]}>
            {wing.name}
          </Text>
          <Image
            source={{ uri: `${IMAGE_URL}${isSetUp(wing) ? 'checked' : 'exclamation-mark'}.png` }}
            style={styles.mark}
          />
        </Press>
      ))}
    </View>
  );
}

/** Replaces itself with the set-up screen for the society's type. */
export function AdminManageWings({ navigation, route }: ScreenProps<{ data: SentWing; legend: UnitLegend[] }>) {
  const type = useMemberUser()?.type;
  useEffect(() => navigation.replace(setUpRoute(type), route.params), [navigation, type, route.params]);
  return null;
}

type Confirmation = { formData: WingSetUp; confirmation_str: UnitStatusChanges };

export function AdminWingConfirmation({ navigation, route }: ScreenProps<Confirmation>) {
  const theme = useTheme();
  const { formData, confirmation_str = {} } = route.params;
  const save = useAction(WINGS_SAVE_URL, {
    title: 'Confirmation',
    done: ({ route: next }) => openNextRoute(navigation, next ?? 'Wings'),
  });
  const changes = Object.entries(confirmation_str);
  return (
    <Page
      title="Confirmation"
      background="soft"
      footer={
        <View style={[s.row, s.gap, s.pad]}>
          <Button
            text="Yes"
            color={theme.credit_color}
            busy={save.busy}
            onPress={() => save.run(formData ?? {})}
            style={s.fill}
          />
          <Button text="No" color={theme.debit_color} disabled={save.busy} onPress={navigation.goBack} style={s.fill} />
        </View>
      }
    >
      {changes.length === 0 && <Empty text="No Changes." />}
      {changes.map(([id, [unit, before, after]]) => (
        <View key={id} style={theme.shadow_container}>
          <Text style={theme.cardLabel}>
            <Text style={theme.main_title}>{unit}</Text> {before} to <Text style={theme.moreTitle}>{after}</Text>
          </Text>
        </View>
      ))}
    </Page>
  );
}

const styles = StyleSheet.create({
  tile: { minWidth: '40%' },
  // Names that begin alike differ in their last letters. The mark stands beside them.
  name: { paddingHorizontal: space.large, textAlign: 'center' },
  mark: { position: 'absolute', top: 5, right: 5, width: 16, height: 16 },
});
