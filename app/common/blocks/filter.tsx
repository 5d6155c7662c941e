import { useState, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { format_date, type Period } from '../../../protocol/dates.ts';
import { useEndsToday } from '../requests/today.ts';
import { divider, ink, surface } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { Form } from './form-keys.tsx';
import { DateBox, DateField, useForm } from './form.tsx';
import { Button, IconButton, Press } from './press.tsx';

/**
 * A list's filter. The fields edit `values`; the list loads with `applied`, which follows on "Go" and on a reload:
 *
 *     const filter = useFilter(monthSoFar(today()));
 *     const load = filter.applyOnReload(useLoad(LIST_URL, filter.applied));
 *
 * Closing the panel drops what was not applied, unless it `keepsChoices` for the next reload. A reload closes it, unless it
 * `staysOpen`. A period that ends today moves along after midnight, unless it `keepsEnd`.
 */
export function useFilter<Values extends object>(
  initial: Values,
  { keepsChoices = false, staysOpen = false, keepsEnd = false } = {},
) {
  const form = useForm(initial);
  const [applied, setApplied] = useState(initial);
  useEndsToday(form.values, change => keepsEnd || form.set(change));
  useEndsToday(applied, change => keepsEnd || setApplied(before => ({ ...before, ...change })));
  const [isOpen, setOpen] = useState(false);
  const toggle = () => {
    // Otherwise the summary would name one period above the figures of another.
    if (isOpen && !keepsChoices) form.set(applied);
    setOpen(!isOpen);
  };
  const applyOnReload = <Loaded extends { reload: () => void }>(load: Loaded): Loaded => ({
    ...load,
    reload() {
      if (!staysOpen) setOpen(false);
      if (JSON.stringify(form.values) === JSON.stringify(applied)) load.reload();
      else setApplied(form.values);
    },
  });
  return { ...form, applied, isOpen, toggle, applyOnReload };
}

type PeriodFilter = { values: Period; set: (change: Partial<Period>) => void; isOpen: boolean; toggle: () => void };
type FilterProps = { filter: PeriodFilter; onGo: () => void };

const dayOf = ({ values, set }: PeriodFilter, key: keyof Period) => ({
  value: values[key],
  onChange: (day: string) => set({ [key]: day }),
});

/** The two dates and "Go" in one row that always shows. */
export function PeriodBar({ filter, onGo }: FilterProps) {
  const theme = useTheme();
  return (
    <View style={[s.row, styles.bar]}>
      <View style={s.fill}>
        <DateBox label="Start Date" placeholder="Start Date" {...dayOf(filter, 'start_date')} />
      </View>
      <View style={s.fill}>
        <DateBox label="End Date" placeholder="End Date" {...dayOf(filter, 'end_date')} />
      </View>
      <Button text="Go" color={theme.credit_color} onPress={onGo} style={styles.go} />
    </View>
  );
}

/** Opens and closes the `FilterPanel` from the header. */
export const FilterButton = ({ filter }: { filter: { toggle: () => void } }) => (
  <IconButton icon="filter" label="Filter" onPress={filter.toggle} />
);

/** "From", "To", the screen's own fields and "Go", while the filter is open. Put it `above` the list. */
export function FilterPanel({ filter, onGo, children }: FilterProps & { children?: ReactNode }) {
  const theme = useTheme();
  if (!filter.isOpen) return null;
  return (
    <ScrollView style={styles.panel} contentContainerStyle={styles.fields} keyboardShouldPersistTaps="handled">
      <Form onSubmit={onGo}>
        <View style={[s.row, s.gap]}>
          <View style={s.fill}>
            <DateField label="From" {...dayOf(filter, 'start_date')} />
          </View>
          <View style={s.fill}>
            <DateField label="To" {...dayOf(filter, 'end_date')} />
          </View>
        </View>
        {children}
      </Form>
      <Button text="Go" color={theme.credit_color} onPress={onGo} />
    </ScrollView>
  );
}

/** The filter in words. A tap opens and closes the `FilterPanel`. */
export function PeriodSummary({ filter, ledger }: Pick<FilterProps, 'filter'> & { ledger?: string }) {
  const theme = useTheme();
  const { start_date, end_date } = filter.values;
  return (
    <Press onPress={filter.toggle} style={[s.between, s.gap, styles.summary]}>
      <View style={[s.fill, styles.lines]}>
        <Text style={[theme.cardLabel, { color: ink.strong }]}>
          {`From: ${format_date(start_date)} To: ${format_date(end_date)}`}
        </Text>
        {!!ledger && <Text style={theme.caption}>{`Ledger Account: ${ledger}`}</Text>}
      </View>
      <Icon name={filter.isOpen ? 'chevron-up' : 'chevron-down'} style={theme.field_icon} />
    </Press>
  );
}

const edged = { borderBottomWidth: 1, borderColor: divider, backgroundColor: surface.page };

const styles = StyleSheet.create({
  bar: { ...edged, gap: space.small, padding: space.medium },
  go: { height: 48, paddingHorizontal: space.medium, minWidth: 48 },
  panel: { ...edged, flexGrow: 0 },
  fields: { gap: space.medium, padding: space.large },
  summary: { minHeight: 44, paddingHorizontal: space.large, paddingTop: space.medium },
  lines: { gap: 2 },
});
