import { createNavigatorFactory, DrawerRouter, useNavigationBuilder } from '@react-navigation/native';
import { useEffect, useState, type ReactNode } from 'react';
import { Animated, Platform, StyleSheet, useWindowDimensions } from 'react-native';
import { Backdrop } from '../common/blocks/layers.tsx';
import { navigation } from '../common/navigation/navigation.tsx';
import { useReducedMotion } from '../common/theme/motion.ts';
import { s } from '../common/theme/theme.ts';
import { FocusScope } from '../platform/focus-scope';

type Props = { children: ReactNode; sideBar: () => ReactNode };

/** A role app with its side bar. The first route stays mounted behind the one that is shown. */
function DrawerNavigator({ children, sideBar }: Props) {
  const { state, descriptors, render } = useNavigationBuilder(DrawerRouter, { children });
  const isOpen = state.history.some(({ type }) => type === 'drawer');
  return render(
    <>
      {state.routes.map(({ key }, index) =>
        index === 0 || index === state.index ? (
          <FocusScope
            key={key}
            covered={isOpen}
            style={[StyleSheet.absoluteFill, index !== state.index && styles.behind]}
          >
            {descriptors[key].render()}
          </FocusScope>
        ) : null,
      )}
      <Panel isOpen={isOpen}>{sideBar}</Panel>
    </>,
  );
}

export const createDrawerNavigator = createNavigatorFactory(DrawerNavigator);

/** Slides in from the left. Its content is mounted only while it is visible. */
function Panel({ isOpen, children }: { isOpen: boolean; children: () => ReactNode }) {
  const { width: window } = useWindowDimensions();
  const width = Math.min(300, window * 0.8);
  const [progress] = useState(() => new Animated.Value(0));
  const [isVisible, setVisible] = useState(isOpen);
  const duration = useReducedMotion() ? 0 : 220;
  if (isOpen && !isVisible) setVisible(true);
  useEffect(() => {
    const slide = { toValue: isOpen ? 1 : 0, duration, useNativeDriver: Platform.OS !== 'web' };
    Animated.timing(progress, slide).start(({ finished }) => finished && !isOpen && setVisible(false));
  }, [isOpen, progress, duration]);
  if (!isVisible) return null;
  const translateX = progress.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] });
  return (
    <FocusScope style={StyleSheet.absoluteFill} covered={!isOpen} onEscape={navigation.closeDrawer}>
      <Animated.View style={[StyleSheet.absoluteFill, { opacity: progress }]}>
        <Backdrop onPress={navigation.closeDrawer} />
      </Animated.View>
      <Animated.View role="navigation" style={[s.fill, styles.panel, { width, transform: [{ translateX }] }]}>
        {children()}
      </Animated.View>
    </FocusScope>
  );
}

const styles = StyleSheet.create({ behind: { display: 'none' }, panel: { backgroundColor: '#fff' } });
