import { useState } from 'react';
import { Image, StyleSheet, Text, View, type ImageStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { NO_IMAGE_URL, USER_PROFILE_PICTURE_URL } from '../../protocol/pictures.ts';
import { assign_empty, check_not_empty, same } from '../../protocol/values.ts';
import { VISITOR_IMAGE_URL } from '../../protocol/security/visitors.ts';
import { call } from '../platform/phone.ts';
import { CardTitle } from './dialogs.tsx';
import { FootButton } from './form.tsx';
import { Layer } from './layers.tsx';
import { IconButton, Loading, Press } from './press.tsx';
import { useTheme } from './role.tsx';
import { font, s, space } from './theme.ts';

export type PersonLike = {
  first_name?: string | null;
  last_name?: string | null;
  image?: string | null;
  /** The unit's number stands in for a missing name. */
  show_number?: string | number | null;
  box_bg_color?: string | null;
  /** 1: the picture was taken at the gate, and lies with those of the visitors. */
  is_visitor?: number | string;
};

export const fullName = ({ first_name, last_name }: PersonLike) =>
  `${assign_empty(first_name)} ${assign_empty(last_name)}`.trim();

export function personPicture({ image, is_visitor }: PersonLike, size: 'thumbnail/' | '' = 'thumbnail/') {
  if (!check_not_empty(image)) return NO_IMAGE_URL;
  return same(is_visitor, 1) ? `${VISITOR_IMAGE_URL}${image}` : `${USER_PROFILE_PICTURE_URL}${size}${image}`;
}

function initialOf({ first_name, show_number }: PersonLike) {
  const [letter = ''] = assign_empty(first_name).trim() || assign_empty(show_number);
  return letter.toUpperCase();
}

/** A person's round picture. Without one, and until it has arrived, the first letter of their name on a colour. */
export function Avatar({ person }: { person: PersonLike }) {
  const theme = useTheme();
  const backgroundColor = person.box_bg_color || theme.primary;
  return (
    <View aria-hidden style={[theme.thumbnail_50x50, s.center, { backgroundColor }]}>
      <Text style={styles.letter}>{initialOf(person)}</Text>
      {check_not_empty(person.image) && (
        <Image source={{ uri: personPicture(person) }} style={[theme.thumbnail_50x50 as ImageStyle, styles.over]} />
      )}
    </View>
  );
}

type CallProps = { person: PersonLike & { contact?: string | null }; color?: string };

/** Calls a person. Without a number there is nothing to press. */
export function CallButton({ person, color }: CallProps) {
  const theme = useTheme();
  const { contact } = person;
  if (!contact || !check_not_empty(contact)) return null;
  return (
    <IconButton
      icon="phone"
      label={`Call ${fullName(person)}`}
      color={color ?? theme.primary}
      onPress={() => void call(contact)}
    />
  );
}

/** A person's picture on a band in the role's colour, with the name below. A tap shows the whole picture. */
export function PersonCover({ person }: { person: PersonLike }) {
  const theme = useTheme();
  const [open, setOpen] = useState(false);
  const name = fullName(person);
  return (
    <>
      <View style={[s.center, styles.cover, { backgroundColor: theme.primary }]}>
        {check_not_empty(person.image) ? (
          <Press label={`Picture of ${name}`} onPress={() => setOpen(true)}>
            <Image source={{ uri: personPicture(person) }} aria-hidden style={styles.portrait} />
          </Press>
        ) : (
          <View aria-hidden style={[s.center, styles.portrait]}>
            <Text style={[styles.letter, styles.large]}>{initialOf(person)}</Text>
          </View>
        )}
      </View>
      <Text role="heading" style={styles.name}>
        {name}
      </Text>
      {open && <ImagePreview uri={personPicture(person, '')} onClose={() => setOpen(false)} />}
    </>
  );
}

type PreviewProps = { title?: string; uri: string; onClose: () => void };

/** A picture over the whole screen. */
export const ImagePreview = ({ title = 'Preview', uri, onClose }: PreviewProps) => (
  <Layer onBack={onClose}>
    <Preview title={title} uri={uri} onClose={onClose} />
  </Layer>
);

function Preview({ title, uri, onClose }: Required<PreviewProps>) {
  const { top, bottom } = useSafeAreaInsets();
  const [loading, setLoading] = useState(true);
  return (
    <View role="dialog" aria-label={title} style={[s.fill, styles.preview, { paddingTop: top, paddingBottom: bottom }]}>
      <CardTitle title={title} onClose={onClose} />
      <View style={s.fill}>
        <Image
          source={{ uri }}
          accessibilityLabel={title}
          resizeMode="contain"
          onLoadEnd={() => setLoading(false)}
          style={StyleSheet.absoluteFill}
        />
        {loading && <Loading />}
      </View>
      <FootButton text="Close" onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  // The band reaches to the edges of the page.
  cover: { margin: -space.large, marginBottom: 0, padding: space.huge },
  portrait: { width: 120, height: 120, borderRadius: 60, backgroundColor: 'rgba(255, 255, 255, 0.22)' },
  name: { textAlign: 'center', color: '#3C485E', fontFamily: font.bold, fontSize: 22 },
  letter: { color: '#fff', fontFamily: font.medium, fontSize: 20 },
  large: { fontSize: 48 },
  over: { position: 'absolute' },
  preview: { backgroundColor: '#fff' },
});
