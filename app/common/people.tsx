import { useState } from 'react';
import { Image, StyleSheet, Text, View, type ImageStyle } from 'react-native';
import { NO_IMAGE_URL, USER_PROFILE_PICTURE_URL } from '../../protocol/pictures.ts';
import { assign_empty, check_not_empty } from '../../protocol/values.ts';
import { call } from '../platform/phone.ts';
import { Icon } from './icon.tsx';
import { Layer } from './layers.tsx';
import { Button, IconButton, Loading, Press } from './press.tsx';
import { useTheme } from './role.tsx';
import { s, space } from './theme.ts';

export type PersonLike = {
  first_name?: string | null;
  last_name?: string | null;
  image?: string | null;
  /** The unit's number stands in for a missing name. */
  show_number?: string | number | null;
  box_bg_color?: string | null;
};

export const fullName = ({ first_name, last_name }: PersonLike) =>
  `${assign_empty(first_name)} ${assign_empty(last_name)}`.trim();

export const personPicture = ({ image }: PersonLike, size: 'thumbnail/' | '' = 'thumbnail/') =>
  check_not_empty(image) ? `${USER_PROFILE_PICTURE_URL}${size}${image}` : NO_IMAGE_URL;

/** A person's round picture, or the first letter of their name on a coloured ground. */
export function Avatar({ person }: { person: PersonLike }) {
  const theme = useTheme();
  if (check_not_empty(person.image))
    return <Image source={{ uri: personPicture(person) }} aria-hidden style={theme.thumbnail_50x50 as ImageStyle} />;
  const letter = (assign_empty(person.first_name) || assign_empty(person.show_number)).charAt(0).toUpperCase();
  const color = person.box_bg_color || theme.primary;
  return (
    <View aria-hidden style={[theme.thumbnail_50x50, s.center, { backgroundColor: color }]}>
      <Text style={styles.letter}>{letter}</Text>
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
  const picture = <Image source={{ uri: personPicture(person) }} aria-hidden style={styles.portrait} />;
  return (
    <>
      <View style={[s.center, styles.cover, { backgroundColor: theme.primary }]}>
        {check_not_empty(person.image) ? (
          <Press label={`Picture of ${name}`} onPress={() => setOpen(true)}>
            {picture}
          </Press>
        ) : (
          picture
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
  const theme = useTheme();
  const [loading, setLoading] = useState(true);
  return (
    <View role="dialog" aria-label={title} style={[s.fill, styles.preview]}>
      <View style={[s.between, s.pad]}>
        <Text style={theme.cardTitle}>{title}</Text>
        <Press label="Close" onPress={onClose} style={[theme.modal_close_btn_circle, s.touch]}>
          <Icon name="remove" style={theme.modal_close_icon} />
        </Press>
      </View>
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
      <Button text="Close" onPress={onClose} style={theme.formButton} />
    </View>
  );
}

const styles = StyleSheet.create({
  // The band reaches to the edges of the page.
  cover: { margin: -space.large, marginBottom: 0, padding: space.huge },
  portrait: { width: 120, height: 120, borderRadius: 60, backgroundColor: '#f0f0f5' },
  name: { textAlign: 'center', color: '#3C485E', fontFamily: 'Roboto-Bold', fontSize: 22 },
  letter: { color: '#fff', fontFamily: 'Roboto-Medium', fontSize: 20 },
  preview: { backgroundColor: '#fff', paddingTop: space.huge },
});
