import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { check_not_empty } from '../../protocol/values.ts';
import { DropDown, useDropDown } from './dialogs.tsx';
import { Icon } from './icon.tsx';
import { IconButton, Press } from './press.tsx';
import { useTheme } from './role.tsx';
import { s, space } from './theme.ts';

type FactProps = {
  label?: string;
  /** A text, or something drawn. An empty value leaves the whole row out. */
  value?: unknown;
  icon?: string;
  onPress?: () => void;
  children?: ReactNode;
};

/** One thing that is known of a record: its value over its name. */
export function Fact({ label, value, icon, onPress, children }: FactProps) {
  const theme = useTheme();
  if (!children && !check_not_empty(value)) return null;
  const content = (
    <>
      {icon && <Icon name={icon} style={[styles.icon, { color: theme.primary }]} />}
      <View style={[s.fill, styles.words]}>
        {children ?? <Text style={theme.label_title}>{String(value)}</Text>}
        {label && <Text style={theme.cardDescription}>{label}</Text>}
      </View>
    </>
  );
  const style = [s.row, s.gapWide, styles.fact];
  return onPress ? (
    <Press onPress={onPress} label={`${label}: ${value}`} style={style}>
      {content}
    </Press>
  ) : (
    <View style={style}>{content}</View>
  );
}

export type MenuAction = { text: string; icon: string; onPress: () => void };

/** The three dots of a header and what they open. Entries that are not offered are `false`. Without any it is gone. */
export function Menu({ actions }: { actions: (MenuAction | false | undefined)[] }) {
  const theme = useTheme();
  const { anchor, place, open, close } = useDropDown();
  const offered = actions.filter(action => !!action);
  if (!offered.length) return null;
  return (
    <View ref={anchor} collapsable={false}>
      <IconButton icon="ellipsis-v" label="Menu" onPress={open} />
      {place && (
        <DropDown role="menu" label="Menu" under={place} onClose={close}>
          <ScrollView>
            {offered.map(({ text, icon, onPress }) => (
              <Press
                key={text}
                role="menuitem"
                label={text}
                onPress={() => {
                  close();
                  onPress();
                }}
                style={[s.row, styles.action]}
              >
                <Icon name={icon} style={[styles.icon, { color: theme.primary }]} />
                <Text style={[theme.entry, s.shrink]}>{text}</Text>
              </Press>
            ))}
          </ScrollView>
        </DropDown>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fact: { minHeight: 48 },
  icon: { fontSize: 18, width: 24, textAlign: 'center' },
  words: { gap: 2 },
  action: { minHeight: 48, gap: space.medium, paddingLeft: space.large, paddingRight: space.huge },
});
