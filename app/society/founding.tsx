import { StyleSheet, Text, View } from 'react-native';
import { GET_CITY_LISTS, SOCIETY_SAVE_URL, type ChosenPlace, type Society } from '../../protocol/societies.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { showToast } from '../common/alerts.tsx';
import { Picker } from '../common/choices.tsx';
import { FormPage, TextField, useForm } from '../common/form.tsx';
import { useAction, useLoad, useRefresh } from '../common/loading.ts';
import type { ScreenProps } from '../common/navigation.tsx';
import { Button } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { Page } from '../common/screen.tsx';
import { keepMembership } from '../common/session.ts';

export function SocietySelect({ navigation }: ScreenProps) {
  const theme = useTheme();
  return (
    <Page title="Orvella">
      <View style={theme.get_started_box}>
        <Text style={[theme.cardTitle, styles.centered]}>Get Your Joining code from your building Administator.</Text>
        <Button text="Join your Building" onPress={() => navigation.navigate('SocietyJoin')} />
      </View>
      <Text style={[theme.cardTitle, styles.centered]}>OR</Text>
      <Button text="Create New Building" onPress={() => navigation.navigate('SocietyCreate', { apartment: {} })} />
    </Page>
  );
}

const kinds = [
  { id: 1, name: 'Buildings (Multiple Floors)' },
  { id: 2, name: 'Society (Single Floor)' },
  { id: 3, name: 'Commercial' },
];
const rowsOfHouses = 2;

const choose = (id: number | undefined): ChosenPlace => (id ? [id] : '');

const formOf = ({ id, name, type, total_wings, state_id, city_id, address }: Partial<Society> = {}) => ({
  id,
  type: type ?? 1,
  app_name: name ?? '',
  total_wings: assign_empty(total_wings),
  selectedState: choose(state_id),
  selectedItems: choose(city_id),
  address: address ?? '',
});

/** A new society, or one whose wings are not all set up yet. */
export function SocietyCreate({ navigation, route }: ScreenProps<{ apartment: Partial<Society> }>) {
  const { apartment } = route.params;
  const form = useForm(formOf(apartment));
  const { type, selectedState, selectedItems } = form.values;
  const places = useLoad(GET_CITY_LISTS, { selectedState });
  useRefresh(() => form.set(formOf(apartment)));
  const save = useAction(SOCIETY_SAVE_URL, {
    title: 'Building Details',
    silent: true,
    done({ message, data, params }) {
      // Whoever comes back here changes this society and doesn't found another.
      form.set({ id: data.apartment_id });
      showToast(message ?? '');
      // Without a map of rights everything is allowed.
      void keepMembership({ data, roles: '[]', pwid: '0' });
      navigation.navigate('IntroWings', { data: params });
    },
  });
  const isRows = same(type, rowsOfHouses);
  return (
    <FormPage
      title="Building Details"
      load={places}
      saveText="Submit"
      busy={save.busy}
      onSave={() => save.run({ ...apartment, ...form.values })}
    >
      <Picker label="Type" options={kinds} {...form.of('type')} />
      <TextField label={isRows ? 'Society Name' : 'Building Name'} {...form.of('app_name')} />
      {!isRows && <TextField label="Total Wings" kind="digits" {...form.of('total_wings')} />}
      <Picker
        label="State"
        placeholder="Select State"
        options={places.answer?.states ?? []}
        value={selectedState[0]}
        onChange={id => form.set({ selectedState: [id], selectedItems: [] })}
      />
      <Picker
        label="City"
        placeholder="Select City"
        options={places.stale ? [] : (places.answer?.cities ?? [])}
        value={selectedItems[0]}
        onChange={id => form.set({ selectedItems: [id] })}
      />
      <TextField label="Address" kind="lines" {...form.of('address')} />
    </FormPage>
  );
}

const styles = StyleSheet.create({ centered: { textAlign: 'center' } });
