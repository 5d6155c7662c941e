import { StyleSheet, View } from 'react-native';
import { format } from '../../../protocol/dates.ts';
import { MonthOptions, YearOptions } from '../../../protocol/options.ts';
import { today } from '../requests/today.ts';
import { divider, surface } from '../theme/colors.ts';
import { s, space } from '../theme/theme.ts';
import { PickerBox, type Choice } from './choices.tsx';

export const thisMonth = () => ({ month: format(today(), 'MM'), year: format(today(), 'YYYY') });

type Values = { month: string; year: string; balancesheet_id?: string | number };

type MonthFilterProps = {
  filter: { values: Values; set: (change: Partial<Values>) => void };
  /** Adds a picker for the book. */
  books?: readonly Choice[];
  /** Leaves "All" out of the months and years. */
  oneMonth?: boolean;
};

/** Pickers whose choice applies at once. */
export function MonthFilterBar({ filter: { values, set }, books, oneMonth }: MonthFilterProps) {
  const first = oneMonth ? 1 : 0;
  return (
    <View style={[s.gap, styles.bar]}>
      <View style={[s.row, s.gap]}>
        <View style={s.fill}>
          <PickerBox
            label="Month"
            options={MonthOptions.slice(first)}
            value={values.month}
            onChange={month => set({ month })}
          />
        </View>
        <View style={s.fill}>
          <PickerBox
            label="Year"
            options={YearOptions(today()).slice(first)}
            value={values.year}
            onChange={year => set({ year })}
          />
        </View>
      </View>
      {books && (
        <PickerBox
          label="Balance Sheet"
          options={[{ id: '0', name: 'All' }, ...books]}
          value={values.balancesheet_id}
          onChange={balancesheet_id => set({ balancesheet_id })}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { padding: space.medium, borderBottomWidth: 1, borderColor: divider, backgroundColor: surface.page },
});
