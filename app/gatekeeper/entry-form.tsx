import { useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { lastDays } from '../../protocol/dates.ts';
import type { Upload } from '../../protocol/endpoint.ts';
import { VISITOR_ADD_REQUIRED_INFO_URL, VISITOR_SAVE_URL } from '../../protocol/gatekeeper/entries.ts';
import type { PushMessage } from '../../protocol/push.ts';
import { VISITOR_LIST_URL, type Visitor } from '../../protocol/security/visitors.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { Picker, type Choice } from '../common/blocks/choices.tsx';
import { CardTitle } from '../common/blocks/dialogs.tsx';
import { FormPage, Heading, TextField, useForm } from '../common/blocks/form.tsx';
import { Layer } from '../common/blocks/layers.tsx';
import { List } from '../common/blocks/list.tsx';
import { CAMERA_PICKER } from '../common/blocks/pickers.ts';
import { FileButton, IconButton, Press } from '../common/blocks/press.tsx';
import { useFailureAlert } from '../common/blocks/screen.tsx';
import { SearchBox, useSearch } from '../common/blocks/search-box.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform, showMessage } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useToday } from '../common/requests/today.ts';
import { personPicture } from '../common/society/people.tsx';
import { Photo, VisitorRow } from '../common/society/visits.tsx';
import { surface } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { discardFile } from '../platform/uploads';
import { useDecisions } from './decisions.ts';
import { startOfEntry, vehicleFields, type Entry, type EntryParams, type VehicleRow } from './entry-start.ts';
import { HostCard } from './host-card.tsx';
import { useOnClose } from './on-close.ts';

const title = 'Add Visitor';

export function GatekeeperVisitorManage({ navigation, route }: ScreenProps<EntryParams>) {
  const theme = useTheme();
  // Taken once, like the form's values, so that the host who is shown is always that of the unit that is saved.
  const [{ page, member_detail, refresh_scanner }] = useState(route.params);
  useOnClose(refresh_scanner);
  const form = useForm(startOfEntry(route.params));
  const { values } = form;
  const [photo, setPhoto] = useState<Upload>();
  const [vehicles, setVehicles] = useState<VehicleRow[]>([{ number: '' }]);
  const [isSearching, setSearching] = useState(false);
  const lists = useLoad(VISITOR_ADD_REQUIRED_INFO_URL, { type: 'add_visitor', page: page ?? '' });
  const { type, purpose, vehicle_type, gate_number } = lists.response ?? {};

  // On a poor connection the host's decision can overtake the response to the save.
  const decisions = useRef<PushMessage[]>([]);
  useDecisions(decision => decisions.current.push(decision));

  const save = useAction(VISITOR_SAVE_URL, {
    title,
    silent: true,
    async done({ verify_unit, visitor_id: id, reasons, wait, message }) {
      if (photo) discardFile(photo);
      const decision = decisions.current.find(pushed => same(pushed.id, id));
      if (same(verify_unit, 1))
        return navigation.replace('VisitorWaiting', {
          visitor: { ...values, id },
          member_detail,
          reasons,
          decision,
          wait,
          unasked: same(wait, 0) ? message : undefined,
        });
      await inform(title, message || 'Entry saved.');
      navigation.navigate('Dashboard');
    },
  });
  const onSave = () => {
    const fields = vehicleFields(vehicles);
    if (typeof fields === 'string') void inform(title, fields);
    else void save.run({ ...fields, ...values, gate_number, image: photo ?? values.image ?? '' });
  };
  const takeOver = ({ id, name, contact, image }: Visitor) => {
    form.set({ name, contact, image, type: 'already_visited', visited_id: id });
    setSearching(false);
  };
  // A pass may name its unit only in its host's record.
  const flat_number = assign_empty(values.flat_number) || member_detail?.flat_number;
  const takePhoto = async () => setPhoto((await CAMERA_PICKER()) ?? photo);
  const picture = photo?.uri ?? personPicture({ image: values.image, is_visitor: values.visited_id ? 1 : 0 });

  return (
    <FormPage title={title} load={lists} busy={save.busy} onSave={onSave}>
      <Press onPress={() => setSearching(true)} style={[theme.ddInput, s.row, s.gap, styles.search]}>
        <Icon name="search" style={theme.field_icon} />
        <Text style={[theme.entry, theme.unset]}>{'Search  by name or mobile number'}</Text>
      </Press>
      {!!flat_number && <HostCard host={{ ...member_detail, flat_number }} />}
      <Heading text={page === 'staff' ? 'Staff Details' : 'Visitor Details'} />
      <View style={[s.row, s.gapWide]}>
        <Photo
          uri={picture}
          name="the visitor"
          fallback={<Icon name="user" style={[theme.field_icon, styles.nobody]} />}
          style={styles.photo}
        />
        <View style={s.fill}>
          <FileButton icon="camera" text="Choose Image" onPress={takePhoto} />
        </View>
      </View>
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Contact Number" kind="mobile" {...form.of('contact')} />
      <Picker label="Type" placeholder="Select Type" options={listOf(type)} {...form.of('type_id')} />
      <Picker
        label="Purpose (optional)"
        placeholder="Select Purpose"
        options={listOf(purpose)}
        {...form.of('purpose_id')}
      />
      <TextField label="Number Of Persons (optional)" kind="digits" max={3} {...form.of('total_person')} />
      <TextField label="Address (optional)" kind="lines" {...form.of('address')} />
      <Heading text="Vehicle Details (optional)" />
      <VehicleRows rows={vehicles} types={listOf(vehicle_type)} onChange={setVehicles} />
      {isSearching && (
        <Layer onBack={() => setSearching(false)}>
          <EarlierVisitors entry={values} onChoose={takeOver} onClose={() => setSearching(false)} />
        </Layer>
      )}
    </FormPage>
  );
}

type VehicleRowsProps = { rows: VehicleRow[]; types: Choice<number>[]; onChange: (rows: VehicleRow[]) => void };

function VehicleRows({ rows, types, onChange }: VehicleRowsProps) {
  const theme = useTheme();
  const change = (row: VehicleRow, to: Partial<VehicleRow>) =>
    onChange(rows.map(other => (other === row ? { ...row, ...to } : other)));
  const remove = async (row: VehicleRow) => {
    const question = { title, message: 'Remove vehicle details?', buttons: ['Yes', 'NO'], cancelable: true };
    if ((await showMessage(question)) === 'Yes') onChange(rows.filter(other => other !== row));
  };
  return rows.map((row, at) => (
    <View key={at} role="group" aria-label={`Vehicle ${at + 1}`} style={[s.row, s.gap, styles.vehicle]}>
      <Text style={[theme.textLabel, styles.count]}>{at + 1}</Text>
      <View style={[s.fill, s.gap]}>
        <Picker
          label="Type"
          placeholder="Select type"
          options={types}
          value={row.type_id}
          onChange={type_id => change(row, { type_id })}
        />
        <TextField
          label="Number"
          autoCapitalize="characters"
          max={20}
          value={row.number}
          onChange={number => change(row, { number })}
        />
      </View>
      {at === rows.length - 1 ? (
        <IconButton
          icon="plus-circle"
          label="Add a vehicle"
          color={theme.primary}
          onPress={() => onChange([...rows, { number: '' }])}
        />
      ) : (
        <IconButton
          icon="times-circle"
          label={`Remove vehicle ${at + 1}`}
          color={theme.debit_color}
          onPress={() => remove(row)}
        />
      )}
    </View>
  ));
}

type EarlierProps = { entry: Entry; onChoose: (visitor: Visitor) => void; onClose: () => void };

/** The visitors of the last 60 days, to fill the form from. */
function EarlierVisitors({ entry, onChoose, onClose }: EarlierProps) {
  const { top, bottom } = useSafeAreaInsets();
  const { search = '', box } = useSearch(250);
  const load = useLoad(VISITOR_LIST_URL, { ...entry, search, page_index: 0, ...lastDays(60, useToday()) });
  useFailureAlert(title, load);
  // Who comes every day is listed once, with their newest visit.
  const people = listOf(load.response?.data).filter(
    (visitor, at, all) =>
      at === all.findIndex(({ name, contact }) => name === visitor.name && contact === visitor.contact),
  );
  return (
    <View
      role="dialog"
      aria-label="Earlier Visitors"
      style={[s.fill, s.column, styles.window, { paddingTop: top, paddingBottom: bottom }]}
    >
      <CardTitle title="Earlier Visitors" onClose={onClose} />
      <SearchBox autoFocus placeholder="Enter visitor name or mobile number" {...box} />
      <List
        load={load}
        rows={people}
        row={visitor => <VisitorRow visitor={visitor} list="earlier" onPress={() => onChoose(visitor)} />}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  search: { justifyContent: 'flex-start' },
  photo: { width: 75, height: 75, borderRadius: 38 },
  nobody: { fontSize: 32 },
  vehicle: { alignItems: 'flex-end', marginRight: -space.small },
  count: { alignSelf: 'flex-start' },
  window: { backgroundColor: surface.page },
});
