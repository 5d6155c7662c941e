import { useEffect, useEffectEvent, useRef, type ComponentRef } from 'react';
import { View } from 'react-native';
import type { FocusScopeProps } from './focus-scope.tsx';
import { controlsIn } from './focus.web.ts';
import { escapeHandlers } from './keyboard.web.ts';
import './touch.web.ts';

export function FocusScope({ covered, onEscape, ...view }: FocusScopeProps) {
  const scope = useRef<ComponentRef<typeof View>>(null);
  const escape = useEffectEvent(() => onEscape?.());
  const isLayer = onEscape !== undefined;
  useEffect(() => {
    if (isLayer) escapeHandlers.set(scope.current!, () => escape());
  }, [isLayer]);
  return <View ref={scope} {...view} aria-hidden={covered} {...{ inert: covered, dataSet: { scope: '' } }} />;
}

export function useScrollFocus() {
  const area = useRef<{ getScrollableNode: () => HTMLElement }>(null);
  // After each render, since the controls come with the rows.
  useEffect(() => {
    const node = area.current?.getScrollableNode();
    if (!node) return;
    if (controlsIn(node).length) node.removeAttribute('tabindex');
    else node.tabIndex = 0;
  });
  return area;
}

export const initialFocus: object = { dataSet: { initialFocus: '' } };
