import { useRef, useState, type ComponentRef, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Press } from '../blocks/press.tsx';
import { ink } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';

type ColumnScrollProps = {
  columns: number;
  columnWidth: number;
  /** The visible width, as last reported by `onWidth`. */
  width: number;
  onWidth: (width: number) => void;
  children: ReactNode;
};

/**
 * Scrolls the floors of a wing sideways. A column often ends exactly at the screen's edge, so a bar says how many more
 * there are and scrolls to them. The position is kept here so that scrolling does not render the units again.
 */
export function ColumnScroll({ columns, columnWidth, width, onWidth, children }: ColumnScrollProps) {
  const theme = useTheme();
  const scroll = useRef<ComponentRef<typeof ScrollView>>(null);
  const [offset, setOffset] = useState(0);
  // A column counts as hidden once more than a quarter of it is.
  const columnsIn = (points: number) => Math.max(0, Math.ceil(points / columnWidth - 0.25));
  const overflow = columns * columnWidth - width;
  const page = Math.max(1, Math.floor(width / columnWidth) - 1) * columnWidth;
  const scrollBy = (points: number) => scroll.current?.scrollTo({ x: Math.max(0, offset + points) });
  return (
    <View style={[s.fill, theme.ap.floor]}>
      {columnsIn(overflow) > 0 && (
        <View style={s.between}>
          <More side="left" count={columnsIn(offset)} onPress={() => scrollBy(-page)} />
          <More side="right" count={columnsIn(overflow - offset)} onPress={() => scrollBy(page)} />
        </View>
      )}
      <ScrollView
        ref={scroll}
        horizontal
        bounces={false}
        style={s.fill}
        contentContainerStyle={styles.content}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent }) => setOffset(nativeEvent.contentOffset.x)}
        // In a browser, a screen behind another one has no width.
        onLayout={({ nativeEvent: { layout } }) => layout.width && onWidth(layout.width)}
      >
        {children}
      </ScrollView>
    </View>
  );
}

function More({ side, count, onPress }: { side: 'left' | 'right'; count: number; onPress: () => void }) {
  if (!count) return <View style={s.touch} />;
  const arrow = <Icon name={`chevron-${side}`} style={styles.arrow} />;
  return (
    <Press label={`Scroll ${side}: ${count} more per floor`} onPress={onPress} style={[s.touch, s.row, styles.more]}>
      {side === 'left' && arrow}
      <Text style={styles.text}>{`${count} more per floor`}</Text>
      {side === 'right' && arrow}
    </Press>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1 },
  more: { gap: 2, paddingHorizontal: space.small },
  text: { color: ink.normal, fontFamily: font.medium, fontSize: 13 },
  arrow: { color: ink.normal, fontSize: 18 },
});
