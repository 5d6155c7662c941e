import { View } from 'react-native';
import type { OptionLists, TicketFilter, TicketKind } from '../../protocol/community/tickets.ts';
import { SelectPlaceholderOption } from '../../protocol/options.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { FilterPanel, type useFilter } from '../common/blocks/filter.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { listOf } from '../common/requests/responses.ts';
import { s } from '../common/theme/theme.ts';
import { Badge } from '../common/blocks/tiles.tsx';

type Filter = ReturnType<typeof useFilter<TicketFilter>>;

/** It counts the fields that narrow the list, which the closed panel no longer shows. */
export function TicketFilterButton({ filter }: { filter: Filter }) {
  const count = Object.values(filter.applied).filter(value => value !== '').length;
  return (
    <View>
      <IconButton icon="filter" label={count ? `Filter, ${count} set` : 'Filter'} onPress={filter.toggle} />
      <Badge count={count} inset={1} />
    </View>
  );
}

type PanelProps = { kind: TicketKind; lists: OptionLists; filter: Filter; onGo: () => void };

export function TicketFilterPanel({ kind, lists, filter, onGo }: PanelProps) {
  const picker = (label: string, key: `${'type' | 'priority' | 'status' | 'wing'}_id`, list: keyof OptionLists) => (
    <View style={s.fill}>
      <Picker<string | number>
        label={label}
        options={[SelectPlaceholderOption, ...listOf(lists[list])]}
        {...filter.of(key)}
      />
    </View>
  );
  return (
    <FilterPanel filter={filter} onGo={onGo} onClear={filter.clear}>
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
