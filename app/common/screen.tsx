import { useEffect, useRef, type ReactNode } from 'react';
import { ActivityIndicator, Image, ScrollView, StatusBar, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { ApiResponse } from '../../protocol/endpoint.ts';
import backgroundPicture from '../assets/background-img.jpg';
import { needsReloadButton, pullToRefresh } from '../platform/refresh';
import { Icon } from './icon.tsx';
import { showFailure, type Load } from './loading.ts';
import { useNavigation } from './navigation.tsx';
import { Button, IconButton, Loading, Press } from './press.tsx';
import { useTheme } from './role.tsx';
import { s, space, themes } from './theme.ts';

export type FrameProps = {
  title: string;
  /** What the screen shows of the server's data: its failures are told here, and it can be asked for again. */
  load?: Load<ApiResponse>;
  /** The left button: goes back one screen unless said; null leaves the place empty. */
  left?: ReactNode;
  /** Where the back button leads elsewhere than one screen back. */
  onBack?: () => void;
  /** The screen's actions. */
  right?: ReactNode;
  /** A tap on the title, which then carries a mark for it. */
  onTitle?: () => void;
  /** The header of the person's own screens, whatever role app the screen stands in. */
  simple?: boolean;
  ground?: 'plain' | 'soft' | 'role' | 'picture';
  /** A change is under way: a spinner lies over the screen, which takes no taps but the way back. */
  busy?: boolean;
  footer?: ReactNode;
  children?: ReactNode;
};

/** Every screen: its header, its ground, and what the screen puts on it. */
export function Frame({ ground = 'plain', busy, footer, children, ...header }: FrameProps) {
  const theme = useTheme();
  const { left, right, bottom } = useSafeAreaInsets();
  useFailureAlert(header.title, header.load);
  const grounds = { plain: theme.bright, soft: '#FAFAFA', role: theme.primary, picture: undefined };
  return (
    <View style={[s.fill, styles.window]}>
      <Header {...header} right={!busy && header.right} />
      <View style={[s.fill, { paddingLeft: left, paddingRight: right }]}>
        <View style={[s.fill, s.column, styles.sheet, { backgroundColor: grounds[ground] }]}>
          {ground === 'picture' && <Image source={backgroundPicture} aria-hidden style={styles.picture} />}
          <View style={s.fill}>{children}</View>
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

function Header({ title, load, left, onBack, right, onTitle, simple }: FrameProps) {
  const own = useTheme();
  const theme = simple ? themes.user : own;
  const insets = useSafeAreaInsets();
  return (
    <View style={{ zIndex: 1, backgroundColor: theme.primary }}>
      <StatusBar barStyle="light-content" />
      <View style={{ height: insets.top, backgroundColor: theme.statusBar }} />
      <View style={{ paddingLeft: insets.left, paddingRight: insets.right }}>
        <View role="banner" style={[theme.header, s.column]}>
          <View style={styles.side}>
            {left === undefined ? <BackButton onPress={onBack} /> : left}
            {needsReloadButton && load && <Reload load={load} />}
          </View>
          <Title text={title} onPress={onTitle} />
          <View style={[styles.side, styles.right]}>{right}</View>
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

function Title({ text, onPress }: { text: string; onPress?: () => void }) {
  const theme = useTheme();
  const words = (
    <Text role="heading" numberOfLines={onPress ? 2 : 1} style={[theme.headerTitleText, styles.words]}>
      {text}
    </Text>
  );
  if (!onPress) return <View style={[theme.headerTitle, styles.title]}>{words}</View>;
  return (
    <View style={[theme.headerTitle, styles.title]}>
      <Press
        onPress={onPress}
        label={`${text}, my properties`}
        style={[theme.dashboard_header_title, styles.titleButton]}
      >
        {words}
        <Icon name="chevron-down" style={styles.mark} />
      </Press>
    </View>
  );
}

function BackButton({ onPress }: { onPress?: () => void }) {
  const { goBack } = useNavigation();
  return <IconButton icon="chevron-left" label="Back" onPress={onPress ?? goBack} />;
}

/** A failed load is told once, in an alert with the screen's title. */
export function useFailureAlert(title: string, load?: Load<ApiResponse>) {
  const response = useRef<unknown>(undefined);
  const failure = load?.failure;
  useEffect(() => {
    if (failure && failure !== response.current) void showFailure(title, failure);
    response.current = failure;
  }, [failure, title]);
}

/** A screen that scrolls: a page of facts, a form, a menu. Shown once its data is there. */
export function Page<Result extends ApiResponse>({
  load,
  waitText,
  children,
  ...frame
}: Omit<FrameProps, 'load' | 'children'> & {
  load?: Load<Result>;
  waitText?: string;
  children: ReactNode | ((response: Result) => ReactNode);
}) {
  const content = () => {
    if (typeof children !== 'function') return children;
    return load?.response && children(load.response);
  };
  return (
    <Frame {...frame} load={load}>
      {load && !load.response ? <Waiting load={load} text={waitText} /> : <Scroll load={load}>{content()}</Scroll>}
    </Frame>
  );
}

/** The `refreshControl` of something that scrolls: pulled down, it is loaded again. */
export function usePullToRefresh(load?: Load<ApiResponse>) {
  const colors = useTheme().loadingColors;
  return load && pullToRefresh({ refreshing: load.loading, onRefresh: load.reload, colors });
}

/** Content below a header that scrolls. */
export function Scroll({ load, children }: { load?: Load<ApiResponse>; children: ReactNode }) {
  return (
    <ScrollView
      style={s.fill}
      contentContainerStyle={styles.page}
      keyboardShouldPersistTaps="handled"
      refreshControl={usePullToRefresh(load)}
    >
      {children}
    </ScrollView>
  );
}

/** In place of data that is still on its way, or that did not come. */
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
  window: { backgroundColor: '#F0F0F5' },
  sheet: { boxShadow: '0px 0px 0px 1px #E5E5EC' },
  picture: { position: 'absolute', width: '100%', height: '100%' },
  veil: { backgroundColor: 'rgba(255, 255, 255, 0.7)' },
  reload: { fontSize: 18 },
  // Room for two buttons.
  side: { flex: 1, minWidth: 88, flexDirection: 'row', alignItems: 'center', minHeight: 44 },
  right: { justifyContent: 'flex-end' },
  title: { flex: 2.5 },
  words: { flexShrink: 1 },
  titleButton: { maxWidth: '100%', minHeight: 40 },
  mark: { color: '#fff', fontSize: 16 },
  page: { flexGrow: 1, padding: space.large, gap: space.large },
  empty: { padding: space.huge, paddingTop: 100 },
  emptyIcon: { fontSize: 50, color: '#C4C6D0' },
  emptyText: { maxWidth: 320, lineHeight: 20, textAlign: 'center' },
});
