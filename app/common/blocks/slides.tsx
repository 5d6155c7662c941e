import { LinearGradient } from 'expo-linear-gradient';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { IntroSlide } from '../../../protocol/society/societies.ts';
import { Icon } from '../theme/icon.tsx';
import { font, s, space } from '../theme/theme.ts';
import { usePager } from './pager.ts';
import { Press } from './press.tsx';
import { screenHeading } from './screen.tsx';

type SlidesProps = { slides: readonly IntroSlide[]; titleFont?: string; busy?: boolean; onDone: () => void };

/** An introduction: full-screen pages, turned by swiping or by the button at the foot. */
export function Slides({ slides, titleFont = font.bold, busy, onDone }: SlidesProps) {
  const { props, size, shown, turnTo } = usePager();
  const insets = useSafeAreaInsets();
  const isLast = shown === slides.length - 1;
  const next = () => (isLast ? onDone() : turnTo(shown + 1));
  return (
    <View role="main" style={s.fill}>
      <ScrollView {...props} tabIndex={0}>
        {slides.map(({ title, text, icon, colors }, index) => (
          <LinearGradient
            key={title}
            colors={colors}
            start={{ x: 0, y: 0 }}
            end={{ x: 1, y: 1 }}
            aria-hidden={index !== shown}
            style={[s.center, s.gapWide, styles.page, size]}
          >
            <Text {...screenHeading} style={[styles.title, { fontFamily: titleFont }]}>
              {title}
            </Text>
            {!!icon && <Icon name={icon} style={styles.icon} />}
            <Text style={styles.text}>{text}</Text>
          </LinearGradient>
        ))}
      </ScrollView>
      <View style={[s.gapWide, styles.foot, { paddingBottom: insets.bottom + space.huge }]}>
        <View aria-hidden style={[s.row, s.gap, styles.dots]}>
          {slides.map(({ title }, index) => (
            <View key={title} style={[styles.dot, index === shown && styles.current]} />
          ))}
        </View>
        <Press autoFocus onPress={next} disabled={busy} style={[s.center, styles.button]}>
          <Text style={styles.buttonText}>{isLast ? 'Done' : 'Next'}</Text>
        </Press>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: space.huge, paddingBottom: 80 },
  title: { color: '#fff', fontSize: 28, textAlign: 'center' },
  icon: { color: '#fff', fontSize: 100, marginVertical: space.huge },
  text: {
    maxWidth: 500,
    color: '#fff',
    opacity: 0.8,
    fontFamily: font.regular,
    fontSize: 18,
    lineHeight: 26,
    textAlign: 'center',
  },
  foot: { position: 'absolute', bottom: 0, left: 0, right: 0, paddingHorizontal: space.huge },
  dots: { justifyContent: 'center' },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#fff', opacity: 0.4 },
  current: { opacity: 1 },
  button: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 400,
    height: 50,
    borderRadius: 5,
    backgroundColor: 'rgba(255, 255, 255, 0.25)',
  },
  buttonText: { color: '#fff', fontFamily: font.medium, fontSize: 16 },
});
