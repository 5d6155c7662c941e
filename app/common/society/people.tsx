import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { USER_PROFILE_PICTURE_URL } from '../../../protocol/pictures.ts';
import { VISITOR_IMAGE_URL } from '../../../protocol/security/visitors.ts';
import { assign_empty, fileAt, fullName, phoneNumber, same } from '../../../protocol/values.ts';
import { call } from '../../platform/phone.ts';
import { Cover } from '../blocks/details.tsx';
import { Picture } from '../blocks/picture.tsx';
import { IconButton } from '../blocks/press.tsx';
import { useTheme } from '../theme/role.tsx';
import { font, s } from '../theme/theme.ts';

export type PersonLike = {
  first_name?: string | null;
  last_name?: string | null;
  image?: string | null;
  /** The unit's number stands in for a missing name. */
  show_number?: string | number | null;
  box_bg_color?: string | null;
  /** 1: the picture was taken at the gate, and is in the visitors' folder. */
  is_visitor?: number | string;
};

/** The address of a person's picture, if they have one. */
export const personPicture = ({ image, is_visitor }: PersonLike, size: 'thumbnail/' | '' = 'thumbnail/') =>
  fileAt(same(is_visitor, 1) ? VISITOR_IMAGE_URL : USER_PROFILE_PICTURE_URL + size, image);

/** The fallback of a person's `Picture`: the first letter of their name on their colour. */
export function Initial({ person, fontSize = 20 }: { person: PersonLike; fontSize?: number }) {
  const theme = useTheme();
  const [letter = ''] = assign_empty(person.first_name).trim() || assign_empty(person.show_number);
  return (
    <View style={[StyleSheet.absoluteFill, s.center, { backgroundColor: person.box_bg_color || theme.primary }]}>
      <Text style={[styles.letter, { fontSize }]}>{letter.toUpperCase()}</Text>
    </View>
  );
}

/** A person's small round picture, or their initial. */
export function Avatar({ person }: { person: PersonLike }) {
  const theme = useTheme();
  return <Picture uri={personPicture(person)} fallback={<Initial person={person} />} style={theme.thumbnail_50x50} />;
}

export const PersonCover = ({ person, children }: { person: PersonLike; children?: ReactNode }) => (
  <Cover
    round
    title={fullName(person)}
    picture={personPicture(person)}
    fullPicture={personPicture(person, '')}
    fallback={<Initial person={person} fontSize={44} />}
  >
    {children}
  </Cover>
);

type CallProps = { person: PersonLike & { country_code_1?: string; contact?: string | null }; color?: string };

/** Calls a person. Not shown without a number. */
export function CallButton({ person, color }: CallProps) {
  const theme = useTheme();
  const number = phoneNumber(person.contact, person.country_code_1);
  if (!number) return null;
  return (
    <IconButton
      icon="phone"
      label={`Call ${fullName(person)}`}
      color={color ?? theme.primary}
      onPress={() => void call(number)}
    />
  );
}

const styles = StyleSheet.create({ letter: { color: '#fff', fontFamily: font.medium } });
