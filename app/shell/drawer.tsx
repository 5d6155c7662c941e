import { createNavigatorFactory, DrawerRouter, useNavigationBuilder } from '@react-navigation/native';
import { useEffect, useState, type ReactNode } from 'react';
import { Animated, Platform, StyleSheet, useWindowDimensions, View } from 'react-native';
import { Backdrop } from '../common/layers.tsx';
import { useReducedMotion } from '../common/motion.ts';
import { s } from '../common/theme.ts';
import { navigation } from '../common/navigation.tsx';

type Props = { children: ReactNode; sideBar: () => ReactNode };

/** A role app with its side bar. The first route stays open behind the one that shows. */
function DrawerNavigator({ children, sideBar }: Props) {
  const { state, descriptors, NavigationContent } = useNavigationBuilder(DrawerRouter, { children });
  const isOpen = state.history.some(({ type }) => type === 'drawer');
  return (
    <NavigationContent>
      {state.routes.map(({ key }, index) =>
        index === 0 || index === state.index ? (
          <View key={key} style={[StyleSheet.absoluteFill, index !== state.index && styles.behind]}>
            {descriptors[key].render()}
          </View>
        ) : null,
      )}
      <Panel isOpen={isOpen}>{sideBar}</Panel>
    </NavigationContent>
  );
}

export const createDrawerNavigator = createNavigatorFactory(DrawerNavigator);

/** Slides in from the left. What is in it is there only while it can be seen. */
function Panel({ isOpen, children }: { isOpen: boolean; children: () => ReactNode }) {
  const { width: window } = useWindowDimensions();
  const width = Math.min(300, window * 0.8);
  const [progress] = useState(() => new Animated.Value(0));
  const [isSeen, setSeen] = useState(isOpen);
  const duration = useReducedMotion() ? 0 : 220;
  if (isOpen && !isSeen) setSeen(true);
  useEffect(() => {
    const slide = { toValue: isOpen ? 1 : 0, duration, useNativeDriver: Platform.OS !== 'web' };
    Animated.timing(progress, slide).start(({ finished }) => finished && !isOpen && setSeen(false));
  }, [isOpen, progress, duration]);
  if (!isSeen) return null;
  const translateX = progress.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] });
  return (
    <View style={StyleSheet.absoluteFill}>
      <Animated.View style={[StyleSheet.absoluteFill, { opacity: progress }]}>
        <Backdrop onPress={navigation.closeDrawer} />
      </Animated.View>
      <Animated.View role="navigation" style={[s.fill, styles.panel, { width, transform: [{ translateX }] }]}>
        {children()}
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({ behind: { display: 'none' }, panel: { backgroundColor: '#fff' } });
