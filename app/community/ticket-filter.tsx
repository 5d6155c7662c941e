import { ScrollView, StyleSheet, View } from 'react-native';
import { noFilter, type OptionLists, type TicketFilter, type TicketKind } from '../../protocol/community/tickets.ts';
import { SelectPlaceholderOption } from '../../protocol/options.ts';
import { Picker } from '../common/choices.tsx';
import { ink, surface } from '../common/colors.ts';
import { DateField, type useForm } from '../common/form.tsx';
import { Button } from '../common/press.tsx';
import { listOf } from '../common/responses.ts';
import { useTheme } from '../common/role.tsx';
import { s, space } from '../common/theme.ts';

type FilterProps = {
  kind: TicketKind;
  lists: OptionLists;
  form: ReturnType<typeof useForm<TicketFilter>>;
  onApply: (filter: TicketFilter) => void;
};

export function FilterPanel({ kind, lists, form, onApply }: FilterProps) {
  const theme = useTheme();
  const date = (label: string, key: 'start_date' | 'end_date') => (
    <View style={s.fill}>
      <DateField label={label} {...form.of(key)} />
    </View>
  );
  const picker = (label: string, key: `${'type' | 'priority' | 'status' | 'wing'}_id`, list: keyof OptionLists) => (
    <View style={s.fill}>
      <Picker<string | number>
        label={label}
        options={[SelectPlaceholderOption, ...listOf(lists[list])]}
        {...form.of(key)}
      />
    </View>
  );
  return (
    <ScrollView style={styles.panel} contentContainerStyle={styles.fields}>
      <View style={styles.pair}>
        {date('From', 'start_date')}
        {date('To', 'end_date')}
      </View>
      <View style={styles.pair}>
        {picker('Type', 'type_id', `${kind}_types`)}
        {picker('Prority', 'priority_id', `${kind}_prorities`)}
      </View>
      <View style={styles.pair}>
        {picker('Status', 'status_id', `${kind}_status`)}
        {picker('Wing', 'wing_id', 'wings')}
      </View>
      <View style={styles.pair}>
        <Button text="Clear" color={ink.muted} style={s.fill} onPress={() => onApply(noFilter)} />
        <Button text="Go" color={theme.credit_color} style={s.fill} onPress={() => onApply(form.values)} />
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  panel: { flexGrow: 0, backgroundColor: surface.card },
  fields: { padding: space.medium, gap: space.medium },
  pair: { flexDirection: 'row', gap: space.small },
});
