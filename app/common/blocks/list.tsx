import type { ReactElement, ReactNode } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import type { ApiResponse } from '../../../protocol/endpoint.ts';
import { useScrollFocus } from '../../platform/focus-scope';
import type { Load, Pages } from '../requests/loading.ts';
import { listOf, rowsOf } from '../requests/responses.ts';
import { ink } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { Picture } from './picture.tsx';
import { Button, Paused, Press } from './press.tsx';
import { Empty, Frame, usePullToRefresh, Waiting, type FrameProps } from './screen.tsx';

type RowsProps<Row> = {
  rows: readonly Row[];
  row: (row: Row) => ReactElement;
  /** Shown above the rows; scrolls with them. */
  top?: ReactElement;
  /** Shown when there are no rows; the response's `message` by default. */
  message?: string;
  keyOf?: (row: Row) => string | number | undefined;
  onEnd?: () => void;
};

type ListProps<Result, Row> = Omit<FrameProps, 'load' | 'children'> &
  Omit<RowsProps<Row>, 'rows'> & {
    load: Load<Result>;
    /** The response's `data` by default, and none where its `total` is 0. */
    rows?: readonly Row[];
    /** Fixed above the list: wing tabs, totals, filters. */
    above?: ReactNode;
    /** Shows the round "+" button. */
    onAdd?: () => void;
  };

/** A list that fills the screen: loading, empty and failed states, pulling to reload, paging, the "+" button. */
export function ListScreen<
  Result extends ApiResponse,
  Row = Result extends { data?: (infer Listed)[] } ? Listed : never,
>({ load, rows, row, top, message, keyOf, onEnd, above, onAdd, ...frame }: ListProps<Result, Row>) {
  return (
    <Frame {...frame} load={load}>
      {above}
      {/* Before the rows, so that Tab reaches it however long the list is. */}
      {onAdd && <RoundButton icon="plus" label="Add" onPress={onAdd} />}
      <List {...{ load, rows, row, top, message, keyOf, onEnd }} />
    </Frame>
  );
}

/** The same without its frame, for a list that is only a part of a screen. Show its failures with `useFailureAlert`. */
export function List<Row>({
  load,
  rows,
  message,
  onEnd,
  ...others
}: Pick<ListProps<ApiResponse, Row>, keyof RowsProps<Row> | 'load'>) {
  const list = load as unknown as Partial<Pages<Row>>;
  if (!load.response || load.stale) return <Waiting load={load} />;
  return (
    <Paused when={load.outdated} style={s.fill}>
      <Rows
        {...others}
        load={load}
        rows={listOf(rows ?? list.rows ?? rowsOf(list.response ?? {}))}
        message={message ?? load.response.message}
        onEnd={onEnd ?? list.more}
      />
    </Paused>
  );
}

const idOf = (row: unknown) => (row as { id?: string | number }).id;

function Rows<Row>({
  load,
  rows,
  row,
  top,
  message,
  keyOf = idOf,
  onEnd,
}: RowsProps<Row> & { load: Load<ApiResponse> & { stalled?: boolean } }) {
  const role = rows.length ? 'list' : undefined;
  return (
    <FlatList
      ref={useScrollFocus()}
      role={role}
      data={rows}
      keyExtractor={(item, index) => String(keyOf(item) ?? `at ${index}`)}
      renderItem={({ item }) => <View role="listitem">{row(item)}</View>}
      ListHeaderComponent={top && <View role={role && 'listitem'}>{top}</View>}
      ListEmptyComponent={<Empty text={message} />}
      ListFooterComponent={
        load.stalled && onEnd ? (
          <View role={role && 'listitem'}>
            <Button text="Try again" onPress={onEnd} style={styles.again} />
          </View>
        ) : undefined
      }
      contentContainerStyle={styles.rows}
      initialNumToRender={15}
      windowSize={11}
      onEndReached={onEnd}
      onEndReachedThreshold={1}
      keyboardShouldPersistTaps="handled"
      refreshControl={usePullToRefresh(load)}
    />
  );
}

type RoundButtonProps = { icon: string; label: string; onPress: () => void };

/** Floats over the lower right corner of a list, as part of its `above`. */
export function RoundButton({ icon, ...press }: RoundButtonProps) {
  const theme = useTheme();
  return (
    <Press {...press} style={[s.center, styles.round, { backgroundColor: theme.primary }]}>
      <Icon name={icon} style={[theme.icon, styles.glyph]} />
    </Press>
  );
}

type RowProps = {
  onPress?: () => void;
  left?: ReactNode;
  right?: ReactNode;
  /** A separate button at the right of the row. */
  beside?: ReactNode;
  /** Says in words why this row is set apart, such as "Not active". The row is then grey, or `statusColor`. */
  status?: string;
  statusColor?: string;
  children: ReactNode;
};

/** One row of a list. A pressable row ends in an arrow unless it has `right` or `beside`. */
export function Row({ onPress, left, right, beside, status, statusColor = '#ddd', children }: RowProps) {
  const theme = useTheme();
  const style = [theme.cardItem, status ? { backgroundColor: statusColor } : null];
  const inner = beside ? [s.row, s.fill, styles.inner] : style;
  const row = (
    <Press onPress={onPress} style={inner}>
      {left}
      <View style={[s.fill, styles.lines]}>
        {children}
        {!!status && (
          <View style={[s.row, styles.status]}>
            <Tag text={status} />
          </View>
        )}
      </View>
      {right ?? (onPress && !beside && <Icon name="angle-right" style={theme.card_next_icon} />)}
    </Press>
  );
  if (!beside) return row;
  return (
    <View style={style}>
      {row}
      {beside}
    </View>
  );
}

/** A short text on a colour: a type, a role, a status. */
export function Tag({ text, color = ink.normal }: { text: string; color?: string }) {
  const theme = useTheme();
  return (
    <View style={[theme.badge_main, s.shrink, { backgroundColor: color, borderColor: color }]}>
      <Text style={theme.badge_text_label}>{text}</Text>
    </View>
  );
}

type PictureRowProps = { picture?: string; fallback: string; title: string; onPress?: () => void };

export function PictureRow({ picture, fallback, title, onPress }: PictureRowProps) {
  const theme = useTheme();
  return (
    <Row onPress={onPress} left={<Picture uri={picture} fallback={fallback} style={styles.picture} />}>
      <Text style={theme.cardTitle}>{title}</Text>
    </Row>
  );
}

const styles = StyleSheet.create({
  // The last row stays clear of the round button.
  rows: { flexGrow: 1, paddingBottom: 88 },
  again: { alignSelf: 'center', marginTop: space.large },
  round: {
    zIndex: 1,
    position: 'absolute',
    right: space.large,
    bottom: space.large,
    width: 56,
    height: 56,
    borderRadius: 28,
    boxShadow: '0px 4px 12px rgba(0, 0, 0, 0.25)',
  },
  glyph: { fontSize: 26 },
  inner: { gap: space.medium },
  lines: { gap: 2 },
  status: { marginTop: 2 },
  picture: { width: 60, height: 60, borderRadius: 8 },
});
