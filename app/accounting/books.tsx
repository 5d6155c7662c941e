import { StyleSheet, Text, View } from 'react-native';
import {
  BALANCE_SHEET_LIST_URL,
  BALANCE_SHEET_SAVE_URL,
  type AccountingBook,
} from '../../protocol/accounting/books.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { Press } from '../common/blocks/press.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import { BookCarousel } from '../common/blocks/totals.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { divider } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

const title = 'Balance Sheet';

export function BookList({ navigation }: ScreenProps) {
  const { isDenied, pwid } = useRights();
  const mayAdd = useRole() === 'admin' && pwid === '0' && !isDenied(adminMay.addBook);
  return (
    <ListScreen
      title={title}
      load={useLoad(BALANCE_SHEET_LIST_URL, {})}
      onAdd={mayAdd ? () => navigation.navigate('BalanceSheetManage', { data: {} }) : undefined}
      row={book => <BookCard book={book} />}
    />
  );
}

/** A book with its figures. It opens the book's menu. */
export function BookCard({ book }: { book: AccountingBook }) {
  const theme = useTheme();
  const { navigate } = useNavigation();
  const open = () => navigate('Accounting', { data: book });
  return (
    <View style={styles.card}>
      <Press onPress={open} style={[s.between, s.gap, styles.title]}>
        <Text numberOfLines={1} style={[theme.cardTitle, s.fill]}>
          {book.name}
        </Text>
        <Icon name="angle-right" style={theme.card_next_icon} />
      </Press>
      <BookCarousel boxes={book.balance} onPress={open} />
    </View>
  );
}

export function AdminBalanceSheetManage({ navigation, route }: ScreenProps<{ data?: Partial<AccountingBook> }>) {
  const book = route.params.data;
  const form = useForm<Partial<AccountingBook> & { default_ledger_account?: number }>(
    book?.id ? book : { default_ledger_account: 1 },
  );
  const save = useAction(BALANCE_SHEET_SAVE_URL, { title, done: () => navigation.exitTo('BalanceSheet') });
  return (
    <FormPage title={title} busy={save.busy} onSave={() => save.run(form.values)}>
      <TextField label="Name" note="Give name like ex. MainBalance FY2019-20" {...form.of('name')} />
      <TextField label="Note (optional)" kind="lines" {...form.of('notes')} />
      {!book?.id && (
        <SwitchField
          label="Default Ledger Account"
          note="*By making switch on Create default society ledger accout*"
          {...form.of('default_ledger_account')}
        />
      )}
    </FormPage>
  );
}

const styles = StyleSheet.create({
  card: { paddingBottom: space.large, borderBottomWidth: 1, borderColor: divider },
  title: { minHeight: 52, marginBottom: -space.medium, paddingHorizontal: space.large },
});
