import { Platform, StyleSheet, type ImageStyle, type TextStyle, type ViewStyle } from 'react-native';
import type { Role } from '../../protocol/endpoint.ts';
import { divider, ink, surface } from './colors.ts';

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
  pressed: { opacity: 0.6 },
  /** On a wide window the content keeps a width that is pleasant to read. */
  column: { width: '100%', maxWidth: 720, alignSelf: 'center' },
});

const purple = '#5145B3';
const notice = '#FA8072';

/** A browser shows text before its font has loaded, with serifs unless told otherwise. */
const family = (name: string) => (Platform.OS === 'web' ? `${name}, sans-serif` : name);

/** Each family is one weight: choose a family, never a `fontWeight`. */
export const font = { regular: family('Roboto-Regular'), medium: family('Roboto-Medium'), bold: family('Roboto-Bold') };
const { regular, medium, bold } = font;

const text = (fontSize: number, color = '#222', fontFamily = medium) => ({ fontSize, color, fontFamily });
/** An icon, or a text without emphasis. */
const plain = (fontSize: number, color?: string) => text(fontSize, color, regular);

const size = (width: number, height = width) => ({ width, height });
const circle = (across: number) => ({ ...size(across), borderRadius: across / 2 });
const ring = (across: number) => ({ ...s.center, ...circle(across), borderWidth: 0.5, borderColor: '#ccc' });
const topRight = { position: 'absolute', top: 0, right: 0 } as const;

const frame = { borderWidth: 1, borderColor: '#E5E5E5', borderRadius: 5 };
const field = {
  ...frame,
  minHeight: 48,
  paddingHorizontal: space.medium,
  justifyContent: 'center',
  backgroundColor: '#fff',
} as const;
const filled = (color: string) => ({ backgroundColor: color, borderColor: color, borderWidth: 1 });
const pressable = (height: number, backgroundColor: string, borderRadius = 5) => ({
  ...s.row,
  justifyContent: 'center' as const,
  gap: space.small,
  paddingHorizontal: space.large,
  height,
  backgroundColor,
  borderRadius,
});
const band = (backgroundColor: string) => ({ ...s.pad, gap: space.medium, backgroundColor });

/** The value that most roles share, unless the role has its own. */
type By = <T>(shared: T, own: Partial<Record<Role, T>>) => T;

const palette = (by: By) => ({
  primary: by('#03a9f4', { admin: purple, visitor: '#33374E' }),
  primaryColor: by('#1CABF3', { admin: purple, visitor: '#33374E' }),
  statusBar: by('#1095D8', { admin: '#342c74', visitor: '#212332' }),
  tabHeaderColor: by('#03a9f4', { admin: purple, visitor: '#33374E' }),
  tab_bg_color: by('#03a9f4', { admin: purple, visitor: '#33374E' }),
  tab_active_bg_color: by('#03a9f4', { admin: purple, visitor: '#33374E' }),
  credit_color: '#50B24D',
  debit_color: '#FF1B43',
  danger: '#FF1B43',
  paid_color: by('#2ED573', { admin: purple }),
  bright: '#FFF',
  dark: '#000',
  default: '#D7DADB',
  loading: by('#7B64F8', { admin: '#3D3BEE' }),
  loadingColors: [by('#7B64F8', { admin: '#3D3BEE', visitor: '#33374E' })],
  loadingBackground: '#FFF',
  spinner_overlay: 'rgba(0, 0, 0, 0)',
  radioButtonNormal: by('#03a9f4', { admin: purple, visitor: '#7B64F8' }),
  radioButtonSelected: by('#03a9f4', { admin: purple, visitor: '#7B64F8' }),
  linearGradientColors: ['#FFF', '#FFF', '#FFF'] as const,
  st_total_bg_color: '#fff',
  title_color: '#222',
  desc_color: 'gray',
  text_color: 'gray',
  grayColor: '#72797F',
  unread_bg_color: '#edf2fa',
  read_bg_color: '#fff',
  Font_Arimo: 'Arimo-Regular',
});
type Palette = ReturnType<typeof palette>;

const headers = (by: By, c: Palette) =>
  ({
    header: { ...s.row, minHeight: 56, paddingHorizontal: space.tiny, backgroundColor: c.primary },
    headerTitle: s.center,
    headerTitleText: { ...text(by(17, { admin: 18, visitor: 18 }), '#fff'), ...s.centered },
    icon: plain(22, '#FFF'),
    arrowicon: plain(20, '#000'),
    collection_header: band(c.primaryColor),
    just_wing_header: { height: 120, justifyContent: 'center' },
    linearGradient: { flex: 1, paddingBottom: 80 },
    menuStyle: {},
    menuTriggerStyle: s.touch,
    menuOptionsStyle: { width: 300 },
  }) satisfies Styles;

const cards = (by: By, c: Palette) => {
  const row = { ...s.row, gap: space.medium, minHeight: 56, padding: space.medium, paddingHorizontal: space.large };
  const pair = text(by(16, { visitor: 14 }), '#3C485E');
  return {
    card: { ...s.pad, gap: space.tiny },
    cardItem: { ...row, borderBottomWidth: 1, borderColor: divider },
    cardItem_no_border: row,
    cardTitle: text(16, by('#3C485E', { admin: '#5a5a5a', visitor: '#5a5a5a' })),
    cardDescription: text(by(14, { admin: 12, visitor: 12 }), by('gray', { user: '#72797F' })),
    description: text(14, 'gray'),
    /** Whole sentences: the message of an alert, a help text. */
    paragraph: { ...plain(15, '#333336'), lineHeight: 22 },
    /** Small print: the note under a field, the names of a legend. */
    caption: text(12, ink.muted),
    cardLabel: text(14, '#5a5a5a'),
    cardTag: { ...text(14, '#fff'), ...s.centered, paddingHorizontal: space.small, paddingVertical: space.tiny },
    card_next_icon: plain(18, '#7F7F94'),
    textGray: text(14, '#B0B1B2'),
    notification_desc: text(12, 'gray'),
    label_title: text(by(16, { admin: 14, visitor: 14 }), '#222'),
    label_desc: text(by(15, { admin: 14, visitor: 14 }), 'gray', by(regular, { admin: medium, user: medium })),
    label_title_new: text(14, 'gray'),
    main_title: text(16, '#3C485E', bold),
    row_group: {
      ...s.between,
      gap: space.large,
      paddingVertical: space.medium,
      borderBottomWidth: 1,
      borderColor: divider,
    },
    row_item: { flex: 1, gap: space.tiny },
    row_item_box: { flex: 1, padding: space.small },
    row_item_title: pair,
    row_item_value: pair,
    bill_item: { ...s.between, gap: space.medium, paddingVertical: space.medium },
    bill_item_title: text(22, '#5a5a5a', regular),
    moreTitle: text(14, c.primary),
    moreContainer: { minHeight: 44, paddingHorizontal: space.large, alignItems: 'flex-end', justifyContent: 'center' },
    overflow_lists: s.fill,
    /** Keeps the last row of a list clear of the floating add button. */
    extra_margin: { marginBottom: 80 },
    footer: { ...s.row, height: 70, paddingHorizontal: space.small, backgroundColor: '#f0f0f0' },
    footerBtn: { ...s.touch, flex: 1, backgroundColor: '#f0f0f0' },
  } satisfies Styles;
};

const forms = (by: By, c: Palette) => {
  const entry = plain(15, '#333336');
  const lines = { ...field, paddingVertical: space.medium, textAlignVertical: 'top' } as const;
  return {
    Form_Padding: { ...s.pad, gap: space.large },
    /** A field's value, its placeholder, and its icon. */
    entry,
    unset: { color: ink.muted },
    field_icon: plain(18, '#7F7F94'),
    input: { borderBottomWidth: 1, borderColor: '#E0E6F0' },
    inputText: text(14, by('#7F7F94', { admin: '#222' })),
    inputDescText: text(14),
    labelText: text(14, 'gray'),
    placeholder: text(14, '#7F7F94'),
    textInputWrap: { gap: space.tiny },
    textInputWrap2: { flex: 1, gap: space.tiny },
    textLabel: text(14, '#333237'),
    textInput: { ...field, ...entry },
    textMultiInput: { ...lines, ...text(15, '#333', regular), minHeight: by(100, { visitor: 48 }) },
    todo_textMultiInput: { ...lines, ...text(15, '#333', regular), minHeight: 100 },
    ddInput: field,
    dropdown: { height: 44 },
    radioContainer: { ...s.row, gap: space.small, minHeight: 44 },
    radioLabel: text(14, by('#7F7F94', { visitor: '#7B64F8' })),
    date_picker_input: field,
    date_picker_text: { ...text(14), textAlign: 'left' },
    dateInputContainer: { ...field, paddingLeft: 40 },
    dateIcon: { position: 'absolute', left: space.medium },
    dateInput: { borderWidth: 0 },
    borderContainer: frame,
    autocompleteContainer: { zIndex: 1 },
    required_field: { color: '#FF1B43' },
    help_text: { ...text(10, by(c.primary, { admin: '#7F7F94' }), regular), ...s.centered },
    pg_help_text: { ...text(12, '#7F7F94', regular), textAlign: 'justify' },
    notice_text: text(by(10, { visitor: 12 }), notice, by(medium, { admin: regular })),
    notice: plain(10, c.danger),
    member_notes_text: text(14, notice),
    bill_penalty_notice_text: text(14, notice, regular),
    photoButton: { ...pressable(60, '#fff', 0), borderWidth: 1, borderColor: '#E5E5E5' },
    photoButtonText: text(15, '#333237'),
  } satisfies Styles;
};

const buttons = (by: By, c: Palette) => {
  const label = text(15, '#fff');
  return {
    button: {
      ...pressable(by(50, { admin: 40 }), c.primary, by(5, { admin: 30, visitor: 30 })),
      ...by<ViewStyle>({}, { admin: { width: 200, alignSelf: 'center' } }),
    },
    buttonText: label,
    new_button: pressable(50, c.primary),
    react_button: pressable(50, c.primary),
    visitor_action_button: pressable(50, c.primary),
    send_communication_button: pressable(50, by('#03a9f4', { admin: purple, visitor: purple })),
    formButton: pressable(60, c.primary, 0),
    formButtonText: label,
    activate_formButton: pressable(30, '#1CC83E'),
    deactivate_formButton: pressable(30, '#FF1B43'),
    miniButton: pressable(20, c.primary),
    bill_btn_circle: { ...s.center, ...circle(40), backgroundColor: '#fff' },
    bill_icon_circle: plain(18, c.primary),
    staff_btn_circle: ring(70),
    qr_code_btn_circle: ring(50),
    modal_close_btn_circle: ring(40),
    modal_close_icon: plain(24, '#ccc'),
    modal_close_small_btn_circle: ring(30),
    modal_close_small_icon: plain(16, '#ccc'),
    modalCloseButton: { ...s.center, ...circle(25), borderWidth: 1, borderColor: '#000' },
    spinner_design: { ...plain(16, c.primary), ...s.centered, width: 200 },
  } satisfies Styles;
};

const summaries = (by: By, c: Palette) => {
  const figure = by('#fff', { admin: '#222', user: '#222' });
  return {
    filter_container: band(c.primary),
    bills_filter_container: band(by('#03a9f4', { admin: purple, visitor: purple })),
    date_filter_container: { ...s.row, ...s.gap, ...s.pad, borderBottomWidth: 1, borderColor: '#ddd' },
    st_filter_container: { ...s.row, ...s.gap, height: 60, paddingHorizontal: space.large },
    st_main_container: s.pad,
    st_container: {
      ...s.card,
      ...s.gap,
      padding: space.medium,
      backgroundColor: c.st_total_bg_color,
      borderRadius: by(5, { admin: 0, visitor: 0 }),
    },
    st_box_item: { ...s.center, flex: 1, padding: space.small, borderWidth: 1, borderColor: '#ddd', borderRadius: 2 },
    top_box_item: { ...s.center, flex: 1, padding: space.small },
    old_top_box_item: { ...s.center, flex: 1, height: 80, backgroundColor: '#fff' },
    bill_box_title: { ...plain(10, '#fff'), ...s.centered },
    bill_box_value: { ...text(by(12, { admin: 13 }), '#fff', bold), ...s.centered },
    bill_box_icon: plain(13, '#fff'),
    wallet_box_icon: plain(16, '#3F4461'),
    ob_box_title: text(12, figure),
    ob_box_value: text(16, figure),
    bill_collection_modal: { ...s.pad, ...s.gapWide },
    menu_sub_item_padding: { paddingLeft: space.huge },
  } satisfies Styles;
};

const dashboards = (by: By, c: Palette) =>
  ({
    dashboard_main_container: { flexDirection: 'row', gap: space.medium, marginBottom: space.medium },
    dashboard_container: { ...s.card, flex: 1, minHeight: 90 },
    dashboard_item: { ...s.center, gap: space.tiny, paddingHorizontal: space.tiny, paddingTop: 14, paddingBottom: 6 },
    dashboard_box_icon: plain(30, c.primary),
    dashboard_box_custom_icon: { ...size(35), tintColor: by(c.primary, { user: '#1CABF3' }) },
    society_box_custom_icon: size(50),
    dashboard_footer_custom_icon: size(20),
    dashboard_box_title: { ...text(12, '#3F4461'), ...s.centered, lineHeight: 15 },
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
    dashboard_notification_block: { ...s.card, ...s.pad, ...s.gap, borderWidth: 0.5, borderColor: '#222' },
    dashboard_notification_box: {
      ...s.center,
      ...topRight,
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
    visitor_badge_image: by<ImageStyle>({ ...topRight, ...size(100, 40) }, { visitor: size(70, 40) }),
    document_badge_image: size(100, 40),
  }) satisfies Styles;

const units = (c: Palette) => {
  const cell = { ...plain(15, '#fff'), ...s.centered, padding: space.small };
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

const pictures = (by: By, c: Palette) =>
  ({
    thumbnail_50x50: { ...size(50), borderRadius: by(25, { worker: 0, vendor: 0 }) },
    thumbnail_image: { ...size(100, 150), borderWidth: 5, borderColor: '#fff', borderRadius: 5 },
    collection_thumbnail: circle(75),
    wallet_profile_thumbnail: circle(75),
    visiter_thumbnail: circle(75),
    member_details_thumbail_render: circle(200),
    apartment_profile_pic: size(200),
    apartment_thumbnail: size(200),
    profile_thumbnail: by(circle(100), { admin: { ...size(100), borderRadius: 5 }, user: circle(120) }),
    admin_thumbnail_profile_letter: { ...s.center, ...circle(50), backgroundColor: c.primary },
    photo: { ...s.wrap, ...s.gap },
    photoItem: { width: '31%', backgroundColor: '#f4f4f4', borderRadius: 5 },
    photoIcon: { width: '100%', height: 100, borderRadius: 5 },
    photoDelete: { ...s.center, ...size(30), position: 'absolute', right: 0, bottom: 0, backgroundColor: '#fff' },
    photoDeleteIcon: plain(20, '#FF0000'),
  }) satisfies Styles;

const gate = (c: Palette) => {
  const time = { paddingHorizontal: space.small, paddingVertical: space.tiny, borderWidth: 0.5, borderRadius: 3 };
  return {
    visitor_in_time_box: { ...time, borderColor: c.credit_color },
    visitor_out_time_box: { ...time, borderColor: c.debit_color },
    visitor_list_ban_icon: { ...plain(30, '#FF1B43'), position: 'absolute' },
    waiting_text: { ...text(22, '#5a5a5a', regular), ...s.centered },
    qr_container: { flex: 1, backgroundColor: '#FFF' },
    qr_camera: { position: 'absolute', width: '100%', height: '100%' },
  } satisfies Styles;
};

const vehicle = (icon: TextStyle, rickshaw_icon: ImageStyle, scooter_icon: ImageStyle) => ({
  icon,
  rickshaw_icon,
  scooter_icon,
});

/** Groups of groups: `theme.wings.active_box`. */
const nested = (by: By, c: Palette) => {
  const inList = by(size(20, 14), { worker: size(20), vendor: size(20) });
  const atVisitor = by([size(25, 18), size(30, 18)], {
    worker: [size(25), size(30)],
    vendor: [size(25), size(30)],
  });
  const wing = { ...s.center, ...filled(c.primaryColor), paddingHorizontal: space.medium, borderRadius: 5 };
  return {
    wings: {
      active_box: { ...wing, minWidth: 70, maxWidth: 160, minHeight: 70, maxHeight: 120 },
      inactive_box: {
        ...wing,
        backgroundColor: 'transparent',
        minWidth: 50,
        maxWidth: 160,
        minHeight: 44,
        maxHeight: 50,
      },
      active: text(18, '#fff'),
      inactive: plain(16, c.primaryColor),
    },
    floor_number: {
      active: s.center,
      inactive: s.center,
      floor_text_active: plain(12, '#fff'),
      number_text_active: plain(16, '#fff'),
      floor_text_inactive: plain(10, c.primaryColor),
      number_text_inactive: plain(14, c.primaryColor),
    },
    ap: {
      floor: { backgroundColor: '#EFECF3' },
      unit_box: { width: 70, margin: space.tiny, boxShadow: '0px 1px 3px #cfcdd4' },
    },
    thumbnail: {
      container: { ...s.wrap, ...s.gap },
      itemContainer: { width: '20%' },
      item: { ...s.center, ...size(75), ...filled('lightgray') },
      round: by<ImageStyle>(circle(75), { visitor: { borderRadius: 37.5 } }),
      gatekeeper_profile: size(75),
    },
    profile_item: {
      container: { ...s.wrap, borderBottomWidth: 1, borderColor: divider },
      itemContainer: { width: '33.33%' },
      item: { ...s.center, ...plain(16), height: 70, borderLeftWidth: 1, borderColor: divider },
    },
    payment_list: {
      row: { ...s.between, paddingVertical: space.small },
      left_item: text(12, 'gray'),
      right_item: text(14),
    },
    chatBox: {
      content: { ...text(14, '#3C485E'), textAlign: 'justify' },
      rightContent: { ...text(12, 'gray'), textAlign: 'right' },
    },
    section_selection: {
      selectToggle: field,
      separator: { height: 0 },
      selectedItem: { backgroundColor: '#D1F9C7', color: '#222' },
      item: plain(12, '#ccc'),
    },
    vehicle_list_icon: vehicle(plain(14, '#fff'), size(15), inList),
    vehicle_unit_icon: vehicle(plain(14, '#222'), size(15), inList),
    vehicle_visitor_icon: vehicle(plain(18, '#fff'), atVisitor[0], atVisitor[1]),
    vehicle_st_icon: vehicle(plain(20, by('#333', { visitor: '#fff' })), size(25, 18), size(25, 18)),
    vehicle_st_unit_icon: vehicle(plain(20, '#333'), size(25, 18), size(25, 18)),
  } satisfies Record<string, Styles>;
};

function themeOf(role: Role) {
  const by: By = (shared, own) => own[role] ?? shared;
  const c = palette(by);
  const flat = {
    ...headers(by, c),
    ...cards(by, c),
    ...forms(by, c),
    ...buttons(by, c),
    ...summaries(by, c),
    ...dashboards(by, c),
    ...units(c),
    ...pictures(by, c),
    ...gate(c),
  };
  const groups = nested(by, c);
  // In a browser this turns them into CSS classes: faster, and a screen's own styles override them as on a phone.
  for (const styles of [flat, ...Object.values(groups)] as Styles[]) StyleSheet.create(styles);
  return { ...c, ...flat, ...groups };
}
export type Theme = ReturnType<typeof themeOf>;

/** Colours and styles by role, each made when first needed. A name means the same kind of element in every role. */
export const themes = new Proxy({} as Record<Role, Theme>, {
  get: (made, role: Role) => (made[role] ??= themeOf(role)),
});
