import Feather from '@expo/vector-icons/Feather';
import FontAwesome from '@expo/vector-icons/FontAwesome';
import SimpleLineIcons from '@expo/vector-icons/SimpleLineIcons';
import type { StyleProp, TextStyle } from 'react-native';

const families = { Feather, FontAwesome, SimpleLineIcons };
export type IconFamily = keyof typeof families;

/** A glyph by the name that menus, records and the server use. */
export function Icon({
  family = 'FontAwesome',
  name,
  style,
}: {
  family?: IconFamily;
  name?: string;
  style?: StyleProp<TextStyle>;
}) {
  const Family = families[family];
  return <Family name={name as never} style={style} aria-hidden />;
}
