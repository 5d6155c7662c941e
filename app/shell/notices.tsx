/*
 * Provides the full-screen messages for a bundle that did not load and for a screen that threw.
 * Both use FullNotice and differ in their remedy: NotLoaded replaces the route with itself, which
 * mounts the screen anew and starts another load, while Failed calls the retry of the error
 * boundary. NotLoaded takes the props of a screen because the navigator renders it in the place of
 * one. It creates an Unreachable error only to borrow its message, and never throws it.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { failedText } from '../common/blocks/error-boundary.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { Unreachable } from '../common/requests/requests.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

/** The bundle of the screen's role app failed to load. Opening the screen anew requests it again. */
export const NotLoaded = ({ navigation, route }: ScreenProps) => (
  <FullNotice icon="wifi-off" heading={new Unreachable().message}>
    <Button text="Try again" onPress={() => navigation.replace(uncheckedRoute(route.name), route.params)} />
  </FullNotice>
);

/** Stands in for a screen that threw an error. */
export const Failed = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <Page title="Error">
    <FullNotice icon="alert-circle" heading={failedText} text={message}>
      <Button text="Try again" onPress={onRetry} />
    </FullNotice>
  </Page>
);

/**
 * The buttons come in as children, so each notice decides what its remedy does.
 */
type FullNoticeProps = { icon: string; heading: string; text?: string; children?: ReactNode };

/** A centred message that fills a screen, with its buttons below. */
export function FullNotice({ icon, heading, text, children }: FullNoticeProps) {
  const theme = useTheme();
  // The circle's tint is the primary colour with 1A appended as its alpha, 26 of 255 or about a
  // tenth. This works only while the theme gives the colour as six hex digits; a named or rgb
  // colour would become invalid.
  return (
    <View style={[s.center, s.pad, s.gapWide, styles.notice]}>
      <View style={[s.center, styles.circle, { backgroundColor: `${theme.primary}1A` }]}>
        <Icon family="Feather" name={icon} style={[styles.icon, { color: theme.primary }]} />
      </View>
      <Text role="heading" style={[theme.main_title, styles.heading]}>
        {heading}
      </Text>
      {text && <Text style={[theme.description, styles.text]}>{text}</Text>}
      <View style={styles.action}>{children}</View>
    </View>
  );
}

/**
 * The notice fills a narrow window, and on a wide one it stops at 360 and stays in the middle.
 */
const styles = StyleSheet.create({
  notice: { flexGrow: 1, width: '100%', maxWidth: 360, alignSelf: 'center', paddingBottom: 80 },
  circle: { width: 96, height: 96, borderRadius: 48 },
  icon: { fontSize: 40 },
  heading: { fontSize: 20, lineHeight: 28, textAlign: 'center' },
  text: { fontSize: 15, lineHeight: 22, textAlign: 'center' },
  action: { alignSelf: 'stretch', marginTop: space.small },
});
