import { useLayoutEffect, useRef } from 'react';
import type { GestureResponderEvent, NativeTouchEvent } from 'react-native';
import { container } from '../navigation/navigation.tsx';

let lastTap = { x: 0, y: 0, time: Infinity, timestamp: 0 };
let uncoveredAt = 0;

/** Call it when a layer closes: whatever it has covered appears anew. */
export const markUncovered = () => void (uncoveredAt = Date.now());
// So does a form once the screen above it has closed.
container.addListener('state', markUncovered);

/** Call it for a press that somebody may mean to repeat on the next screen, such as "Back". */
export const forgetTap = () => void (lastTap.time = Infinity);

/**
 * Returns `onPress` for a control. It ignores the second half of a double tap whose first half has met something else, over
 * which this control has just appeared.
 */
export function useTap(onPress?: () => void) {
  const mountedAt = useRef(0);
  useLayoutEffect(() => void (mountedAt.current = Date.now()), []);
  return (event?: GestureResponderEvent) => isForAnother(event, mountedAt.current) || onPress?.();
}

/**
 * A mouse counts its clicks. A finger doesn't, so the time tells. A busy phone hears of the second half late: then its own
 * `timestamp` tells. The press of a key or a screen reader counts as none.
 */
function isForAnother(event: GestureResponderEvent | undefined, mountedAt: number) {
  // In a browser, some keys' presses come without one.
  const press = (event?.nativeEvent ?? {}) as Partial<PointerEvent & NativeTouchEvent>;
  const { pageX: x = 0, pageY: y = 0, pointerType, detail, timeStamp = 0, timestamp = timeStamp } = press;
  const time = Date.now();
  const shownAt = Math.max(mountedAt, uncoveredAt);
  const isSoon = Math.abs(time - shownAt) < 500 || timestamp - lastTap.timestamp < 500;
  const isQuick = x + y > 0 && detail !== 0 && isSoon;
  const isAgain = pointerType === 'mouse' ? detail! > 1 : isQuick;
  if (isAgain && lastTap.time <= shownAt && Math.hypot(x - lastTap.x, y - lastTap.y) < 24) return true;
  lastTap = { x, y, time, timestamp };
  return false;
}
