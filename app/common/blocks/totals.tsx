import type { ReactNode } from 'react';
import { Platform, ScrollView, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { useScrollFocus } from '../../platform/focus-scope';
import { listOf } from '../requests/responses.ts';
import { divider, ink, surface } from '../theme/colors.ts';
import { useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';
import { Amount, type Money } from './money.tsx';
import { Press } from './press.tsx';

export type Total = { label: string; value: Money; color?: string };

/** Boxes with a figure each, side by side; four make two rows. Pass `false` for those not to show. */
export function Totals({ totals, sign }: { totals: (Total | false)[]; sign?: '₹' | 'Rs' }) {
  const theme = useTheme();
  const shown = totals.filter(total => !!total);
  const isThree = shown.length === 3;
  return (
    <View style={[s.wrap, s.gap, styles.totals]}>
      {shown.map(({ label, value, color }) => (
        <View
          accessible
          key={label}
          style={[styles.box, { minWidth: isThree ? '30%' : '48%', borderColor: color || divider }]}
        >
          <Text style={theme.caption}>{label}</Text>
          <Amount value={value} sign={sign} color={color} style={isThree && styles.small} />
        </View>
      ))}
    </View>
  );
}

type Box = { name: string; bg_color?: string };

type CarouselProps<Shown> = {
  boxes?: readonly Shown[];
  box: (box: Shown) => ReactNode;
  width?: number;
  style?: ViewStyle;
  onPress?: () => void;
};

/** Coloured boxes that scroll sideways. */
function Carousel<Shown extends Box>({ boxes, box, width = 200, style, onPress }: CarouselProps<Shown>) {
  const scroll = useScrollFocus();
  const shown = listOf(boxes);
  if (!shown.length) return null;
  return (
    <View style={style}>
      <ScrollView
        ref={scroll}
        horizontal
        snapToInterval={width + space.small}
        decelerationRate="fast"
        showsHorizontalScrollIndicator={Platform.OS === 'web'}
        contentContainerStyle={styles.strip}
      >
        {shown.map((each, index) => {
          const look = [styles.card, { width, backgroundColor: each.bg_color || ink.normal }];
          return onPress ? (
            <Press key={index} onPress={onPress} style={look}>
              {box(each)}
            </Press>
          ) : (
            <View accessible key={index} style={look}>
              {box(each)}
            </View>
          );
        })}
      </ScrollView>
    </View>
  );
}

const Name = ({ text }: { text: string }) => (
  <Text numberOfLines={1} style={styles.name}>
    {text}
  </Text>
);

const Balance = ({ label, value }: Total) => (
  <View style={[s.between, s.wrap]}>
    <Text style={styles.label}>{label} </Text>
    <Amount value={value} color={surface.card} style={styles.small} />
  </View>
);

/** The opening and closing balance of each cash and bank account. */
export const BalanceCarousel = (props: {
  boxes?: readonly (Box & { opening_balance: Money; closing_balance: Money })[];
}) => (
  <Carousel
    {...props}
    box={({ name, opening_balance, closing_balance }) => (
      <>
        <Name text={name} />
        <Balance label="Opening Bal." value={opening_balance} />
        <Balance label="Closing Bal." value={closing_balance} />
      </>
    )}
  />
);

/** What each account has received. */
export const ReceiptTotalsCarousel = (props: { boxes?: readonly (Box & { total_amount: Money })[] }) => (
  <Carousel
    {...props}
    style={styles.aboveRows}
    box={({ name, total_amount }) => (
      <>
        <Name text={`Total ${name}`} />
        <Amount value={total_amount} color={surface.card} />
      </>
    )}
  />
);

/** The figures of a book. */
export const BookCarousel = (props: { boxes?: readonly (Box & { amount: Money })[]; onPress: () => void }) => (
  <Carousel
    {...props}
    width={150}
    box={({ name, amount }) => (
      <>
        <Name text={name} />
        <Amount value={amount} color={surface.card} />
      </>
    )}
  />
);

const styles = StyleSheet.create({
  totals: { paddingHorizontal: space.large, paddingVertical: space.medium },
  // Sized by its figure, so a large one moves to the next row instead of breaking.
  box: { flexGrow: 1, gap: 2, padding: space.small, borderWidth: 1, borderRadius: 8, backgroundColor: surface.card },
  small: { fontSize: 14 },
  aboveRows: { paddingBottom: space.medium },
  strip: { gap: space.small, paddingHorizontal: space.large, paddingTop: space.medium },
  card: { gap: space.tiny, padding: space.medium, borderRadius: 8 },
  name: { color: surface.card, fontFamily: font.medium, fontSize: 14 },
  label: { color: surface.card, fontFamily: font.regular, fontSize: 12 },
});
