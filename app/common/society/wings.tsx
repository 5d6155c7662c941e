import { useRef, type ComponentRef } from 'react';
import { Platform, ScrollView, StyleSheet, Text, View, type LayoutChangeEvent } from 'react-native';
import { same } from '../../../protocol/values.ts';
import { Press } from '../blocks/press.tsx';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';

type WingTab = { id: number | string; name: string };
type WingTabsProps<Wing> = { wings: readonly Wing[]; wing_id?: number | string; onChoose: (wing: Wing) => void };

/** A tab for each wing. The first one is active until `wing_id` names another. */
export function WingTabs<Wing extends WingTab>({ wings, wing_id, onChoose }: WingTabsProps<Wing>) {
  const { wings: theme } = useTheme();
  const active = wings.find(wing => same(wing.id, wing_id)) ?? wings[0];
  const strip = useRef<ComponentRef<typeof ScrollView>>(null);
  const placed = useRef(false);
  // With many wings, the tab that starts active may be off screen.
  const bringIntoView = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (!placed.current) strip.current?.scrollTo({ x: Math.max(0, layout.x - 120), animated: false });
    placed.current = true;
  };
  if (!wings.length) return null;
  return (
    <View>
      <ScrollView
        ref={strip}
        horizontal
        showsHorizontalScrollIndicator={Platform.OS === 'web'}
        contentContainerStyle={styles.strip}
      >
        <View role="tablist" style={[s.row, s.gap]}>
          {wings.map(wing => (
            <View key={wing.id} onLayout={event => wing === active && bringIntoView(event)}>
              <Press
                role="tab"
                checked={wing === active}
                onPress={() => onChoose(wing)}
                style={[theme.inactive_box, wing === active && theme.active_box]}
              >
                <Text numberOfLines={1} style={wing === active ? theme.active : theme.inactive}>
                  {wing.name}
                </Text>
              </Press>
            </View>
          ))}
        </View>
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({ strip: { flexGrow: 1, justifyContent: 'center', padding: space.medium } });
