import { memo, useCallback, useDeferredValue, useLayoutEffect, useMemo, useRef, useState, type ReactNode } from 'react';
import { FlatList, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import type { ApiResponse } from '../../../protocol/endpoint.ts';
import { societyType } from '../../../protocol/society/societies.ts';
import {
  displayOf,
  get_status_color,
  gridStatus,
  legendCounts,
  linesOf,
  type View as GridView,
  type Notice,
  type UnitLine,
  type UnitShown,
  type ViewData,
} from '../../../protocol/unit-status.ts';
import { readWing, unitStatus, type UnitLegend, type Wing } from '../../../protocol/units.ts';
import { assign_empty, same } from '../../../protocol/values.ts';
import { Loading, Press } from '../blocks/press.tsx';
import { Empty, usePullToRefresh } from '../blocks/screen.tsx';
import { inform } from '../requests/alerts.ts';
import type { Load } from '../requests/loading.ts';
import { useMemberUser } from '../requests/session.ts';
import { ink } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { RoleProvider, useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { ColumnScroll } from './unit-grid-scroll.tsx';
import { WingTabs } from './wings.tsx';

/** A wing as it was sent, or as a screen holds it. */
type GivenWing = Pick<Wing, 'id' | 'name'> & { [Key in keyof Wing]?: unknown };

export type UnitGridProps = ViewData & {
  wings: readonly GivenWing[];
  /** The wing shown first. */
  wing_id?: number | string;
  legend: readonly UnitLegend[];
  view?: GridView;
  /** The society's type; the entered society's by default. */
  type?: number | string;
  /** The shown wing's data is loading. */
  loading?: boolean;
  /** Reloaded when the units are pulled down. */
  load?: Load<ApiResponse>;
  /** Shown instead of units under the committee's tab. */
  committee?: ReactNode;
  onUnit?: (unit: UnitShown, wing: Wing, floor: number, position: number) => void;
  onWing?: (wing: Wing) => void;
};

/**
 * The society's wings with their units floor by floor, coloured by their status in a `view`. It fills a `Frame`
 * and scrolls by itself. It looks alike in every role app.
 */
export function UnitGrid(props: UnitGridProps) {
  const { wings, legend, view, loading, onUnit, onWing } = props;
  const { selected_unit, receiptArr, advancedArr, notification, owner_id } = props;
  const entered = useMemberUser();
  const type = props.type ?? entered?.type ?? societyType.building;
  const [chosen, setChosen] = useState(props.wing_id);
  const sent = wings.find(wing => same(wing.id, chosen)) ?? wings[0];
  const wing = useMemo(() => sent && readWing(sent), [sent]);
  const floors = useMemo(() => {
    const data = { selected_unit, receiptArr, advancedArr, notification, owner_id };
    return (wing?.floor_info ?? []).map(units => units.map(unit => displayOf(view, data, unit)));
  }, [wing, view, selected_unit, receiptArr, advancedArr, notification, owner_id]);
  if (!wing) return <Empty text="No wings yet." />;

  const choose = (next: GivenWing) => {
    setChosen(next.id);
    onWing?.(readWing(next));
  };
  const press = (unit: UnitShown, floor: number, position: number) => {
    if (unit.status === gridStatus.registered) void inform('Register', 'Already register on this unit.');
    else onUnit?.(unit, wing, floor, position);
  };
  const units = (
    <>
      <Legend legend={legend} counts={loading ? {} : legendCounts(floors, type)} />
      {loading ? (
        <Loading text="Loading" />
      ) : (
        <Floors
          key={wing.id}
          {...{ floors, legend }}
          rows={same(type, societyType.rowHouses)}
          load={props.load}
          onPress={onUnit && press}
        />
      )}
    </>
  );
  return (
    <RoleProvider role="admin">
      <View style={[s.fill, styles.grid]}>
        <WingTabs wings={wings} wing_id={wing.id} onChoose={choose} />
        {wing.id === 'Custom' ? props.committee : units}
      </View>
    </RoleProvider>
  );
}

/** A function that keeps its identity across renders, so that memoised boxes need not render again. */
export function useStableCallback<Args extends unknown[]>(newest: (...args: Args) => void) {
  const held = useRef(newest);
  useLayoutEffect(() => void (held.current = newest));
  return useCallback((...args: Args) => held.current(...args), []);
}

export function Legend({ legend, counts }: { legend: readonly UnitLegend[]; counts?: Record<number, number> }) {
  const theme = useTheme();
  return (
    <View style={[s.wrap, styles.legend]}>
      {legend.map(({ id, name, box_bg_color }) => (
        <View key={id} style={s.center}>
          <View style={[s.row, styles.sign]}>
            <View style={[styles.square, { backgroundColor: box_bg_color }]} />
            {counts && <Text style={theme.cardLabel}>{`(${counts[id] ?? 0})`}</Text>}
          </View>
          <Text style={theme.caption}>{name}</Text>
        </View>
      ))}
    </View>
  );
}

type FloorsProps = {
  floors: readonly (readonly UnitShown[])[];
  legend: readonly UnitLegend[];
  /** Rows of houses: the lowest first, and every row wraps. Buildings show their top floor first. */
  rows: boolean;
  /** Shows closed units as boxes instead of gaps. */
  withClosed?: boolean;
  load?: Load<ApiResponse>;
  onPress?: (unit: UnitShown, floor: number, position: number) => void;
};

const margin = space.tiny;
const cell = { width: 70 + 2 * margin, height: 62 + 2 * margin };

/** The units as boxes. A wing can have a thousand: only the lines near the screen are drawn. */
export function Floors({ floors, legend, rows, withClosed, load, onPress }: FloorsProps) {
  const window = useWindowDimensions();
  const pulling = usePullToRefresh(load);
  const press = useStableCallback<Parameters<Required<FloorsProps>['onPress']>>((...args) => onPress?.(...args));
  const [width, setWidth] = useState(Math.min(window.width, s.column.maxWidth));
  const longest = Math.max(1, ...floors.map(units => units.length));
  const fitting = Math.max(1, Math.floor((width - 2 * margin) / cell.width));
  const across = rows || floors.length === 1 ? Math.min(longest, fitting) : longest;
  // Visible columns render at once; those off screen follow in a deferred render.
  const drawn = Math.min(across, useDeferredValue(Infinity, fitting + 2));
  const lines = (rows ? [...floors.keys()] : [...floors.keys()].reverse()).flatMap(floor =>
    Array.from({ length: Math.ceil(floors[floor].length / across) }, (_, line) => ({ floor, from: line * across })),
  );
  const line = ({ item: { floor, from } }: { item: (typeof lines)[number] }) => (
    <View style={[styles.line, { width: across * cell.width }]}>
      {floors[floor]
        .slice(from, from + drawn)
        .map((unit, index) =>
          unit.status === unitStatus.closed && !withClosed ? (
            <View key={index} style={cell} />
          ) : (
            <UnitBox
              key={index}
              {...{ unit, floor, rows }}
              position={from + index}
              colors={get_status_color(unit, legend)}
              onPress={onPress && press}
            />
          ),
        )}
    </View>
  );
  return (
    <ColumnScroll columns={across} columnWidth={cell.width} width={width} onWidth={setWidth}>
      <FlatList
        role="group"
        aria-label="Units"
        data={lines}
        renderItem={line}
        keyExtractor={({ floor, from }) => `${floor} ${from}`}
        getItemLayout={(_, index) => ({ index, length: cell.height, offset: index * cell.height })}
        initialNumToRender={Math.ceil((window.height - 150) / cell.height)}
        maxToRenderPerBatch={Math.ceil(60 / across)}
        windowSize={5}
        refreshControl={pulling}
        contentContainerStyle={styles.panel}
      />
    </ColumnScroll>
  );
}

type BoxProps = Pick<FloorsProps, 'rows' | 'onPress'> & {
  unit: UnitShown;
  colors?: UnitLegend;
  floor: number;
  position: number;
};

/** Every change of a wing creates new unit objects, so boxes are compared by value. */
const isAlike = (before: BoxProps, after: BoxProps) =>
  before.onPress === after.onPress && JSON.stringify(before) === JSON.stringify(after);

const UnitBox = memo(function UnitBox({ unit, colors, floor, position, rows, onPress }: BoxProps) {
  const theme = useTheme();
  const fill = colors && { backgroundColor: colors.box_bg_color, borderBottomColor: colors.box_depth_color };
  const style = [theme.ap.unit_box, styles.box, fill];
  const textColor = !colors && styles.unfilled;
  const lines = linesOf(unit, rows);
  // Colour alone must not tell the status: a box with nothing else to say names it.
  const shownLines: UnitLine[] = lines.length || !colors ? lines : [{ text: colors.name }];
  const content = (
    <>
      <Text numberOfLines={1} allowFontScaling={false} style={[theme.unit, styles.number, textColor]}>
        {unit.number}
      </Text>
      {shownLines.map(({ text, background }, index) => (
        <Text
          key={index}
          numberOfLines={1}
          allowFontScaling={false}
          style={[theme.unit_small_box, styles.small, background ? { backgroundColor: background } : textColor]}
        >
          {text}
        </Text>
      ))}
      {unit.notification && <Ticks {...unit.notification} />}
    </>
  );
  if (!onPress) return <View style={style}>{content}</View>;
  const name = `${assign_empty(unit.number)} ${colors?.name ?? ''}`.trim();
  const label = [name, ...lines.map(({ text }) => text)].join(', ');
  return (
    <Press label={label} onPress={() => onPress(unit, floor, position)} style={style}>
      {content}
    </Press>
  );
}, isAlike);

/** Whether the unit has read its notice. */
function Ticks({ is_read }: Notice) {
  const color = { 0: '#ddd', 1: '#1565FF' }[assign_empty(is_read)];
  if (!color) return null;
  return (
    <View style={[s.row, styles.ticks, same(is_read, 1) && styles.read]}>
      <Icon name="check" style={{ fontSize: 10, color }} />
      <Icon name="check" style={{ fontSize: 10, color, marginLeft: -6 }} />
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { backgroundColor: '#fff' },
  legend: {
    justifyContent: 'center',
    columnGap: space.large,
    rowGap: space.small,
    paddingHorizontal: space.medium,
    paddingBottom: space.medium,
  },
  sign: { gap: space.tiny },
  square: { width: 14, height: 14, borderRadius: 3 },
  panel: { padding: margin },
  line: { flexDirection: 'row', alignSelf: 'center' },
  box: {
    height: cell.height - 2 * margin,
    justifyContent: 'center',
    borderRadius: 5,
    borderBottomWidth: 5,
    borderBottomColor: 'transparent',
  },
  number: { lineHeight: 17 },
  small: { lineHeight: 12 },
  unfilled: { color: ink.normal },
  ticks: { position: 'absolute', top: 2, right: 2, paddingHorizontal: 1, borderRadius: 5 },
  // Blue ticks would be lost on the colours of the boxes.
  read: { backgroundColor: '#fff' },
});
