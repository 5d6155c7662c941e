import { memo, useCallback, useDeferredValue, useLayoutEffect, useMemo, useRef, useState, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import {
  displayOf,
  get_status_color,
  legendCounts,
  type UnitShown,
  type View as GridView,
  type ViewData,
} from '../../protocol/unitstatus.ts';
import { readWing, type UnitLegend, type Wing } from '../../protocol/units.ts';
import { amountText, check_not_empty, same, toNumber } from '../../protocol/values.ts';
import { tell } from './alerts.tsx';
import { Icon } from './icon.tsx';
import { Loading, Press } from './press.tsx';
import { useTheme } from './role.tsx';
import { useMemberUser } from './session.ts';
import { s, space } from './theme.ts';
import { WingTabs } from './wings.tsx';

/** A wing as it was sent, or as a screen holds it. */
type GivenWing = Pick<Wing, 'id' | 'name'> & { [Key in keyof Wing]?: unknown };

export type UnitGridProps = ViewData & {
  wings: readonly GivenWing[];
  /** The wing shown first, or the one that the screen says is shown. */
  wing_id?: number | string;
  legend: readonly UnitLegend[];
  view?: GridView;
  /** The society's type; the entered society's unless said. */
  type?: number | string;
  /** The shown wing's data is on its way. */
  loading?: boolean;
  onUnit?: (unit: UnitShown, wing: Wing, floor: number, position: number) => void;
  onWing?: (wing: Wing) => void;
};

const committee = 'Custom';

/** The society's wings with their units floor by floor, coloured by what a feature knows of them. */
export function UnitGrid({ wings, wing_id, legend, view, type, loading, onUnit, onWing, ...data }: UnitGridProps) {
  const entered = useMemberUser();
  const kind = type ?? entered?.type ?? 1;
  const [chosen, setChosen] = useState(wing_id);
  const sent = wings.find(wing => same(wing.id, chosen)) ?? wings[0];
  const wing = useMemo(() => sent && readWing(sent), [sent]);
  const { selected_unit, receiptArr, advancedArr, notification, owner_id } = data;
  const floors = useMemo(() => {
    const known = { selected_unit, receiptArr, advancedArr, notification, owner_id };
    return wing?.id === committee
      ? []
      : (wing?.floor_info ?? []).map(units => units.map(unit => displayOf(view, known, unit)));
  }, [wing, view, selected_unit, receiptArr, advancedArr, notification, owner_id]);
  const press = useSteady((unit: UnitShown, floor: number, position: number) => {
    if (unit.status === 14) void tell('Register', 'Already register on this unit.');
    else onUnit?.(unit, wing, floor, position);
  });
  if (!wing) return null;

  const choose = (next: GivenWing) => {
    setChosen(next.id);
    onWing?.(readWing(next));
  };
  return (
    <View style={s.fill}>
      <WingTabs wings={wings} wing_id={wing.id} onChoose={choose} />
      {wing.id !== committee && <Legend legend={legend} counts={loading ? {} : legendCounts(floors, kind)} />}
      {loading ? (
        <Loading text="Loading" />
      ) : (
        <Floors key={wing.id} floors={floors} legend={legend} rows={same(kind, 2)} onPress={onUnit && press} />
      )}
    </View>
  );
}

/** The same function at every drawing, so that the boxes that take it need not be drawn again. */
export function useSteady<Ask extends unknown[]>(newest: (...ask: Ask) => void) {
  const held = useRef(newest);
  useLayoutEffect(() => void (held.current = newest));
  return useCallback((...ask: Ask) => held.current(...ask), []);
}

export function Legend({ legend, counts }: { legend: readonly UnitLegend[]; counts?: Record<number, number> }) {
  const theme = useTheme();
  return (
    <View style={[s.wrap, styles.legend]}>
      {legend.map(({ id, name, box_bg_color }) => (
        <View key={id} style={s.center}>
          <View style={[s.row, styles.sign]}>
            <View style={[styles.square, { backgroundColor: box_bg_color }]} />
            {counts && <Text style={theme.cardLabel}>({counts[id] ?? 0})</Text>}
          </View>
          <Text style={theme.notification_desc}>{name}</Text>
        </View>
      ))}
    </View>
  );
}

type FloorsProps = {
  floors: readonly (readonly UnitShown[])[];
  legend: readonly UnitLegend[];
  /** Rows of houses: the lowest first, and every row wraps. Buildings stand with their top floor first. */
  rows: boolean;
  /** Closed units stand there like the others. Elsewhere they leave a gap. */
  withClosed?: boolean;
  onPress?: (unit: UnitShown, floor: number, position: number) => void;
};

/** The units as boxes. A wing can have a thousand: a box is plain, and drawn again only when its unit changed. */
export function Floors({ floors, legend, rows, withClosed, onPress }: FloorsProps) {
  const theme = useTheme();
  const wraps = rows || floors.length === 1;
  const order = [...floors.keys()];
  if (!rows) order.reverse();
  // What fits on the screen is there at once, the floors below follow while nothing waits for them.
  const count = useDeferredValue(floors.length, 12);
  const drawn = order.slice(0, count).map(floor => (
    <View key={floor} style={wraps ? [s.wrap, styles.wrapped] : s.row}>
      {floors[floor].map((unit, position) => (
        <UnitBox
          key={position}
          unit={unit}
          colors={get_status_color(unit, legend)}
          floor={floor}
          position={position}
          withClosed={withClosed}
          onPress={onPress}
        />
      ))}
      {wraps && <EndOfLine />}
    </View>
  ));
  return (
    <ScrollView style={theme.ap.floor} contentContainerStyle={styles.panel}>
      {wraps ? drawn : <Sideways>{drawn}</Sideways>}
    </ScrollView>
  );
}

/** Room for as many boxes as a line can hold: the last line begins at the left like the others. */
const EndOfLine = () => Array.from({ length: 9 }, (_, index) => <View key={index} style={styles.end} />);

const Sideways = ({ children }: { children: ReactNode }) => (
  <ScrollView horizontal contentContainerStyle={styles.sideways}>
    <View>{children}</View>
  </ScrollView>
);

type BoxProps = Pick<FloorsProps, 'withClosed' | 'onPress'> & {
  unit: UnitShown;
  colors?: UnitLegend;
  floor: number;
  position: number;
};

const UnitBox = memo(
  function UnitBox({ unit, colors, floor, position, withClosed, onPress }: BoxProps) {
    const theme = useTheme();
    if (unit.status === 4 && !withClosed) return <View style={[theme.ap.unit_box, styles.box, styles.closed]} />;
    const { box_bg_color: backgroundColor, box_depth_color: borderBottomColor } = colors ?? {};
    const style = [theme.ap.unit_box, s.center, styles.box, { backgroundColor, borderBottomColor }];
    const content = (
      <>
        <Ticks notice={unit.notification} />
        <Text style={theme.unit}>{unit.number}</Text>
        <Lines unit={unit} />
      </>
    );
    if (!onPress) return <View style={style}>{content}</View>;
    return (
      <Press
        label={`${unit.number ?? ''} ${colors?.name ?? ''}`.trim()}
        onPress={() => onPress(unit, floor, position)}
        style={style}
      >
        {content}
      </Press>
    );
  },
  (before, after) => before.unit === after.unit && before.colors === after.colors && before.onPress === after.onPress,
);

/** The small lines under a unit's number: what is due, how it was paid, how many documents there are. */
function Lines({ unit }: { unit: UnitShown }) {
  const { unit_small_box: small } = useTheme();
  const { status, total_amount, overdues, payment_type, advanced_total_amount, document_count, bg_color } = unit;
  const documents = toNumber(document_count);
  return (
    <>
      {status === 11 && <Text style={small}>{payment_type ?? 'No Dues'}</Text>}
      {status === 20 && <Text style={small}>{overdues} days</Text>}
      {status !== 11 && check_not_empty(total_amount) && <Text style={small}>₹ {amountText(total_amount)}</Text>}
      {check_not_empty(advanced_total_amount) && (
        <Text style={[small, styles.advance]}>₹ {amountText(advanced_total_amount)}</Text>
      )}
      {documents > 0 && (
        <Text style={[small, { backgroundColor: bg_color }]}>{`Doc${documents > 1 ? 's' : ''} - ${documents}`}</Text>
      )}
    </>
  );
}

/** Whether the unit has read its notice. */
function Ticks({ notice }: { notice: UnitShown['notification'] }) {
  const read = notice && { 0: '#ddd', 1: '#2196f3' }[toNumber(notice.is_read)];
  if (!read) return null;
  return (
    <View style={[s.row, styles.ticks]}>
      <Icon name="check" style={{ fontSize: 10, color: read }} />
      <Icon name="check" style={{ fontSize: 10, color: read }} />
    </View>
  );
}

const styles = StyleSheet.create({
  legend: { justifyContent: 'center', gap: space.large, paddingHorizontal: space.medium, paddingBottom: space.medium },
  sign: { gap: space.tiny },
  square: { width: 14, height: 14, borderRadius: 3 },
  panel: { flexGrow: 1 },
  wrapped: { justifyContent: 'center' },
  end: { width: 70 + 2 * space.tiny },
  sideways: { flexGrow: 1, justifyContent: 'center' },
  box: { height: 68, borderRadius: 4, borderBottomWidth: 5, overflow: 'hidden' },
  closed: { boxShadow: 'none', borderBottomWidth: 0 },
  advance: { backgroundColor: '#318ea0', paddingHorizontal: 4 },
  ticks: { position: 'absolute', top: 2, right: 2 },
});
