/*
 * Draws a named glyph from one of three icon sets, preferring Feather's outline where a Font
 * Awesome name has a counterpart. Icon looks the name up in a fixed table first; a hit changes
 * both the set and the name, a miss leaves both as given. Callers can therefore keep passing Font
 * Awesome names.
 */
import Feather from '@expo/vector-icons/Feather';
import FontAwesome from '@expo/vector-icons/FontAwesome';
import SimpleLineIcons from '@expo/vector-icons/SimpleLineIcons';
import type { StyleProp, TextStyle } from 'react-native';

const families = { Feather, FontAwesome, SimpleLineIcons };
export type IconFamily = keyof typeof families;

type Light = keyof typeof Feather.glyphMap;

/** Font Awesome names are drawn with Feather's thin icons where it has one, to match the tiles. */
const sameName: Light[] = [
  'bell',
  'briefcase',
  'calendar',
  'camera',
  'check',
  'chevron-down',
  'chevron-left',
  'chevron-right',
  'chevron-up',
  'credit-card',
  'download',
  'edit',
  'eye',
  'file-text',
  'filter',
  'key',
  'map-pin',
  'minus',
  'phone',
  'plus',
  'search',
  'sliders',
  'tag',
  'upload',
  'user',
  'user-plus',
  'users',
];
/**
 * Maps a Font Awesome name to the Feather glyph drawn for it. The undefined in the type makes
 * callers handle names without a counterpart.
 */
const lighter: Record<string, Light | undefined> = {
  ...Object.fromEntries(sameName.map(name => [name, name])),
  'angle-right': 'chevron-right',
  'arrows-alt': 'maximize',
  ban: 'slash',
  bars: 'menu',
  'ellipsis-v': 'more-vertical',
  envelope: 'mail',
  exchange: 'repeat',
  'eye-slash': 'eye-off',
  'file-text-o': 'file-text',
  history: 'clock',
  'map-marker': 'map-pin',
  pencil: 'edit-2',
  refresh: 'rotate-cw',
  remove: 'x',
  share: 'share-2',
  trash: 'trash-2',
  wrench: 'tool',
};

type IconProps = { family?: IconFamily; name?: string; style?: StyleProp<TextStyle> };

/** A glyph by the name that menus, records and the server use. */
export function Icon({ family = 'FontAwesome', name = '', style }: IconProps) {
  // A family other than FontAwesome skips the table, so its glyph is drawn exactly as asked.
  const light = family === 'FontAwesome' ? lighter[name] : undefined;
  // With 'trash', light is 'trash-2' and Feather draws it; a name outside the table stays with
  // FontAwesome.
  const Family = families[light ? 'Feather' : family];
  // The three sets accept different names, so no plain string fits the union; the cast lets it
  // through unchecked. Screen readers skip the glyph, so the control around it must carry the
  // label.
  return <Family name={(light ?? name) as never} style={style} aria-hidden />;
}
