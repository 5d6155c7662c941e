import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { format, lastDays } from '../../protocol/dates.ts';
import {
  listMode,
  VISITOR_LIST_URL,
  VISITOR_PDF_DOWNLOAD_URL,
  VISITOR_SETTINGS_GET_URL,
  VISITOR_SETTINGS_SAVE_URL,
  VISITOR_ST_URL,
  visitorStatus,
  type VisitorCounts,
  type VisitorGateSettings,
  type VisitorListFilter,
} from '../../protocol/security/visitors.ts';
import { same } from '../../protocol/values.ts';
import { CheckBox } from '../common/blocks/check-box.tsx';
import { DecisionButtons } from '../common/blocks/decision.tsx';
import { FilterButton, FilterPanel, PeriodSummary, useFilter } from '../common/blocks/filter.tsx';
import { FormPage, Heading } from '../common/blocks/form.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { Button, IconButton, Press } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useAction, useLoad, useMarksRead, usePages } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { parse } from '../common/requests/session.ts';
import { today, useToday } from '../common/requests/today.ts';
import { byDay, VisitorRow } from '../common/society/visits.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { font, s, space } from '../common/theme/theme.ts';
import { useHostDecision } from './host-decision.ts';

/** The committee's record of entries, and a resident's own visitors. */
export function VisitorHistory({ navigation, route }: ScreenProps<{ title?: string; data?: VisitorListFilter }>) {
  const isHost = useRole() === 'user';
  const { title = 'All Visitors', data } = isHost ? { title: 'My Visitors', data: { search: '' } } : route.params;
  const filter = useFilter({ ...lastDays(30, today()), ...data });
  const load = filter.applyOnReload(usePages(VISITOR_LIST_URL, filter.applied, 'page_index'));
  useMarksRead(load);
  const decisionOn = useHostDecision(title, load);
  const pdfAddress = useAddress(VISITOR_PDF_DOWNLOAD_URL);
  return (
    <ListScreen
      title={title}
      background="soft"
      load={load}
      right={
        <>
          <FilterButton filter={filter} />
          {!isHost && (
            <IconButton
              icon="download"
              label="Download"
              onPress={() => DOWNLOAD_PDF(pdfAddress(filter.values), 'Visitors')}
            />
          )}
        </>
      }
      above={
        <>
          <FilterPanel filter={filter} onGo={load.reload} />
          <PeriodSummary filter={filter} />
        </>
      }
      {...byDay(load.rows, visitor => (
        <VisitorRow visitor={visitor} onPress={() => navigation.navigate('VisitorView', { data: visitor })}>
          {isHost && same(visitor.status, visitorStatus.waiting) && (
            <DecisionButtons compact {...decisionOn(visitor)} />
          )}
        </VisitorRow>
      ))}
    />
  );
}

/** Today's counts, each of which opens the list that it has counted. */
export function AdminVisitor({ navigation: { navigate } }: ScreenProps) {
  const theme = useTheme();
  const load = useLoad(VISITOR_ST_URL, {});
  const count = (key: keyof VisitorCounts, label: string, title: string, current_mode: number, is_staff: number) => (
    <Press
      onPress={() => navigate('VisitorList', { title, data: { ...lastDays(0, today()), current_mode, is_staff } })}
      style={[theme.shadow_container, s.fill, s.center, styles.tile]}
    >
      <Text style={[styles.count, { color: theme.primary }]}>{load.response?.data?.[key]}</Text>
      <Text style={theme.cardLabel}>{label}</Text>
    </Press>
  );
  return (
    <Page title="Visitors" background="soft" load={load}>
      <Heading text={`Today (${format(useToday(), 'DD MMM')})`} />
      <View style={[s.row, s.gapWide]}>
        {count('today_visitor_count', 'Visitors', 'Today Visited', listMode.all, 0)}
        {count('today_still_inside_visitor_count', 'Still Inside', 'Visitors Inside', listMode.inside, 0)}
      </View>
      <View style={[s.row, s.gapWide]}>
        {count('today_staff_count', 'Staff', 'Staff Visited', listMode.all, 1)}
        {count('today_still_inside_staff_count', 'Still Inside', 'Staff Inside', listMode.inside, 1)}
      </View>
      <Button
        text="Visitor History"
        color={theme.credit_color}
        onPress={() => navigate('VisitorList', { title: 'All Visitors', data: lastDays(30, today()) })}
      />
    </Page>
  );
}

export function UserVisitorSettings({ navigation }: ScreenProps) {
  const load = useLoad(VISITOR_SETTINGS_GET_URL, {});
  const save = useAction(VISITOR_SETTINGS_SAVE_URL, { title: 'Settings', done: () => navigation.exitTo('GateKeeper') });
  const [changes, setChanges] = useState<{ flipped?: VisitorGateSettings; type?: number }>({});
  const options = listOf(load.response?.options);
  const stored = parse<VisitorGateSettings>(load.response?.gatekeeper_settings);
  const permission: VisitorGateSettings = {
    ...Object.fromEntries(options.map(({ id }) => [`md${id}`, 0])),
    ...(typeof stored === 'object' && !Array.isArray(stored) && stored),
    ...changes.flipped,
  };
  const isOn = (id: number) => same(permission[`md${id}`], 1);
  const flip = (id: number) => setChanges({ flipped: { ...changes.flipped, [`md${id}`]: isOn(id) ? 0 : 1 }, type: id });
  return (
    <FormPage
      title="Settings"
      load={load}
      busy={save.busy}
      onSave={() => save.run({ permission, type: changes.type, version: load.response?.version })}
    >
      {options.map(({ id, name }) => (
        <CheckBox key={id} text={name} checked={isOn(id)} onPress={() => flip(id)} />
      ))}
    </FormPage>
  );
}

const styles = StyleSheet.create({
  tile: { gap: space.tiny, paddingVertical: space.huge },
  count: { fontFamily: font.bold, fontSize: 36 },
});
