import { useEffect, useRef, useState, type ReactNode } from 'react';
import { ActivityIndicator, Image, ScrollView, StatusBar, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { ApiResponse } from '../../../protocol/endpoint.ts';
import backgroundPicture from '../../assets/background-img.jpg';
import { useScrollFocus } from '../../platform/focus-scope';
import { needsReloadButton, pullToRefresh } from '../../platform/refresh';
import { useNavigation } from '../navigation/navigation.tsx';
import { showFailure, type Load } from '../requests/loading.ts';
import { ink, surface } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { RoleProvider, useRole, useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { forgetTap } from './double-taps.ts';
import { Button, Held, IconButton, Loading, Press } from './press.tsx';

const fills = { plain: surface.card, soft: surface.page, shaded: surface.shaded, picture: undefined };

export type FrameProps = {
  title: string;
  /** The screen's data. The frame shows its failures and offers to reload it. */
  load?: Load<ApiResponse>;
  /** The title of the alert about a failed load: `title` unless given. */
  alertTitle?: string;
  /** The screen holds unsaved input, so reloading is not offered. */
  isForm?: boolean;
  /** The left button: the back button by default, none for null. */
  left?: ReactNode;
  /** Replaces going back one screen. */
  onBack?: () => void;
  /** The screen's actions. */
  right?: ReactNode;
  /** Makes the title a button. */
  onTitle?: () => void;
  /** Uses the header colours of the person's own screens in every role app. */
  simple?: boolean;
  background?: keyof typeof fills;
  /** Covers the screen with a spinner. Only the back button still works. */
  busy?: boolean;
  /** Its content is being saved, and takes no changes meanwhile. */
  saving?: boolean;
  footer?: ReactNode;
  children?: ReactNode;
};

/** The base of every screen: header, background, content and footer. */
export function Frame({ background = 'plain', simple, busy, saving, footer, children, ...header }: FrameProps) {
  const role = useRole();
  const { left, right, bottom } = useSafeAreaInsets();
  useFailureAlert(header.alertTitle ?? header.title, header.load);
  return (
    <View style={[s.fill, styles.window]}>
      <RoleProvider role={simple ? 'user' : role}>
        <Header {...header} right={!busy && header.right} />
      </RoleProvider>
      <View style={[s.fill, { paddingLeft: left, paddingRight: right }]}>
        <View role="main" style={[s.fill, s.column, styles.sheet, { backgroundColor: fills[background] }]}>
          {background === 'picture' && <Image source={backgroundPicture} aria-hidden style={styles.picture} />}
          <Held when={saving || busy} style={s.fill}>
            {children}
          </Held>
          {footer}
          <View pointerEvents="none" style={{ height: bottom }} />
          {busy && (
            <View style={[StyleSheet.absoluteFill, styles.veil]}>
              <Loading />
            </View>
          )}
        </View>
      </View>
    </View>
  );
}

function Header({ title, load, isForm, left, onBack, right, onTitle }: FrameProps) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const canReload = needsReloadButton && !isForm && load;
  // The left side is as wide as the buttons on the right, which centres the title. A long title takes that room back.
  const [measured, setMeasured] = useState<number>();
  const rightWidth = measured ?? [canReload, right].filter(Boolean).length * s.touch.minWidth;
  return (
    <View style={{ zIndex: 1, backgroundColor: theme.primary }}>
      <StatusBar barStyle="light-content" />
      <View style={{ height: insets.top, backgroundColor: theme.statusBar }} />
      <View style={{ paddingLeft: insets.left, paddingRight: insets.right }}>
        <View role="banner" style={[theme.header, s.column]}>
          <View style={styles.side}>{left === undefined ? <BackButton onPress={onBack} /> : left}</View>
          <View style={[styles.balance, { width: Math.max(0, rightWidth - s.touch.minWidth) }]} />
          <Title text={title} onPress={onTitle} />
          <View
            style={styles.side}
            onLayout={({ nativeEvent: { layout } }) => layout.width && setMeasured(layout.width)}
          >
            {canReload && <Reload load={load} />}
            {right}
          </View>
        </View>
      </View>
    </View>
  );
}

function Reload({ load }: { load: Load<ApiResponse> }) {
  const theme = useTheme();
  return (
    <Press label="Reload" onPress={load.reload} style={s.touch}>
      {load.loading && load.response ? (
        <ActivityIndicator color={theme.bright} />
      ) : (
        <Icon name="refresh" style={[theme.icon, styles.reload]} />
      )}
    </Press>
  );
}

/** Spread on the heading that names the screen. */
export const screenHeading = { role: 'heading', 'aria-level': 1 } as const;

/** A longer one would lose its end, by which the names of societies and wings differ. */
const longTitle = 20;

function Title({ text, onPress }: { text: string; onPress?: () => void }) {
  const theme = useTheme();
  const heading = (
    <Text
      {...(text && screenHeading)}
      numberOfLines={2}
      style={[theme.headerTitleText, s.shrink, text.length > longTitle && styles.longTitle]}
    >
      {text}
    </Text>
  );
  if (!onPress) return <View style={[theme.headerTitle, styles.title]}>{heading}</View>;
  return (
    <View style={[theme.headerTitle, styles.title]}>
      <Press
        onPress={onPress}
        label={`${text}, my properties`}
        style={[theme.dashboard_header_title, styles.titleButton]}
      >
        {heading}
        <Icon name="chevron-down" style={styles.mark} />
      </Press>
    </View>
  );
}

function BackButton({ onPress }: { onPress?: () => void }) {
  const { goBack } = useNavigation();
  function press() {
    // Whoever taps it twice wants to go back twice.
    forgetTap();
    (onPress ?? goBack)();
  }
  return <IconButton icon="chevron-left" label="Back" onPress={press} />;
}

/** Opens the side bar, as a screen's `left`. */
export function DrawerButton() {
  const { toggleDrawer } = useNavigation();
  return <IconButton icon="bars" label="Menu" onPress={toggleDrawer} />;
}

/** Shows each failure of a load once, in an alert with the screen's title. */
export function useFailureAlert(title: string, load?: Load<ApiResponse>) {
  const shown = useRef<unknown>(undefined);
  const failure = load?.failure;
  useEffect(() => {
    if (failure && failure !== shown.current) void showFailure(title, failure);
    shown.current = failure;
  }, [failure, title]);
}

type WithData<Result> = Result & Required<Pick<Result, 'data' & keyof Result>>;

/** A screen that scrolls, such as a form or a menu. Its content appears once `load` has a response. */
export function Page<Result extends ApiResponse>({
  load,
  waitText,
  children,
  ...frame
}: Omit<FrameProps, 'load' | 'children'> & {
  load?: Load<Result>;
  waitText?: string;
  /** A function is not called for a response whose `data` is missing: the page then shows as empty. */
  children: ReactNode | ((response: WithData<Result>) => ReactNode);
}) {
  const content = () => {
    if (typeof children !== 'function') return children;
    const response = load?.response;
    if (response && 'data' in response && response.data === undefined)
      return <Empty text={response.message || 'There is nothing to show.'} />;
    return response && children(response as WithData<Result>);
  };
  return (
    <Frame {...frame} load={load}>
      {load && !load.response ? (
        <Waiting load={load} text={waitText} />
      ) : (
        <Scroll load={frame.isForm ? undefined : load}>{content()}</Scroll>
      )}
    </Frame>
  );
}

/** The `refreshControl` of a scroll view: pulling down reloads. */
export function usePullToRefresh(load?: Load<ApiResponse>) {
  const colors = useTheme().loadingColors;
  return load && pullToRefresh({ refreshing: load.loading, onRefresh: load.reload, colors });
}

/** Content below a header that scrolls. */
export function Scroll({ load, children }: { load?: Load<ApiResponse>; children: ReactNode }) {
  return (
    <ScrollView
      ref={useScrollFocus()}
      style={s.fill}
      contentContainerStyle={styles.page}
      keyboardShouldPersistTaps="handled"
      refreshControl={usePullToRefresh(load)}
    >
      {children}
    </ScrollView>
  );
}

/** A spinner while loading; the error and "Try again" after a failure. */
export const Waiting = ({ load, text }: { load: Load<ApiResponse>; text?: string }) =>
  load.failure && !load.loading ? (
    <Empty icon="alert-circle" text={load.failure.message}>
      <Button text="Try again" onPress={load.reload} />
    </Empty>
  ) : (
    <Loading text={text} />
  );

type EmptyProps = { text?: string; icon?: 'file-text' | 'alert-circle'; children?: ReactNode };

/** What a list says when it has nothing to show. */
export function Empty({ text, icon = 'file-text', children }: EmptyProps) {
  const theme = useTheme();
  if (!text) return children;
  return (
    <View style={[s.center, s.gapWide, styles.empty]}>
      <Icon family="Feather" name={icon} style={styles.emptyIcon} />
      <Text style={[theme.description, styles.emptyText]}>{text}</Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  window: { backgroundColor: surface.shaded },
  sheet: { boxShadow: '0px 0px 0px 1px #E5E5EC' },
  picture: { position: 'absolute', width: '100%', height: '100%' },
  veil: { backgroundColor: 'rgba(255, 255, 255, 0.7)' },
  reload: { fontSize: 18 },
  side: { minWidth: s.touch.minWidth, minHeight: s.touch.minHeight, flexDirection: 'row', alignItems: 'center' },
  balance: { flexShrink: 10_000 },
  title: { flexGrow: 1, flexShrink: 1 },
  titleButton: { maxWidth: '100%', minHeight: 40, gap: space.tiny, paddingHorizontal: space.small },
  longTitle: { fontSize: 14, lineHeight: 17 },
  mark: { color: '#fff', fontSize: 16 },
  page: { flexGrow: 1, padding: space.large, gap: space.large },
  empty: { padding: space.huge, paddingTop: 100 },
  emptyIcon: { fontSize: 50, color: '#C4C6D0' },
  emptyText: { color: ink.muted, maxWidth: 320, lineHeight: 20, textAlign: 'center' },
});
