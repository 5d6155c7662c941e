import { useEffect, useState, type ReactElement, type ReactNode } from 'react';
import { StyleSheet, Text, View, type StyleProp, type ViewStyle } from 'react-native';
import { format, format_date, format_visitor_date_time } from '../../../protocol/dates.ts';
import { visitorStatus, type Visitor } from '../../../protocol/security/visitors.ts';
import { groupVisitorData } from '../../../protocol/security/visits.ts';
import { assign_empty, check_not_empty, same } from '../../../protocol/values.ts';
import { Tag } from '../blocks/list.tsx';
import { Enlargeable, Picture } from '../blocks/picture.tsx';
import { Paused, Press } from '../blocks/press.tsx';
import { listOf } from '../requests/responses.ts';
import { ink } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { useRole, useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';
import { CallButton, Initial, personPicture } from './people.tsx';

/** The `rows` and `row` of a list of visits, with a header above each day's first. */
export function byDay<Visit extends Visitor>(
  visits: readonly Visit[] | undefined,
  row: (visit: Visit) => ReactElement,
) {
  // A new entry at the gate pushes the last of a page onto the next page as well.
  const distinct = new Map(listOf(visits).map(visit => [visit.id, visit]));
  const rows = groupVisitorData([...distinct.values()])
    .flatMap(({ day, data }) => data.map((visit, at) => ({ id: visit.id, visit, day: at ? '' : day })))
    .map((entry, place) => ({ ...entry, place }));
  return {
    rows,
    row: ({ visit, day, place }: (typeof rows)[number]) => (
      <PausedOnMove place={place}>
        {day !== '' && <DayHeader day={day} />}
        {row(visit)}
      </PausedOnMove>
    ),
  };
}

/** An entry that has just moved ignores taps for a moment: they were on their way to the visitor who was there before. */
function PausedOnMove({ place, children }: { place: number; children: ReactNode }) {
  const [settledAt, settle] = useState(place);
  useEffect(() => {
    const timer = setTimeout(settle, 300, place);
    return () => clearTimeout(timer);
  }, [place]);
  return <Paused when={settledAt !== place}>{children}</Paused>;
}

function DayHeader({ day }: { day: string }) {
  const { primary } = useTheme();
  return (
    <Text role="heading" style={[styles.day, { color: primary }]}>
      {format_date(day)}
    </Text>
  );
}

type Pictured = Pick<Visitor, 'name' | 'image'> & Partial<Visitor>;

/** A visitor for the blocks that show people. */
export const asPerson = ({ name, image, contact, box_bg_color }: Pictured) => ({
  first_name: name,
  image,
  contact,
  box_bg_color,
  is_visitor: 1,
});

type PhotoProps = { uri?: string; name: string; fallback: ReactElement; style: StyleProp<ViewStyle> };

export const Photo = ({ name, ...picture }: PhotoProps) => (
  <Enlargeable uri={picture.uri} label={`Image of ${name}`}>
    <Picture {...picture} />
  </Enlargeable>
);

export const VisitCard = ({ children }: { children: ReactNode }) => (
  <View style={[s.card, s.inList, styles.card]}>{children}</View>
);

type VisitorRowProps = {
  visitor: Visitor;
  onPress: () => void;
  /** The list that it stands in, if not a history of entries. */
  list?: 'exits' | 'staffExits' | 'earlier';
  /** Buttons below the entry. */
  children?: ReactNode;
};

/** A tap on an entry opens it. On a guard's lists the picture enlarges instead, or does nothing in the exit lists. */
export function VisitorRow({ visitor, onPress, list, children }: VisitorRowProps) {
  const theme = useTheme();
  const isGuard = useRole() === 'visitor';
  const isStaff = list === 'staffExits';
  const isExit = isStaff || list === 'exits';
  const { flat_number, name, contact, type_name, box_bg_color, status } = visitor;
  const person = asPerson(visitor);
  const uri = personPicture(person);
  return (
    <VisitCard>
      <View>
        <Press onPress={onPress} style={styles.entry}>
          <View style={styles.person}>
            <Picture uri={uri} fallback={<Initial person={person} />} style={styles.photo} />
            <View style={[s.fill, styles.lines]}>
              {(isStaff || check_not_empty(flat_number)) && (
                <Text style={theme.cardLabel}>{assign_empty(flat_number) || ' '}</Text>
              )}
              <Text style={theme.cardTitle}>{name}</Text>
              {check_not_empty(contact) && <Text style={theme.cardDescription}>{contact}</Text>}
            </View>
            <View style={styles.side}>
              {!isStaff && check_not_empty(type_name) && <Tag text={type_name} color={box_bg_color || undefined} />}
            </View>
          </View>
          {list !== 'earlier' && (
            <View style={[s.wrap, s.gap]}>
              <Times visitor={visitor} list={list} />
              {!isGuard && same(status, visitorStatus.rejected) && (
                <View style={[s.row, styles.rejected]}>
                  <Icon name="ban" style={[styles.ban, { color: theme.debit_color }]} />
                  <Text style={[styles.time, { color: ink.danger }]}>Rejected</Text>
                </View>
              )}
            </View>
          )}
        </Press>
        {/* These lie above the entry, because a button can't hold others. */}
        {isExit && <View collapsable={false} style={styles.overPhoto} />}
        {isGuard && !isExit && uri && (
          <Enlargeable uri={uri} label={`Image of ${name}`} style={styles.overPhoto}>
            {null}
          </Enlargeable>
        )}
        <View style={styles.call}>
          <CallButton person={person} />
        </View>
      </View>
      {children}
    </VisitCard>
  );
}

function Times({ visitor: { status, in_time, out_time }, list }: Pick<VisitorRowProps, 'visitor' | 'list'>) {
  const theme = useTheme();
  const { waiting, rejected } = visitorStatus;
  if (same(status, waiting) || same(status, rejected))
    return <Text style={styles.time}>At the gate: {format_visitor_date_time(in_time)}</Text>;
  const shown = (label: string, time: string) => {
    if (list === 'staffExits') return format(time, 'LT');
    return list === 'exits'
      ? `${label}: ${format(time, 'LT')}`
      : `${label.toUpperCase()}: ${format_visitor_date_time(time)}`;
  };
  return (
    <>
      <Text style={[styles.time, theme.visitor_in_time_box]}>{shown('In', in_time)}</Text>
      {check_not_empty(out_time) && (
        <Text style={[styles.time, theme.visitor_out_time_box]}>{shown('Out', out_time)}</Text>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  day: { marginTop: space.medium, textAlign: 'center', fontFamily: font.bold, fontSize: 14 },
  card: { gap: space.small, padding: space.medium },
  entry: { gap: space.small },
  person: { flexDirection: 'row', gap: space.medium },
  photo: { width: 56, height: 56, borderRadius: 28 },
  overPhoto: { position: 'absolute', top: 0, left: 0, width: 56, height: 56, borderRadius: 28 },
  lines: { minHeight: 56, justifyContent: 'center', gap: 2 },
  side: { alignItems: 'flex-end', minWidth: 44, maxWidth: '35%', paddingTop: 44 },
  call: { position: 'absolute', top: 0, right: 0 },
  time: { color: ink.normal, fontFamily: font.medium, fontSize: 12 },
  rejected: { gap: space.tiny },
  ban: { fontSize: 16 },
});
