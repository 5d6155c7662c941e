import { Text } from 'react-native';
import {
  BALANCE_DELETE_URL,
  BALANCE_LIST_URL,
  BALANCE_SAVE_URL,
  RESIDENT_BALANCE_LIST_URL,
  type BalanceEntry,
} from '../../protocol/accounting/balances.ts';
import { format, format_date } from '../../protocol/dates.ts';
import { entryType } from '../../protocol/money/records.ts';
import { check_not_empty, same } from '../../protocol/values.ts';
import { Radios } from '../common/blocks/choices.tsx';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { FootButton, FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Amount, useEntryColor } from '../common/blocks/money.tsx';
import { MonthFilterBar, thisMonth } from '../common/blocks/month-filter.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { DrawerButton } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { BookCard } from './books.tsx';
import { TotalBar } from './statements.tsx';

const title = 'Balance';

function SignedAmount({ entry: { type, amount } }: { entry: BalanceEntry }) {
  const colorOf = useEntryColor();
  return <Amount value={amount} sign={same(type, entryType.credit) ? '+ ₹' : '- ₹'} color={colorOf({ type })} />;
}

export function AdminBalance({ navigation }: ScreenProps) {
  const theme = useTheme();
  const load = useLoad(BALANCE_LIST_URL, {});
  const balance = load.response?.current_balance;
  return (
    <ListScreen
      title={title}
      left={<DrawerButton />}
      load={load}
      above={check_not_empty(balance) && <TotalBar text={`Current Balance : Rs ${balance}`} />}
      footer={<FootButton text="Add Balance" onPress={() => navigation.navigate('BalanceManage', { data: {} })} />}
      row={entry => (
        <Row
          right={<SignedAmount entry={entry} />}
          onPress={() => navigation.navigate('BalanceManage', { data: entry })}
        >
          <Text style={theme.cardTitle}>{format(entry.created_at, 'DD MMM YYYY h:mm a')}</Text>
          <Text numberOfLines={2} style={theme.caption}>
            {entry.desc}
          </Text>
        </Row>
      )}
    />
  );
}

const types = [
  { id: entryType.credit, name: 'Credit' },
  { id: entryType.debit, name: 'Debit' },
];

export function AdminBalanceManage({ navigation, route }: ScreenProps<{ data?: Partial<BalanceEntry> }>) {
  const form = useForm(route.params.data ?? {});
  const { id } = form.values;
  const done = () => navigation.exitTo('Balance');
  const save = useAction(BALANCE_SAVE_URL, { title, done });
  const remove = useAction(BALANCE_DELETE_URL, { title, question: deleteQuestion, done });
  return (
    <FormPage
      title={title}
      right={!!id && !remove.busy && <IconButton icon="trash" label="Delete" onPress={() => remove.run({ id })} />}
      busy={save.busy}
      onSave={() => save.run(form.values)}
    >
      <Radios<number> label="Type" options={types} {...form.of('type')} />
      <TextField label="Amount" kind="amount" {...form.of('amount')} />
      <TextField label="Notes" kind="lines" {...form.of('desc')} />
    </FormPage>
  );
}

export function UserBalance() {
  const filter = useForm(thisMonth());
  const load = useLoad(RESIDENT_BALANCE_LIST_URL, filter.values);
  const balance = load.response?.current_balance;
  return (
    <ListScreen
      title={title}
      left={<DrawerButton />}
      load={load}
      above={<MonthFilterBar filter={filter} />}
      footer={balance != null && <TotalBar text={`Current Balance : ₹  ${balance}`} />}
      row={book => <BookCard book={book} />}
    />
  );
}

export function UserBalanceView({ route }: ScreenProps<{ data: BalanceEntry }>) {
  const entry = route.params.data;
  return (
    <DetailsPage title={title}>
      <Facts
        facts={[
          { label: 'Name', value: entry.name },
          { label: 'Amount', value: <SignedAmount entry={entry} /> },
          { label: 'Transaction Date', value: format_date(entry.created_at) },
          { label: 'Description', value: entry.desc },
        ]}
      />
    </DetailsPage>
  );
}
