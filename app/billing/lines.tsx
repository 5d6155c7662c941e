import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { Figure } from '../../protocol/billing/item-templates.ts';
import type { ApiResponse } from '../../protocol/endpoint.ts';
import { Section } from '../common/blocks/cards.tsx';
import { IconButton, Press } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { confirm } from '../common/requests/alerts.ts';
import type { Load } from '../common/requests/loading.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { ink, surface } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

type EditableLine = { id?: Figure; name: string; index?: number };

/** How a line form hands its line back. It takes the place of the `data` with which the screen was opened. */
export type HandBack = { data?: object; refresh?: boolean };

/**
 * The lines of a bill while it is edited. A line that comes back in `params` is taken once, through `receive`: it
 * replaces the line at its `index`, or is appended. A screen that needs its first `data` keeps that in its state.
 */
export function useLines<Line extends EditableLine>(
  initial: readonly Line[],
  params: HandBack,
  receive = (line: Line) => line,
) {
  const [state, setState] = useState({ lines: initial, removed: [] as Line[], taken: params.data, isChanged: false });
  if (params.refresh && params.data && params.data !== state.taken) {
    const line = receive(params.data as Line);
    const others = state.lines;
    const lines =
      line.index === undefined ? [...others, line] : others.map((old, at) => (at === line.index ? line : old));
    setState({ ...state, lines, taken: params.data, isChanged: true });
  }
  const { lines, removed, isChanged } = state;

  async function remove(line: Line) {
    if (!(await confirm(`Delete Bill item ${line.name}`, deleteQuestion))) return;
    setState(before => ({
      ...before,
      isChanged: true,
      lines: before.lines.filter(other => other !== line),
      removed: line.id ? [...before.removed, line] : before.removed,
    }));
  }
  return {
    lines,
    remove,
    /** False until a line has come back or was removed. */
    isChanged,
    /** The lines that remain and the stored ones that were removed, as requests carry them. */
    bill_item: JSON.stringify(lines),
    delete_item: JSON.stringify(removed),
  };
}

/** A bill's form until its load has a response. */
export const LoadingBill = (props: { title: string; alertTitle: string; load: Load<ApiResponse> }) => (
  <Page {...props} isForm>
    {() => null}
  </Page>
);

type LineCardsProps<Line> = {
  lines: readonly Line[];
  remove: (line: Line) => void;
  /** What a card shows under the line's name. */
  details: (line: Line) => ReactNode;
  /** Stands before each name. */
  prefix?: string;
  onEdit: (line: Line, index: number) => void;
  /** Shows "Add Bill Item". */
  onAdd?: () => void;
};

/** A card with a pencil and a bin for each line. Spread the result of `useLines` into it. */
export function LineCards<Line extends EditableLine>(props: LineCardsProps<Line>) {
  const { lines, remove, details, prefix = '', onEdit, onAdd } = props;
  const theme = useTheme();
  return (
    <>
      {lines.map((line, index) => (
        <Section key={index}>
          <View style={[s.row, styles.head]}>
            <Text style={[theme.main_title, s.fill]}>{prefix + line.name}</Text>
            <IconButton
              icon="pencil"
              label={`Edit ${line.name}`}
              color={theme.primary}
              onPress={() => onEdit(line, index)}
            />
            <IconButton icon="trash" label={`Delete ${line.name}`} color={ink.danger} onPress={() => remove(line)} />
          </View>
          <View style={s.gap}>{details(line)}</View>
        </Section>
      ))}
      {onAdd && (
        <Press
          label="Add Bill Item"
          onPress={onAdd}
          style={[s.touch, s.row, s.gap, styles.add, { borderColor: theme.primary }]}
        >
          <Icon name="plus" style={{ fontSize: 18, color: theme.primary }} />
          <Text style={[theme.main_title, { color: theme.primary }]}>Add Bill Item</Text>
        </Press>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  head: { marginVertical: -space.small, marginRight: -space.small },
  add: { minHeight: 52, borderWidth: 1, borderRadius: 12, backgroundColor: surface.card },
});
