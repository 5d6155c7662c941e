import { View } from 'react-native';
import type { OptionLists, TicketFilter, TicketKind } from '../../protocol/community/tickets.ts';
import { Picker, withSelect } from '../common/blocks/choices.tsx';
import { FilterPanel, type useFilter } from '../common/blocks/filter.tsx';
import { listOf } from '../common/requests/responses.ts';
import { s } from '../common/theme/theme.ts';

type Filter = ReturnType<typeof useFilter<TicketFilter>>;

type PanelProps = { kind: TicketKind; lists: OptionLists; filter: Filter; onGo: () => void };

export function TicketFilterPanel({ kind, lists, filter, onGo }: PanelProps) {
  const picker = (label: string, key: `${'type' | 'priority' | 'status' | 'wing'}_id`, list: keyof OptionLists) => (
    <View style={s.fill}>
      <Picker<string | number>
        label={label}
        options={list === 'wings' ? withSelect(lists.wings) : listOf(lists[list])}
        {...filter.of(key)}
      />
    </View>
  );
  return (
    <FilterPanel filter={filter} onGo={onGo}>
      <View style={[s.row, s.gap]}>
        {picker('Type', 'type_id', `${kind}_types`)}
        {picker('Prority', 'priority_id', `${kind}_prorities`)}
      </View>
      <View style={[s.row, s.gap]}>
        {picker('Status', 'status_id', `${kind}_status`)}
        {picker('Wing', 'wing_id', 'wings')}
      </View>
    </FilterPanel>
  );
}
