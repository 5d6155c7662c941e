import { useState } from 'react';
import { View } from 'react-native';
import { lastDays, type Period } from '../../protocol/dates.ts';
import { VISITOR_OUT_SAVE_URL } from '../../protocol/gatekeeper/entries.ts';
import { listMode, VISITOR_LIST_URL, type Visitor, type VisitorListFilter } from '../../protocol/security/visitors.ts';
import { same } from '../../protocol/values.ts';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { FilterButton, FilterPanel, PeriodSummary, useFilter } from '../common/blocks/filter.tsx';
import { DateField, useForm } from '../common/blocks/form.tsx';
import { List, ListScreen } from '../common/blocks/list.tsx';
import { Button, IconButton } from '../common/blocks/press.tsx';
import { Frame, useFailureAlert } from '../common/blocks/screen.tsx';
import { SearchBox, useSearch } from '../common/blocks/search-box.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { useAction, useLoad, usePages } from '../common/requests/loading.ts';
import { today, useEndsToday, useToday } from '../common/requests/today.ts';
import { byDay, VisitorRow } from '../common/society/visits.tsx';
import { ink } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

type ListParams = { data?: VisitorListFilter; title?: string };
const searchHint = 'Enter flat number or visitor name or mobile number';

/** The rows of a guard's list, with "Out" for those who are inside. */
function useVisitRows(title: string, visits: Visitor[] | undefined, list?: 'exits' | 'staffExits') {
  const theme = useTheme();
  const { navigate } = useNavigation();
  const out = useAction(VISITOR_OUT_SAVE_URL, { title, silent: true });
  const markOut = async ({ id }: Visitor) => {
    if (await confirm(list ? 'Visitor Out' : 'Visitor Exit', 'Are you sure?')) await out.run({ id });
  };
  const look =
    list === 'staffExits'
      ? { color: 'transparent', textStyle: { color: theme.debit_color, fontSize: 22 } }
      : { color: theme.credit_color };
  return byDay(visits, visitor => (
    <VisitorRow visitor={visitor} list={list} onPress={() => navigate('VisitorInOut', { data: visitor })}>
      {same(visitor.current_mode, listMode.inside) && (
        <Button text="Out" {...look} disabled={out.busy} onPress={() => markOut(visitor)} />
      )}
    </VisitorRow>
  ));
}

export function GatekeeperVisitorList({ route }: ScreenProps<ListParams>) {
  const { data, title = 'Visitors' } = route.params;
  const filter = useFilter<Period & { search?: string }>(lastDays(30, today()));
  const load = filter.applyOnReload(usePages(VISITOR_LIST_URL, { ...data, ...filter.applied }, 'page_index'));
  const { search } = filter.values;
  // Closing the panel drops the dates that were not applied, but not what was typed below it.
  const toggle = () => {
    filter.toggle();
    filter.set({ search });
  };
  const panel = { ...filter, toggle };
  return (
    <ListScreen
      title={title}
      background="soft"
      load={load}
      right={<FilterButton filter={panel} />}
      above={
        <>
          <FilterPanel filter={panel} onGo={load.reload} />
          <PeriodSummary filter={panel} />
          <SearchBox
            placeholder={searchHint}
            value={search ?? ''}
            onChange={text => filter.set({ search: text })}
            onSubmit={load.reload}
          />
        </>
      }
      {...useVisitRows(title, load.rows)}
    />
  );
}

export function GatekeeperVisitorSearch({ route }: ScreenProps<ListParams>) {
  const { data, title = 'Visitors' } = route.params;
  const { search, box } = useSearch(250);
  const day = useToday();
  return (
    <Frame title={title} background="soft">
      <SearchBox placeholder={searchHint} {...box} />
      {search !== undefined && <Matches title={title} filter={{ ...data, ...lastDays(60, day), search }} />}
    </Frame>
  );
}

function Matches({ title, filter }: { title: string; filter: VisitorListFilter }) {
  const load = usePages(VISITOR_LIST_URL, filter, 'page_index');
  useFailureAlert(title, load);
  return <List load={load} {...useVisitRows(title, load.rows)} />;
}

export function GatekeeperVisitorExitList({ route }: ScreenProps<ListParams>) {
  const { data, title = 'Visitor Exit' } = route.params;
  const { search, box } = useSearch(0);
  const load = useLoad(VISITOR_LIST_URL, { ...data, current_mode: listMode.inside, is_staff: 0, search });
  return (
    <ListScreen
      title={title}
      background="soft"
      load={load}
      above={<SearchBox placeholder="Search..." {...box} />}
      {...useVisitRows(title, load.response?.data, 'exits')}
    />
  );
}

export function GatekeeperVisitorStaffExitList() {
  const title = 'Staff exit';
  const form = useForm<Period & { search: string }>({ ...lastDays(0, today()), search: '' });
  const [applied, setApplied] = useState(form.values);
  useEndsToday(form.values, form.set);
  useEndsToday(applied, change => setApplied({ ...applied, ...change }));
  const [isOpen, setOpen] = useState(false);
  const filter = { in: true, ...applied, current_mode: listMode.inside, is_staff: 1 };
  const load = useLoad(VISITOR_LIST_URL, filter);
  const apply = (values = form.values) => {
    form.set(values);
    setApplied(values);
    setOpen(false);
  };
  return (
    <ListScreen
      title={title}
      background="soft"
      load={load}
      right={<IconButton icon="sliders" label="Date Filter" onPress={() => setOpen(true)} />}
      above={
        <>
          <SearchBox placeholder="Search..." {...form.of('search')} onSubmit={() => apply()} />
          {isOpen && (
            <Dialog title="Date Filter" onClose={() => setOpen(false)}>
              <DateField
                label="Select Start Date"
                placeholder="Start Date"
                latest={today()}
                shownAs="DD-MM-YYYY"
                {...form.of('start_date')}
              />
              <DateField
                label="Select End Date"
                placeholder="End Date"
                latest={today()}
                shownAs="DD-MM-YYYY"
                {...form.of('end_date')}
              />
              <Button text="Apply" onPress={() => apply()} />
              <View style={[s.row, s.gapWide]}>
                <Button
                  text="Reset"
                  color={ink.muted}
                  style={s.fill}
                  onPress={() => apply({ start_date: '', end_date: '', search: '' })}
                />
                <Button text="Cancel" color={ink.muted} style={s.fill} onPress={() => setOpen(false)} />
              </View>
            </Dialog>
          )}
        </>
      }
      {...useVisitRows(title, load.response?.data, 'staffExits')}
    />
  );
}
