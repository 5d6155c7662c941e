import { useEffect, useRef, type ReactNode } from 'react';
import { ScrollView, StatusBar, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { Answer } from '../../protocol/endpoint.ts';
import { needsReloadButton, pullToRefresh } from '../platform/refresh';
import { Icon } from './icon.tsx';
import { tellFailure, type Load } from './loading.ts';
import { useNavigation } from './navigation.tsx';
import { Button, IconButton, Loading, Press } from './press.tsx';
import { useTheme } from './role.tsx';
import { s, space } from './theme.ts';

export type FrameProps = {
  title: string;
  /** What the screen shows of the server's data: its failures are told here, and it can be asked for again. */
  load?: Load<Answer>;
  /** The left button: goes back one screen unless said; null leaves the place empty. */
  left?: ReactNode;
  /** Where the back button leads elsewhere than one screen back. */
  onBack?: () => void;
  /** The screen's actions. */
  right?: ReactNode;
  /** A tap on the title, which then carries a mark for it. */
  onTitle?: () => void;
  ground?: 'plain' | 'soft' | 'role';
  footer?: ReactNode;
  children?: ReactNode;
};

/** Every screen: its header, its ground, and what the screen puts on it. */
export function Frame({ title, load, left, onBack, right, onTitle, ground = 'plain', footer, children }: FrameProps) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  useFailureTold(title, load);
  const grounds = { plain: theme.bright, soft: '#FAFAFA', role: theme.primary };
  return (
    <View style={[s.fill, { backgroundColor: grounds[ground] }]}>
      <StatusBar barStyle="light-content" />
      <View style={{ height: insets.top, backgroundColor: theme.statusBar }} />
      <View role="banner" style={theme.header}>
        <View style={styles.side}>{left === undefined ? <BackButton onPress={onBack} /> : left}</View>
        <Title text={title} onPress={onTitle} />
        <View style={[styles.side, styles.right]}>
          {needsReloadButton && load && <IconButton icon="refresh" label="Reload" onPress={load.reload} />}
          {right}
        </View>
      </View>
      <View style={[s.fill, styles.body]}>{children}</View>
      {footer}
      <View style={{ height: insets.bottom }} />
    </View>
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
export function useFailureTold(title: string, load?: Load<Answer>) {
  const told = useRef<unknown>(undefined);
  const failure = load?.failure;
  useEffect(() => {
    if (failure && failure !== told.current) void tellFailure(title, failure);
    told.current = failure;
  }, [failure, title]);
}

/** A screen that scrolls: a page of facts, a form, a menu. Shown once its data is there. */
export function Page<Told extends Answer>({
  load,
  children,
  ...frame
}: Omit<FrameProps, 'load' | 'children'> & { load?: Load<Told>; children: ReactNode | ((answer: Told) => ReactNode) }) {
  const content = () => {
    if (typeof children !== 'function') return children;
    return load?.answer && children(load.answer);
  };
  return (
    <Frame {...frame} load={load}>
      {load && !load.answer ? <Waiting load={load} /> : <Scroll load={load}>{content()}</Scroll>}
    </Frame>
  );
}

/** Content below a header that scrolls. Pulled down, it is loaded again. */
export function Scroll({ load, children }: { load?: Load<Answer>; children: ReactNode }) {
  const theme = useTheme();
  return (
    <ScrollView
      style={s.fill}
      contentContainerStyle={styles.page}
      keyboardShouldPersistTaps="handled"
      refreshControl={
        load && pullToRefresh({ refreshing: load.loading, onRefresh: load.reload, colors: theme.loadingColors })
      }
    >
      {children}
    </ScrollView>
  );
}

/** In place of data that is still on its way, or that did not come. */
export const Waiting = ({ load }: { load: Load<Answer> }) =>
  load.failure && !load.loading ? (
    <View style={[s.fill, s.center, s.gapWide, s.pad]}>
      <Empty text={load.failure.message} />
      <Button text="Try again" onPress={load.reload} />
    </View>
  ) : (
    <Loading />
  );

/** What a list says when it has nothing to show. */
export function Empty({ text }: { text?: string }) {
  const theme = useTheme();
  if (!text) return null;
  return (
    <View style={[s.center, s.gapWide, styles.empty]}>
      <Icon family="Feather" name="file-text" style={styles.emptyIcon} />
      <Text style={[theme.cardTitle, styles.centered]}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  side: { flex: 1, flexDirection: 'row', alignItems: 'center', minHeight: 44 },
  right: { justifyContent: 'flex-end' },
  title: { flex: 2.5 },
  words: { flexShrink: 1 },
  titleButton: { maxWidth: '92%' },
  mark: { color: '#fff', fontSize: 12 },
  // On a wide window the content keeps a width that is pleasant to read.
  body: { width: '100%', maxWidth: 720, alignSelf: 'center' },
  page: { flexGrow: 1, padding: space.large, gap: space.large },
  empty: { paddingTop: 64, paddingHorizontal: space.huge },
  emptyIcon: { fontSize: 48, color: '#B0B1B2' },
  centered: { textAlign: 'center' },
});
