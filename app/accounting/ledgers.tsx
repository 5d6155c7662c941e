import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { AccountingBook } from '../../protocol/accounting/books.ts';
import {
  LEDGER_ACCOUNT_LIST_URL,
  LEDGER_ACCOUNT_SAVE_URL,
  LEDGER_OPENING_BALANCE_LIST_URL,
  openingKey,
  SAVE_LEDGER_OPENING_BALANCE_LIST_URL,
  type LedgerAccount,
  type LedgerGroup,
} from '../../protocol/accounting/ledgers.ts';
import type { Versioned } from '../../protocol/endpoint.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { useFilter } from '../common/blocks/filter.tsx';
import { Form } from '../common/blocks/form-keys.tsx';
import {
  DateBox,
  DateField,
  FootButton,
  FormPage,
  TextEntry,
  TextField,
  useLoadedForm,
} from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Amount } from '../common/blocks/money.tsx';
import { Button, Press } from '../common/blocks/press.tsx';
import { Empty, Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf, rowsOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { today, useToday } from '../common/requests/today.ts';
import { divider, ink, surface } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { font, s, space } from '../common/theme/theme.ts';

type InBook = { balancesheet: AccountingBook };

export function AdminLedgerAccount({ navigation: { navigate }, route }: ScreenProps<InBook>) {
  const { balancesheet } = route.params;
  const theme = useTheme();
  const { isDenied, pwid } = useRights();
  const filter = useFilter({ filter_date: today() });
  const load = filter.applyOnReload(
    useLoad(LEDGER_ACCOUNT_LIST_URL, { balancesheet_id: balancesheet.id, ...filter.applied }),
  );
  const [collapsed, setCollapsed] = useState<Record<number, boolean>>({});
  const categories = listOf(load.response?.categories);
  const mayAdd = !!load.response && pwid === '0' && !isDenied(adminMay.addLedgerAccount);
  const mayOpen = !isDenied(adminMay.seeEventsAndLedgerEntries);
  return (
    <ListScreen
      title="Ledger Accounts"
      load={load}
      above={
        <View style={[s.row, s.gap, styles.bar]}>
          <View style={s.fill}>
            <DateBox label="Balances as on" {...filter.of('filter_date')} />
          </View>
          <Button text="Go" color={theme.credit_color} onPress={load.reload} />
        </View>
      }
      onAdd={mayAdd ? () => navigate('LedgerAccountManage', { data: {}, balancesheet, categories }) : undefined}
      row={({ id, name, accounts }) => (
        <>
          <Press onPress={() => setCollapsed({ ...collapsed, [id]: !collapsed[id] })} style={[s.between, styles.group]}>
            <Text style={[styles.groupName, s.fill]}>{name}</Text>
            <Icon name={collapsed[id] ? 'chevron-down' : 'chevron-up'} style={theme.field_icon} />
          </Press>
          {!collapsed[id] &&
            listOf(accounts).map(data => (
              <Row
                key={data.id}
                right={<Amount sign="" value={data.current_amount} color={data.color} />}
                onPress={mayOpen ? () => navigate('Transactions', { data, categories, balancesheet }) : undefined}
              >
                <Text numberOfLines={1} style={theme.entry}>
                  {data.name}
                </Text>
              </Row>
            ))}
        </>
      )}
    />
  );
}

type FormParams = InBook & { data?: Partial<LedgerAccount>; categories?: LedgerGroup[] };

export function AdminLedgerAccountManage({ navigation, route }: ScreenProps<FormParams>) {
  const { data, categories, balancesheet } = route.params;
  const title = 'Ledger Account';
  const transaction_date = useToday();
  const form = useLoadedForm<Partial<LedgerAccount>>(data?.id ? data : { transaction_date, amount: '0.00' });
  const save = useAction(LEDGER_ACCOUNT_SAVE_URL, { title, done: () => navigation.backTo('LedgerAccounts') });
  return (
    <FormPage
      title={title}
      busy={save.busy}
      onSave={() => save.run({ ...form.values, balancesheet_id: balancesheet.id })}
    >
      <TextField label="Name" {...form.of('name')} />
      <Picker label="Ledger Group" options={listOf(categories)} {...form.of('category_id')} />
      <TextField label="Opening Balance" kind="amount" {...form.of('amount')} />
      <DateField label="As on Date" placeholder="select date" {...form.of('transaction_date')} />
      <TextField label="Note (optional)" kind="lines" {...form.of('notes')} />
    </FormPage>
  );
}

/** Only typed amounts are sent. */
export function AdminOpeningBalance({ navigation, route }: ScreenProps<InBook>) {
  const balancesheet_id = route.params.balancesheet.id;
  const title = 'Set Opening Balance';
  const theme = useTheme();
  const load = useLoad(LEDGER_OPENING_BALANCE_LIST_URL, { balancesheet_id });
  const accounts = rowsOf(load.response ?? {});
  const form = useLoadedForm<Versioned & Record<string, string | number | undefined>>({
    version: load.response?.version,
    ...Object.fromEntries(accounts.map(account => [openingKey(account), account.amount])),
  });
  const { version, ...open_arr } = form.typed;
  const save = useAction(SAVE_LEDGER_OPENING_BALANCE_LIST_URL, { title, done: () => navigation.backTo('Accounting') });
  const submit = () => save.run({ open_arr, version, balancesheet_id });
  const line = (account: LedgerAccount) => (
    <View key={account.id} style={[s.row, s.gap, styles.line]}>
      <Text style={[theme.entry, s.fill]}>{account.name}</Text>
      <View style={styles.amount}>
        <TextEntry label={account.name} kind="amount" {...form.of(openingKey(account))} />
      </View>
    </View>
  );
  return (
    <Page
      title={title}
      load={load}
      saving={save.busy}
      footer={load.response && <FootButton text="Save" busy={save.busy} onPress={submit} />}
    >
      {accounts.length ? (
        <View>
          <View style={[s.row, s.gap, styles.line]}>
            <Text style={[styles.groupName, s.fill]}>Ledger Name</Text>
            <Text style={[styles.groupName, styles.amount]}>Amount</Text>
          </View>
          <Form onSubmit={submit} busy={save.busy}>
            {accounts.map(line)}
          </Form>
        </View>
      ) : (
        <Empty text={load.response?.message} />
      )}
    </Page>
  );
}

const ruled = { borderBottomWidth: 1, borderColor: divider };

const styles = StyleSheet.create({
  bar: { ...ruled, padding: space.medium, backgroundColor: surface.page },
  group: { minHeight: 44, paddingHorizontal: space.large, backgroundColor: surface.shaded },
  groupName: { color: ink.strong, fontFamily: font.bold, fontSize: 14 },
  line: { ...ruled, paddingVertical: space.small },
  amount: { width: 136 },
});
