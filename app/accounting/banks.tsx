import { Text } from 'react-native';
import { BANK_DELETE_URL, BANK_LIST_URL, BANK_SAVE_URL, type BankDetail } from '../../protocol/accounting/banks.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useRow } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';

const title = 'Bank';

const fields = [
  { key: 'name', label: 'Bank Name', kind: 'text' },
  { key: 'upi_id', label: 'UPI Id', kind: 'email' },
  { key: 'account_name', label: 'Account Name', kind: 'text' },
  { key: 'account_no', label: 'Account Number', kind: 'capitals' },
  { key: 'ifsc_code', label: 'IFSC Code', kind: 'capitals' },
  { key: 'address', label: 'Address', kind: 'lines' },
] as const;

function useMayEdit() {
  const { isDenied } = useRights();
  return useRole() === 'admin' && !isDenied(adminMay.editBankDetails);
}

export function BankList({ navigation }: ScreenProps) {
  const theme = useTheme();
  const mayEdit = useMayEdit();
  return (
    <ListScreen
      title={title}
      load={useLoad(BANK_LIST_URL, {})}
      onAdd={mayEdit ? () => navigation.navigate('BankManage', { data: {} }) : undefined}
      row={data => (
        <Row onPress={() => navigation.navigate('BankView', { data })}>
          <Text style={theme.cardTitle}>{data.name}</Text>
        </Row>
      )}
    />
  );
}

export function BankView({ navigation, route }: ScreenProps<{ data: BankDetail }>) {
  const data = useRow(route.params.data, BANK_LIST_URL, {});
  const mayEdit = useMayEdit();
  return (
    <DetailsPage
      title={data.name}
      right={
        mayEdit && <IconButton icon="pencil" label="Edit" onPress={() => navigation.navigate('BankManage', { data })} />
      }
    >
      <Facts facts={fields.map(({ key, label }) => ({ label, value: data[key] }))} />
    </DetailsPage>
  );
}

const blank = { upi_id: '', account_name: '', account_no: '', ifsc_code: '', address: '' };

export function AdminBankManage({ navigation, route }: ScreenProps<{ data?: Partial<BankDetail> }>) {
  const theme = useTheme();
  const stored = route.params.data?.id ? route.params.data : undefined;
  const form = useForm<Partial<BankDetail>>(stored ?? blank);
  const done = () => navigation.exitTo('BankList');
  const save = useAction(BANK_SAVE_URL, { title, done });
  const remove = useAction(BANK_DELETE_URL, { title, question: deleteQuestion, done });
  return (
    <FormPage
      title={stored ? 'Update Bank' : 'Add Bank'}
      right={
        stored && !remove.busy && <IconButton icon="trash" label="Delete" onPress={() => remove.run(form.values)} />
      }
      busy={save.busy}
      onSave={() => save.run(form.values)}
    >
      <Text style={[theme.caption, { color: theme.debit_color }]}>
        This details is just shared with society memebrs.{'\n'}Create Bank Ledger account seperatly through Manage
        Ledger Accounts inside bank accounts group.
      </Text>
      {fields.map(({ key, label, kind }) => (
        <TextField key={key} label={`${label} ${key === 'name' ? '*' : '(optional)'}`} kind={kind} {...form.of(key)} />
      ))}
    </FormPage>
  );
}
