/*
 * Builds the colours and styles of each role from one shared description, next to spacing, layout
 * and font constants that are the same for all roles. Reading a role from `themes` runs `themeOf`,
 * which first makes the role's palette and then hands it to the builders that need it. The
 * builders return plain style objects, which are registered with StyleSheet, merged into one
 * object and kept for later reads. Role differences go through `by`, so a builder names a shared
 * value and only the roles that depart from it.
 */
import { Platform, StyleSheet, type ImageStyle, type TextStyle, type ViewStyle } from 'react-native';
import type { Role } from '../../../protocol/endpoint.ts';
import { divider, ink, surface } from './colors.ts';

/**
 * The builders check against this with `satisfies` instead of declaring it as their return type.
 * That catches a wrong style property yet keeps the exact keys, so a misspelt name on a theme is a
 * type error.
 */
type Styles = Record<string, ViewStyle | TextStyle | ImageStyle>;

/** Distances for margins, inner spacing and gaps, in points. */
export const space = { tiny: 4, small: 8, medium: 12, large: 16, huge: 24 };

/** Small layout styles to combine: `[s.row, s.gap, s.pad]`. */
export const s = StyleSheet.create({
  fill: { flex: 1 },
  shrink: { flexShrink: 1 },
  row: { flexDirection: 'row', alignItems: 'center' },
  between: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  wrap: { flexDirection: 'row', flexWrap: 'wrap' },
  center: { alignItems: 'center', justifyContent: 'center' },
  pad: { padding: space.large },
  gap: { gap: space.small },
  gapWide: { gap: space.large },
  card: {
    borderRadius: 12,
    backgroundColor: surface.card,
    boxShadow: '0px 1px 2px rgba(0, 0, 0, 0.08), 0px 2px 12px rgba(0, 0, 0, 0.04)',
  },
  /** The margins of a card that is a row of a list. */
  inList: { marginHorizontal: space.medium, marginTop: space.medium },
  centered: { textAlign: 'center' },
  /** The minimum size of anything pressable. */
  touch: { minWidth: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  /** Leaves room for the focus ring around a control without a frame, which stays in line with its neighbours. */
  focusRoom: { paddingHorizontal: space.small, marginHorizontal: -space.small },
  pressed: { opacity: 0.6 },
  /** On a wide window the content keeps a width that is pleasant to read. */
  column: { width: '100%', maxWidth: 720, alignSelf: 'center' },
});

/**
 * Stands for the admin role both in the palette and in `badge_main`, so a change here reaches
 * both.
 */
const purple = '#5145B3';

/** A browser shows text before its font has loaded, with serifs unless told otherwise. */
const family = (name: string) => (Platform.OS === 'web' ? `${name}, sans-serif` : name);

/** Each family is one weight: choose a family, never a `fontWeight`. */
export const font = { regular: family('Roboto-Regular'), medium: family('Roboto-Medium'), bold: family('Roboto-Bold') };
const { regular, medium, bold } = font;

/**
 * The defaults also apply when undefined is passed, which `plain` relies on: `plain(25)` hands on
 * no colour and still gets '#222'. The weight comes from the family, medium unless another is
 * given.
 */
const text = (fontSize: number, color = '#222', fontFamily = medium) => ({ fontSize, color, fontFamily });
/** An icon, or a text without emphasis. */
const plain = (fontSize: number, color?: string) => text(fontSize, color, regular);

/**
 * One argument makes a square: `size(50)` is 50 by 50, while `size(100, 40)` is a wide box.
 */
const size = (width: number, height = width) => ({ width, height });
/**
 * Half the width as radius rounds a square fully: 30 across gives a radius of 15.
 */
const circle = (across: number) => ({ ...size(across), borderRadius: across / 2 });
const ring = (across: number) => ({ ...s.center, ...circle(across), borderWidth: 0.5, borderColor: '#ccc' });

const frame = { borderWidth: 1, borderColor: '#E5E5E5', borderRadius: 5 };
/**
 * The base of single-line inputs and of pressable fields alike, which keeps them equally tall in a
 * form. It has a minimum height, not a fixed one, so larger text can stretch it. `as const` keeps
 * 'center' a literal; as a plain string it would fail the check against Styles.
 */
const field = {
  ...frame,
  minHeight: 48,
  paddingHorizontal: space.medium,
  justifyContent: 'center',
  backgroundColor: '#fff',
} as const;
/**
 * The border has the colour of the fill, so it adds a point on each side without showing as a
 * line. Callers spread this and add their own radius or padding.
 */
const filled = (color: string) => ({ backgroundColor: color, borderColor: color, borderWidth: 1 });
/**
 * The height is fixed, so a label that wraps does not make the button grow. `photoButton` spreads
 * `frame` after this, which adds a border and sets the radius again.
 */
const pressable = (height: number, backgroundColor: string, borderRadius = 5) => ({
  ...s.row,
  justifyContent: 'center' as const,
  gap: space.small,
  paddingHorizontal: space.large,
  height,
  backgroundColor,
  borderRadius,
});

/** The value that most roles share, unless the role has its own. */
type By = <T>(shared: T, own: Partial<Record<Role, T>>) => T;

/**
 * Colours that other styles are derived from, and that screens can read straight from the theme. A
 * role missing from the second argument gets the first: `paid_color` is purple for admin and
 * '#2ED573' for visitor.
 */
const palette = (by: By) => ({
  primary: by('#03a9f4', { admin: purple, visitor: '#33374E' }),
  primaryColor: by('#1CABF3', { admin: purple, visitor: '#33374E' }),
  statusBar: by('#1095D8', { admin: '#342c74', visitor: '#212332' }),
  tabHeaderColor: by('#03a9f4', { admin: purple, visitor: '#33374E' }),
  credit_color: '#50B24D',
  debit_color: '#FF1B43',
  paid_color: by('#2ED573', { admin: purple }),
  bright: '#FFF',
  loadingColors: [by('#7B64F8', { admin: '#3D3BEE', visitor: '#33374E' })],
  radioButtonNormal: by('#03a9f4', { admin: purple, visitor: '#7B64F8' }),
  radioButtonSelected: by('#03a9f4', { admin: purple, visitor: '#7B64F8' }),
  grayColor: '#72797F',
  unread_bg_color: '#edf2fa',
  selected_bg_color: '#D1F9C7',
});
/**
 * Derived from the function, so a colour added there is known to the builders at once.
 */
type Palette = ReturnType<typeof palette>;

const headers = (by: By, c: Palette) =>
  ({
    header: { ...s.row, minHeight: 56, paddingHorizontal: space.tiny, backgroundColor: c.primary },
    headerTitle: s.center,
    headerTitleText: { ...text(by(17, { admin: 18, visitor: 18 }), '#fff'), ...s.centered },
    icon: plain(22, '#FFF'),
  }) satisfies Styles;

/**
 * The shared value is not always that of the user role: descriptions are 'gray' by default and
 * '#72797F' for user. The thumbnail radius of 25 is half its width, which makes a circle, while
 * worker and vendor get a square with 0.
 */
const cards = (by: By, c: Palette) => {
  return {
    cardItem: {
      ...s.row,
      gap: space.medium,
      minHeight: 56,
      padding: space.medium,
      paddingHorizontal: space.large,
      borderBottomWidth: 1,
      borderColor: divider,
    },
    cardTitle: text(16, by('#3C485E', { admin: '#5a5a5a', visitor: '#5a5a5a' })),
    cardDescription: text(by(14, { admin: 12, visitor: 12 }), by('gray', { user: '#72797F' })),
    description: text(14, 'gray'),
    /** Whole sentences: the message of an alert, a help text. */
    paragraph: { ...plain(15, '#333336'), lineHeight: 22 },
    /** Small print: the note under a field, the names of a legend. */
    caption: text(12, ink.muted),
    cardLabel: text(14, '#5a5a5a'),
    card_next_icon: plain(18, '#7F7F94'),
    notification_desc: text(12, 'gray'),
    label_title: text(by(16, { admin: 14, visitor: 14 }), '#222'),
    main_title: text(16, '#3C485E', bold),
    moreTitle: text(14, c.primary),
    thumbnail_50x50: { ...size(50), borderRadius: by(25, { worker: 0, vendor: 0 }) },
  } satisfies Styles;
};

/**
 * Takes no palette: the colours here are fixed, apart from the radio label, which differs for
 * visitor.
 */
const forms = (by: By) => {
  const entry = plain(15, '#333336');
  // Text of several lines starts at the top on Android instead of being centred in the box.
  // `textMultiInput` sets `minHeight` after spreading this, because an earlier value would be
  // replaced by the 48 of `field`.
  const lines = { ...field, paddingVertical: space.medium, textAlignVertical: 'top' } as const;
  return {
    /** A field's value, its placeholder, and its icon. */
    entry,
    unset: { color: ink.muted },
    field_icon: plain(18, '#7F7F94'),
    placeholder: text(14, '#7F7F94'),
    textInputWrap: { gap: space.tiny },
    textLabel: text(14, '#333237', bold),
    textInput: { ...field, ...entry },
    textMultiInput: { ...lines, ...text(15, '#333', regular), minHeight: by(100, { visitor: 48 }) },
    ddInput: field,
    radioContainer: { ...s.row, gap: space.small, minHeight: 44 },
    radioLabel: text(14, by('#7F7F94', { visitor: '#7B64F8' })),
    date_picker_input: field,
    borderContainer: frame,
    member_notes_text: text(14, '#FA8072'),
    photoButton: { ...pressable(48, '#fff'), ...frame },
    photoButtonText: text(15, '#333237'),
  } satisfies Styles;
};

/**
 * Role differences arrive only through the primary colour, so sizes are equal in every role.
 */
const buttons = (c: Palette) => {
  const label = text(15, '#fff');
  return {
    buttonText: label,
    new_button: pressable(50, c.primary),
    formButton: pressable(60, c.primary, 0),
    formButtonText: label,
    modal_close_small_btn_circle: ring(30),
    modal_close_small_icon: plain(16, '#ccc'),
    spinner_design: { ...plain(16, c.primary), ...s.centered, width: 200 },
  } satisfies Styles;
};

/**
 * The count box is positioned absolutely, so it takes no room and lies over its parent. With a
 * minimum width of 20, a height of 20 and a radius of 10, it is a circle for a short number and a
 * pill for a longer one. `badge_main` sets its radius after `filled`, in normal flow.
 */
const dashboards = (by: By, c: Palette) =>
  ({
    dashboard_main_container: { flexDirection: 'row', gap: space.medium, marginBottom: space.medium },
    dashboard_container: { ...s.card, flex: 1, minHeight: 90 },
    dashboard_item: { ...s.center, gap: space.tiny, paddingHorizontal: space.tiny, paddingTop: 14, paddingBottom: 6 },
    dashboard_box_icon: plain(26, c.primary),
    dashboard_box_custom_icon: { ...size(31), tintColor: by(c.primary, { user: '#1CABF3' }) },
    society_box_custom_icon: size(50),
    dashboard_box_title: { ...text(13, '#3F4461'), ...s.centered, lineHeight: 16 },
    dashboard_box_number: plain(25, c.primary),
    dashboard_header_title: {
      ...s.row,
      ...s.gap,
      minHeight: 44,
      paddingHorizontal: space.medium,
      borderWidth: 0.8,
      borderColor: '#fafafa',
      borderRadius: 6,
    },
    dashboard_notification_box: {
      ...s.center,
      position: 'absolute',
      minWidth: 20,
      height: 20,
      paddingHorizontal: 6,
      backgroundColor: '#FF1B43',
      borderRadius: 10,
    },
    dashboard_notification_text: { ...plain(12, '#fff'), ...s.centered },
    get_started_box: { ...s.card, ...s.gapWide, padding: space.huge },
    shadow_container: { ...s.card, ...s.pad },
    badge_main: {
      ...filled(by(c.credit_color, { admin: purple })),
      paddingHorizontal: space.small,
      paddingVertical: 1,
      borderRadius: by(3, { worker: 5, vendor: 5 }),
    },
    badge_text_label: text(12, '#fff', regular),
    notify_text: text(14, '#fff'),
    document_badge_image: size(100, 40),
  }) satisfies Styles;

const units = (c: Palette) => {
  const cell = { ...plain(15, '#fff'), ...s.centered, padding: space.small };
  // The transparent border reserves the point that `active_choose_format` colours, so choosing a
  // format does not shift its content.
  const format = { ...s.center, height: 110, borderWidth: 1, borderColor: 'transparent', borderRadius: 5 };
  return {
    unit: { ...text(14, '#fff'), ...s.centered },
    unit_small_box: { ...text(10, '#fff', regular), ...s.centered },
    live_unit: { ...cell, ...filled('#1CABF3') },
    dead_unit: { ...cell, ...filled('#A9A9A9') },
    choose_format: format,
    active_choose_format: { ...format, borderColor: c.primaryColor },
  } satisfies Styles;
};

/**
 * The border and the text of a time box share one colour: that of credit for going in, that of
 * debit for going out.
 */
const gate = (c: Palette) => {
  const time = { paddingHorizontal: space.small, paddingVertical: space.tiny, borderWidth: 0.5, borderRadius: 3 };
  return {
    visitor_in_time_box: { ...time, borderColor: c.credit_color, color: c.credit_color },
    visitor_out_time_box: { ...time, borderColor: c.debit_color, color: c.debit_color },
    waiting_text: { ...text(22, '#5a5a5a', regular), ...s.centered },
  } satisfies Styles;
};

/**
 * Makes the three groups carry the same keys, so a list can switch group without changing the
 * names it reads. The glyph takes a text style, the two pictures take image styles.
 */
const vehicle = (icon: TextStyle, rickshaw_icon: ImageStyle, scooter_icon: ImageStyle) => ({
  icon,
  rickshaw_icon,
  scooter_icon,
});

/** Groups of groups: `theme.wings.active_box`. */
const nested = (by: By, c: Palette) => {
  // Worker and vendor get square pictures of 20 by 20, other roles flatter ones of 20 by 14.
  const inList = by(size(20, 14), { worker: size(20), vendor: size(20) });
  return {
    wings: {
      inactive_box: {
        ...s.center,
        paddingHorizontal: space.medium,
        borderWidth: 1,
        borderRadius: 5,
        borderColor: c.primaryColor,
        minWidth: 50,
        maxWidth: 160,
        minHeight: 44,
        maxHeight: 50,
      },
      active_box: { backgroundColor: c.primaryColor },
      active: text(18, '#fff'),
      inactive: plain(16, c.primaryColor),
    },
    ap: {
      floor: { backgroundColor: '#EFECF3' },
      unit_box: { width: 70, margin: space.tiny, boxShadow: '0px 1px 3px #cfcdd4' },
    },
    vehicle_list_icon: vehicle(plain(14, '#fff'), size(15), inList),
    vehicle_unit_icon: vehicle(plain(14, '#222'), size(15), inList),
    vehicle_st_unit_icon: vehicle(plain(20, '#333'), size(25, 18), size(25, 18)),
  } satisfies Record<string, Styles>;
};

/**
 * The palette has to exist before the builders run, since they copy its colours into their styles.
 * Nothing here follows later changes to it.
 */
function themeOf(role: Role) {
  // Only a missing value falls back, so 0 counts as a role's own: the thumbnail radius of worker
  // stays 0, where `||` would turn it into 25.
  const by: By = (shared, own) => own[role] ?? shared;
  const c = palette(by);
  // Names must be unique across the builders. When two define the same one, the later spread
  // silently replaces the whole earlier style.
  const flat = {
    ...headers(by, c),
    ...cards(by, c),
    ...forms(by),
    ...buttons(c),
    ...dashboards(by, c),
    ...units(c),
    ...gate(c),
  };
  // Kept apart from `flat` because these are one level deeper, and StyleSheet expects a single
  // level of named styles. `wings.active_box` holds only a background, so its frame and size have
  // to come from `inactive_box`.
  const groups = nested(by, c);
  // In a browser this turns them into CSS classes: faster, and a screen's own styles override them as on a phone.
  for (const styles of [flat, ...Object.values(groups)] as Styles[]) StyleSheet.create(styles);
  // The spreads copy references, so callers receive the very style objects that were registered
  // above. The palette is left out of that step because its entries are colours, not styles.
  return { ...c, ...flat, ...groups };
}
/**
 * One type serves every role, since roles differ in values and not in keys.
 */
export type Theme = ReturnType<typeof themeOf>;

/** Colours and styles by role, each made when first needed. A name means the same kind of element in every role. */
export const themes = new Proxy({} as Record<Role, Theme>, {
  // The first read of a role builds its theme and stores it on the target; later reads return that
  // same object. Styles therefore keep their identity between renders.
  get: (made, role: Role) => (made[role] ??= themeOf(role)),
});
