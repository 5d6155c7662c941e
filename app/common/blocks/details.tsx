import { isValidElement, type ComponentProps, type ReactElement, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { ApiResponse } from '../../../protocol/endpoint.ts';
import { assign_empty, phoneNumber } from '../../../protocol/values.ts';
import { call, sendMail } from '../../platform/phone.ts';
import { divider, ink, surface } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { useRole, useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';
import { DropDown, useDropDown } from './dialogs.tsx';
import { Enlargeable, Picture } from './picture.tsx';
import { IconButton, Paused, Press } from './press.tsx';
import { Page } from './screen.tsx';

/** The page of one record: a `Cover`, then cards of `Facts`. Its actions wait while the record is outdated. */
export const DetailsPage = <Result extends ApiResponse>(props: ComponentProps<typeof Page<Result>>) => (
  <Page
    background="shaded"
    {...props}
    right={
      props.right && (
        <Paused when={props.load?.outdated} style={s.row}>
          {props.right}
        </Paused>
      )
    }
  />
);

type CoverProps = Pick<ComponentProps<typeof Picture>, 'fallback'> & {
  title: string;
  picture?: string;
  /** What a tap on the picture shows, where `picture` is only a thumbnail. */
  fullPicture?: string;
  round?: boolean;
  /** Tags below the title. */
  children?: ReactNode;
};

/** The top of a details page: the record's picture and its name. */
export function Cover({ title, picture, fullPicture = picture, fallback, round, children }: CoverProps) {
  const theme = useTheme();
  return (
    <View style={styles.cover}>
      <View style={[styles.band, { backgroundColor: theme.primary }]} />
      <View style={[styles.mount, round && styles.round]}>
        <Enlargeable uri={fullPicture} label={`Image of ${title}`}>
          <Picture uri={picture} fallback={fallback} style={[styles.picture, round && styles.round]} />
        </Enlargeable>
      </View>
      <Text role="heading" style={[styles.name, s.centered]}>
        {title}
      </Text>
      <View style={[s.wrap, s.gap, styles.tags]}>{children}</View>
    </View>
  );
}

/** The top of a details page without a picture: the record's name, for the committee always in the primary colour. */
export function RecordName({ name, isPrimary }: { name: string; isPrimary?: boolean }) {
  const theme = useTheme();
  const isAdmin = useRole() === 'admin';
  return (
    <Text role="heading" style={[styles.name, (isPrimary || isAdmin) && { color: theme.primary }]}>
      {name}
    </Text>
  );
}

/** A row of `Facts`. With `onPress` and without a label it is a link, and ends in an arrow. */
export type Fact = {
  icon?: string;
  label?: string;
  /** An empty value leaves the row out; 0 is shown. */
  value: string | number | ReactElement | null | undefined;
  /** The value's, if not the usual one. */
  color?: string;
  /** Stands at the end of the row. */
  right?: ReactNode;
  onPress?: () => void;
};

export function phoneFact(contact: string | number | null | undefined, country_code?: string): Fact {
  const value = phoneNumber(contact, country_code);
  return { icon: 'phone', label: 'Mobile', value, onPress: () => call(value) };
}

export const emailFact = (value: string | null | undefined): Fact => ({
  icon: 'envelope',
  label: 'Email',
  value,
  onPress: () => sendMail(`${value}`),
});

/** A card of facts that belong together. Pass `false` for those not to show. Without any, heading and card are left out. */
export function Facts({ heading, facts }: { heading?: string; facts: (Fact | false | undefined)[] }) {
  const shown = facts.filter(fact => !!fact).filter(({ value }) => assign_empty(value).trim());
  if (!shown.length) return null;
  return (
    <View style={s.gap}>
      {heading && (
        <Text role="heading" style={styles.heading}>
          {heading}
        </Text>
      )}
      <View style={s.card}>
        {shown.map((fact, index) => (
          <View key={index} style={index > 0 && styles.divided}>
            <FactRow {...fact} />
          </View>
        ))}
      </View>
    </View>
  );
}

function FactRow({ icon, label, value, color, right, onPress }: Fact) {
  const theme = useTheme();
  const isElement = isValidElement(value);
  return (
    <Press onPress={onPress} label={[label, !isElement && value].filter(Boolean).join(': ')} style={styles.row}>
      {icon && <Icon name={icon} style={[styles.icon, { color: theme.primary }]} />}
      <View style={[s.fill, { gap: isElement ? space.small : 2 }]}>
        {label && <Text style={styles.label}>{label}</Text>}
        {isElement ? value : <Text style={[styles.value, !!color && { color }]}>{value}</Text>}
      </View>
      {right}
      {onPress && !label && <Icon name="angle-right" style={theme.card_next_icon} />}
    </Press>
  );
}

export type MenuAction = {
  text: string;
  icon: string;
  onPress: () => void;
  /** Deletes or cancels something: shown in red, below a line. */
  destructive?: boolean;
};

export const editEntry = (onPress: () => void, text = 'Edit'): MenuAction => ({ text, icon: 'pencil', onPress });

export const deleteEntry = (onPress: () => void, text = 'Delete'): MenuAction => ({
  text,
  icon: 'trash',
  destructive: true,
  onPress,
});

/** The three-dot menu of a header. Pass `false` for actions that are not offered. Without any it is not shown. */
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
            {offered.map(({ text, icon, onPress, destructive }, index) => (
              <Press
                key={text}
                role="menuitem"
                label={text}
                onPress={() => {
                  close();
                  onPress();
                }}
                style={[
                  styles.row,
                  styles.action,
                  destructive && index > 0 && !offered[index - 1].destructive && styles.divided,
                ]}
              >
                <Icon name={icon} style={[styles.icon, { color: destructive ? ink.danger : theme.primary }]} />
                <Text style={[theme.entry, s.shrink, destructive && styles.danger]}>{text}</Text>
              </Press>
            ))}
          </ScrollView>
        </DropDown>
      )}
    </View>
  );
}

const pictureSize = 104;

const styles = StyleSheet.create({
  cover: { alignItems: 'center', gap: space.small, marginBottom: -space.tiny },
  // Continues the header to the page's edges, down to the middle of the picture.
  band: {
    position: 'absolute',
    top: -space.large,
    left: -space.large,
    right: -space.large,
    height: space.large + pictureSize / 2 + space.tiny,
  },
  mount: { padding: space.tiny, borderRadius: 20, backgroundColor: surface.card },
  picture: { width: pictureSize, height: pictureSize, borderRadius: 16 },
  round: { borderRadius: pictureSize },
  name: { color: ink.strong, fontFamily: font.bold, fontSize: 22, lineHeight: 28 },
  tags: { justifyContent: 'center' },
  heading: { marginHorizontal: space.tiny, color: ink.muted, fontFamily: font.medium, fontSize: 14 },
  divided: { borderTopWidth: 1, borderColor: divider },
  row: { ...s.row, minHeight: 52, gap: space.medium, paddingVertical: space.medium, paddingHorizontal: space.large },
  icon: { flexShrink: 0, fontSize: 18, width: 24, textAlign: 'center' },
  label: { color: ink.muted, fontFamily: font.regular, fontSize: 13 },
  value: { color: ink.strong, fontFamily: font.medium, fontSize: 16, lineHeight: 22 },
  action: { minHeight: 48 },
  danger: { color: ink.danger },
});
