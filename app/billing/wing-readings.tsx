import { memo, useEffect, useState, type Dispatch, type SetStateAction } from 'react';
import { Platform, StyleSheet, Text, View } from 'react-native';
import {
  BILL_READING_DOWNLOAD_URL,
  BILL_READING_UPLOAD_URL,
  readingKeys,
  WATER_PREVIOUS_READING_LIST_URL,
  WATER_SAVE_BULK_READING_URL,
  type ReadingRow,
} from '../../protocol/billing/meters.ts';
import type { VariableItem } from '../../protocol/collection/collection.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { assign_empty, same, toNumber } from '../../protocol/values.ts';
import { Section } from '../common/blocks/cards.tsx';
import { Form } from '../common/blocks/form-keys.tsx';
import { FootButton, TextEntry } from '../common/blocks/form.tsx';
import { List } from '../common/blocks/list.tsx';
import { DOCUMENT_PICKER } from '../common/blocks/pickers.ts';
import { Button, Press } from '../common/blocks/press.tsx';
import { Frame, Page } from '../common/blocks/screen.tsx';
import { useBackKey, type ScreenProps } from '../common/navigation/navigation.tsx';
import { showMessage } from '../common/requests/alerts.ts';
import { useDownload } from '../common/requests/downloads.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf, rowsOf } from '../common/requests/responses.ts';
import { WingTabs } from '../common/society/wings.tsx';
import { divider, surface } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { sheetTypes } from '../platform/documents.ts';
import { isOn } from './records.ts';

type Wing = { id: number | string; name: string };
type Params = { bill: { id: number }; wings: Wing[] };

export function AdminVariableItemPlaced({ navigation, route }: ScreenProps<Params & { items: VariableItem[] }>) {
  const { items, bill, wings } = route.params;
  const theme = useTheme();
  const download = useDownload(BILL_READING_DOWNLOAD_URL);
  const upload = useAction(BILL_READING_UPLOAD_URL, { title: 'Import' });
  const idsOf = (item: VariableItem) => ({ item_id: item.id, generate_bill_id: bill.id });
  const open = (item: VariableItem) => navigation.navigate('BillBulkWater', { item, bill, wings });
  async function importSheet(item: VariableItem) {
    const picked = await DOCUMENT_PICKER(sheetTypes).catch(() => null);
    if (picked) await upload.run({ file: { ...picked, name: 'readings.xlsx' }, ...idsOf(item) });
  }
  return (
    <Page title="Variable Items" background="shaded" busy={upload.busy}>
      {listOf(items).map(item => (
        <Section key={item.id}>
          <Press onPress={() => open(item)} style={[s.between, styles.item]}>
            <Text style={[theme.main_title, s.fill]}>{item.name}</Text>
            <Icon name="angle-right" style={theme.card_next_icon} />
          </Press>
          <Button text="Add Reading" onPress={() => open(item)} />
          <View style={[s.row, s.gap]}>
            <Button text="Download" icon="download" onPress={() => download(idsOf(item))} style={s.fill} />
            <Button text="Import" icon="upload" onPress={() => importSheet(item)} style={s.fill} />
          </View>
        </Section>
      ))}
    </Page>
  );
}

type Readings = readonly [previous: string, current: string];
/** The rows that were edited since the last save, by their ids. Only they are sent. */
type Edits = ReadonlyMap<number, Readings>;

export function AdminBillBulkWater({ navigation, route }: ScreenProps<Params & { item: VariableItem }>) {
  const { item, bill, wings } = route.params;
  const title = 'Water Reading';
  const theme = useTheme();
  const [wing_id, setWing] = useState(wings[0]?.id);
  const [edits, setEdits] = useState<Edits>(new Map());
  const body = { ...bill, item_id: item.id, bill_type_item_id: item.bill_type_item_id, wing_id };
  const load = useLoad(WATER_PREVIOUS_READING_LIST_URL, body);
  const rows = load.stale ? [] : rowsOf(load.response ?? {});
  // That of what the first edited row was typed over.
  const [version, setVersion] = useState<string>();
  if (!edits.size && version !== load.response?.version) setVersion(load.response?.version);
  const save = useAction(WATER_SAVE_BULK_READING_URL, {
    title,
    // What was typed while the request was on its way is still to be saved.
    done: () => setEdits(now => new Map([...now].filter(([id, readings]) => edits.get(id) !== readings))),
  });

  function send() {
    const entries = [...edits].flatMap(([id, readings]) => readingKeys(id).map((key, at) => [key, readings[at]]));
    return save.run({ ...body, version, open_arr: Object.fromEntries(entries) });
  }
  async function leaveFor(next: () => void) {
    const message = 'Are you sure? \n\nKindly save your data by click on save button.';
    if (!edits.size || (await showMessage({ title: 'Confirm', message, buttons: ['Leave', 'Stay'] })) === 'Leave')
      next();
  }
  function choose({ id }: Wing) {
    if (id === wing_id) return load.reload();
    return leaveFor(() => {
      setEdits(new Map());
      setWing(id);
    });
  }
  const goBack = () => leaveFor(navigation.goBack);
  useBackKey(edits.size ? goBack : undefined);
  // A browser that reloads or closes the page asks, too.
  const isUnsaved = edits.size > 0;
  useEffect(() => {
    if (Platform.OS !== 'web' || !isUnsaved) return;
    const ask = (event: BeforeUnloadEvent) => {
      event.preventDefault();
      // Without it, Chromium from before the end of 2023 asks nothing.
      event.returnValue = true;
    };
    addEventListener('beforeunload', ask);
    return () => removeEventListener('beforeunload', ask);
  }, [isUnsaved]);
  const allCarried = toNumber(load.response?.bill_item_count) > 0;
  return (
    <Frame
      {...{ title, load }}
      onBack={goBack}
      footer={load.response && !load.stale && <FootButton text="Save" busy={save.busy} onPress={send} />}
    >
      <WingTabs wings={wings} wing_id={wing_id} onChoose={choose} />
      {rows.length > 0 && (
        <View style={[styles.row, styles.head]}>
          {['Name', 'Previous Reading', 'Current Reading'].map((label, at) => (
            <Text key={label} style={[theme.caption, at ? styles.cell : s.fill]}>
              {label}
            </Text>
          ))}
        </View>
      )}
      <Form onSubmit={send} busy={save.busy}>
        <List
          load={load}
          rows={rows}
          row={row => (
            <Meter
              row={row}
              isCarried={allCarried || isOn(row.is_carried)}
              edited={edits.get(row.id)}
              setEdits={setEdits}
            />
          )}
        />
      </Form>
    </Frame>
  );
}

type MeterProps = { row: ReadingRow; isCarried: boolean; edited?: Readings; setEdits: Dispatch<SetStateAction<Edits>> };

/** Memoized, so that a keystroke draws one row of a wing's hundreds. */
const Meter = memo(({ row, isCarried, edited, setEdits }: MeterProps) => {
  const theme = useTheme();
  const [previous, current] = edited ?? [row.previous_unit, row.unit].map(assign_empty);
  const edit = (...readings: Readings) => setEdits(before => new Map(before).set(row.id, readings));
  return (
    <View style={styles.row}>
      <Text style={[theme.cardLabel, s.fill]}>{row.billing_name}</Text>
      <View style={styles.cell}>
        {isCarried ? (
          <Text style={theme.entry}>{previous}</Text>
        ) : (
          <TextEntry
            kind="amount"
            label={`Previous Reading, ${row.billing_name}`}
            value={previous}
            onChange={text => edit(text, current)}
          />
        )}
      </View>
      <View style={styles.cell}>
        <TextEntry
          kind="amount"
          label={`Current Reading, ${row.billing_name}`}
          borderColor={same(row.status_id, invoiceStatus.readingNeeded) ? undefined : theme.credit_color}
          value={current}
          onChange={text => edit(previous, text)}
        />
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  item: { minHeight: 44, marginVertical: -space.small },
  row: {
    ...s.row,
    ...s.gap,
    paddingHorizontal: space.large,
    paddingVertical: space.small,
    borderBottomWidth: 1,
    borderColor: divider,
  },
  head: { backgroundColor: surface.shaded },
  cell: { width: '27%' },
});
