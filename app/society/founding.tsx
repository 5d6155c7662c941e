import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import {
  SOCIETY_SAVE_URL,
  societyType,
  type ChosenPlace,
  type Society,
  type SocietyForm,
} from '../../protocol/society/societies.ts';
import { same } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { showToast } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { storeMembership, usePushToken } from '../common/requests/session.ts';
import { PlaceFields, usePlaces } from '../common/society/place-fields.tsx';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { openNextRoute } from './onward.ts';

export const SocietySelect = ({ navigation }: ScreenProps) => (
  <JoinOrCreate
    onJoin={() => navigation.navigate('SocietyJoin')}
    onCreate={() => navigation.navigate('SocietyCreate', { apartment: {} })}
  />
);

export function JoinOrCreate({ onJoin, onCreate, onBack }: { onJoin(): void; onCreate(): void; onBack?(): void }) {
  const theme = useTheme();
  return (
    <Page title="Orvella" background="soft" onBack={onBack}>
      <View style={[s.gapWide, styles.choice]}>
        <View style={theme.get_started_box}>
          <Icon family="SimpleLineIcons" name="home" style={[s.centered, styles.home, { color: theme.primary }]} />
          <Text style={[theme.cardTitle, s.centered]}>Get Your Joining code from your building Administator.</Text>
          <Button text="Join your Building" onPress={onJoin} />
        </View>
        <Text style={[theme.cardLabel, s.centered]}>OR</Text>
        <Button text="Create New Building" onPress={onCreate} style={styles.create} />
      </View>
    </Page>
  );
}

const societyTypes = [
  { id: societyType.building, name: 'Buildings (Multiple Floors)' },
  { id: societyType.rowHouses, name: 'Society (Single Floor)' },
  { id: societyType.commercial, name: 'Commercial' },
];

type Field<Value> = { value: Value | undefined; onChange: (value: Value) => void };

/** The fields for a society's type and name. */
export const TypeAndName = ({ type, name }: { type: Field<number>; name: Field<string> }) => (
  <>
    <Picker label="Type" options={societyTypes} {...type} />
    <TextField label={same(type.value, societyType.rowHouses) ? 'Society Name' : 'Building Name'} {...name} />
  </>
);

const chosenPlace = (id: number | undefined): ChosenPlace => (id ? [id] : '');

/** Every key of an existing society stays in the form and is posted with it. */
const formOf = (society: Partial<Society> = {}): SocietyForm => ({
  ...society,
  type: society.type ?? societyType.building,
  app_name: society.name,
  total_wings: society.total_wings?.toString(),
  total_unit: society.total_unit?.toString(),
  selectedState: chosenPlace(society.state_id),
  selectedItems: chosenPlace(society.city_id),
  address: society.address ?? '',
});

/** The form for a new society, or for one whose wings are not all set up yet. */
export function SocietyCreate({ navigation, route }: ScreenProps<{ apartment?: Partial<Society> }>) {
  const { apartment } = route.params;
  const form = useForm(formOf(apartment));
  const { type, selectedState } = form.values;
  const app_token = usePushToken() || undefined;
  const places = usePlaces(form, 'selectedItems', { app_token });
  // The way back from the wings hands over the society as it is stored now.
  const [shown, setShown] = useState(apartment);
  if (apartment !== shown) {
    setShown(apartment);
    form.set(formOf(apartment));
    if (!same(apartment?.state_id, selectedState[0])) places.loadFor(formOf(apartment));
  }
  const save = useAction(SOCIETY_SAVE_URL, {
    title: '',
    silent: true,
    done({ message, data, params, route: next }) {
      // With the id, submitting again after going back updates this society instead of creating another.
      form.set({ id: data.apartment_id, version: undefined });
      showToast(message ?? '');
      // An empty permission map allows everything.
      void storeMembership({ data, roles: '[]', pwid: '0' });
      if (next) openNextRoute(navigation, next);
      else navigation.navigate('IntroWings', { data: params });
    },
  });
  return (
    <FormPage
      title="Building Details"
      load={places.load}
      saveText="Submit"
      busy={save.busy}
      onSave={() => save.run({ ...form.values, app_token })}
    >
      <TypeAndName type={form.of('type')} name={form.of('app_name')} />
      {!same(type, societyType.rowHouses) && (
        <TextField label="Total Wings" kind="digits" {...form.of('total_wings')} />
      )}
      <PlaceFields {...places} />
      <TextField label="Address" kind="lines" {...form.of('address')} />
    </FormPage>
  );
}

const styles = StyleSheet.create({
  choice: { width: '100%', maxWidth: 440, alignSelf: 'center', marginTop: space.huge },
  home: { fontSize: 48 },
  create: { marginHorizontal: space.huge },
});
