import { useRef, useState, type ComponentRef } from 'react';
import { Dimensions, type ScrollView, type ScrollViewProps } from 'react-native';

/** Pages side by side, each of `size`, turned by swiping or by `turnTo`. Spread `props` over their `ScrollView`. */
export function usePager() {
  const ref = useRef<ComponentRef<typeof ScrollView>>(null);
  // Pages without a width would all begin at the same place, and Safari would then stay at any of them.
  const { width, height } = Dimensions.get('window');
  const [size, setSize] = useState({ width, height });
  const [shown, setShown] = useState(0);
  const props = {
    horizontal: true,
    pagingEnabled: true,
    tabIndex: -1,
    showsHorizontalScrollIndicator: false,
    scrollEventThrottle: 32,
    onLayout: ({ nativeEvent: { layout } }) => setSize({ width: layout.width, height: layout.height }),
    onScroll: ({ nativeEvent }) => setShown(Math.round(nativeEvent.contentOffset.x / size.width) || 0),
  } satisfies ScrollViewProps;
  // Not animated, so that a quick second tap already finds the next page.
  const turnTo = (page: number) => ref.current?.scrollTo({ x: size.width * page, animated: false });
  return { props: { ...props, ref }, size, shown, turnTo };
}
