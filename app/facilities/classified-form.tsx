import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Upload } from '../../protocol/endpoint.ts';
import {
  CLASSFIED_IMAGE_DELETE_URL,
  CLASSIFIED_IMAGE_URL,
  CLASSIFIED_SAVE_URL,
  maxPhotos,
  type ClassifiedOptions,
  type ClassifiedPhoto,
  type ClassifiedPost,
} from '../../protocol/facilities/classifieds.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { FormPage, Heading, TextField, useForm } from '../common/blocks/form.tsx';
import { IMAGE_PICKER } from '../common/blocks/pickers.ts';
import { Picture } from '../common/blocks/picture.tsx';
import { IconButton, Press } from '../common/blocks/press.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { PlaceFields, usePlaces } from '../common/society/place-fields.tsx';
import { divider, ink, surface } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

type Photo = Upload | (ClassifiedPhoto & { uri: string });
type Values = Partial<Record<keyof ClassifiedPost, string | number>> &
  Record<'selectedState' | 'selectedItems', number[]>;
type Params = { data?: Partial<ClassifiedPost>; images?: ClassifiedPhoto[] } & ClassifiedOptions;

const blank = { name: '', desc: '', price: '', category_id: '', type_id: '', is_negotiable: 0, is_apartment: 0 };
const chosen = (id?: number) => (id ? [id] : []);

export function MyClassifiedManage({ navigation, route }: ScreenProps<Params>) {
  const { data = {}, categories, types, images } = route.params;
  const form = useForm<Values>({
    ...(data.id ? data : blank),
    selectedState: chosen(data.state_id),
    selectedItems: chosen(data.city_id),
  });
  const { selectedState, selectedItems } = form.values;
  const places = usePlaces(form, 'selectedItems');

  const [photos, setPhotos] = useState<Photo[]>(
    listOf(images).map(photo => ({ ...photo, uri: CLASSIFIED_IMAGE_URL + photo.file })),
  );
  const drop = ({ uri }: { uri: string }) => setPhotos(before => before.filter(photo => photo.uri !== uri));
  // A stored photo leaves its slot once the server has deleted it, so the form never hides one that is still shown.
  const deletion = useAction(CLASSFIED_IMAGE_DELETE_URL, { title: '', silent: true, done: (_, photo) => drop(photo) });
  const remove = (photo: Photo) => ('id' in photo ? deletion.run({ ...photo, classified_id: data.id }) : drop(photo));
  const add = async () => {
    const picked = await IMAGE_PICKER('Photo');
    if (picked) setPhotos(before => [...before, picked].slice(0, maxPhotos));
  };

  const save = useAction(CLASSIFIED_SAVE_URL, { title: '', done: () => navigation.exitTo('ClassifiedList') });
  const onSave = () =>
    save.run({
      'images[]': photos.map(photo => ('id' in photo ? photo.uri : photo)),
      ...form.values,
      selectedState: selectedState[0] ?? '',
      selectedItems: selectedItems[0] ?? '',
    });
  return (
    <FormPage
      title={data.id ? 'Edit ' : 'Add '}
      alertTitle=""
      load={places.load}
      busy={save.busy || deletion.busy}
      onSave={onSave}
    >
      <Picker label="Type" options={listOf(types)} {...form.of('type_id')} />
      <Picker label="Category" options={listOf(categories)} {...form.of('category_id')} />
      <TextField label="Title" {...form.of('name')} />
      <TextField label="Description" kind="lines" {...form.of('desc')} />
      <TextField label="Price" kind="amount" {...form.of('price')} />
      <SwitchField label="Negotiable" {...form.of('is_negotiable')} />
      <SwitchField label="Is only for Your Society?" {...form.of('is_apartment')} />
      <PlaceFields {...places} />
      <TextField label="Area" {...form.of('area')} />
      <TextField label="Address" kind="lines" {...form.of('address')} />
      <Heading text="Photos" />
      <View style={[s.wrap, s.gap]}>
        {Array.from({ length: maxPhotos }, (_, at) => (
          <Slot
            // A new one for each photo, so that the second half of a double tap doesn't remove the next one as well.
            key={`${at} ${photos[at]?.uri}`}
            number={at + 1}
            uri={photos[at]?.uri}
            onAdd={add}
            onRemove={() => remove(photos[at])}
          />
        ))}
      </View>
    </FormPage>
  );
}

type SlotProps = { number: number; uri?: string; onAdd: () => void; onRemove: () => void };

function Slot({ number, uri, onAdd, onRemove }: SlotProps) {
  const theme = useTheme();
  const camera = <Icon name="camera" style={theme.field_icon} />;
  if (!uri)
    return (
      <Press label="Add photo" onPress={onAdd} style={[s.center, styles.slot]}>
        {camera}
      </Press>
    );
  return (
    <View style={styles.slot}>
      <Picture uri={uri} fallback={camera} style={StyleSheet.absoluteFill} />
      <View style={styles.bin}>
        <IconButton icon="trash" label={`Remove photo ${number}`} color={ink.danger} onPress={onRemove} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  slot: {
    flexGrow: 1,
    flexBasis: '30%',
    height: 100,
    overflow: 'hidden',
    borderWidth: 1,
    borderColor: divider,
    borderRadius: space.small,
    backgroundColor: surface.page,
  },
  bin: { alignSelf: 'flex-end', borderBottomLeftRadius: space.small, backgroundColor: surface.card },
});
