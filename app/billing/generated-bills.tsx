import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import {
  BILLS_DOWNLOAD_ALL_URL,
  DOWNLOAD_BILLS_URL,
  GENERATED_BILLS_LIST_URL,
  GENERATED_BILLS_ST_URL,
  type ListedBill,
} from '../../protocol/billing/generated-bills.ts';
import { BILLS_PDF_DOWNLOAD_UNIT_ALL_URL } from '../../protocol/collection/collection.ts';
import { format_date, lastDays } from '../../protocol/dates.ts';
import type { ApiResponse } from '../../protocol/endpoint.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, Price_Label, rupees, same } from '../../protocol/values.ts';
import { Pair, Section } from '../common/blocks/cards.tsx';
import { Menu, type MenuAction } from '../common/blocks/details.tsx';
import { PeriodBar, useFilter } from '../common/blocks/filter.tsx';
import { FootButton, Heading, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row, Tag } from '../common/blocks/list.tsx';
import { MonthFilterBar } from '../common/blocks/month-filter.tsx';
import { DrawerButton, Page, type FrameProps } from '../common/blocks/screen.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad, type Load } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { today } from '../common/requests/today.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

const regular = {
  title: 'Generated Maintenance Bills',
  routeName: 'GeneratedBills',
  adding: { is_regular: 1, navigate_name: 'GenerateBill', navigate_schedule: 'GenerateBillSchedule' },
} as const;

const special = {
  title: 'Generated Special Bills',
  routeName: 'GroupGeneratedBills',
  adding: { is_regular: 0, navigate_name: 'GroupGenerateBill' },
} as const;

type Kind = typeof regular | typeof special;

type ListProps = Pick<FrameProps, 'title' | 'alertTitle' | 'left'> & {
  /** Without one the list has both kinds, and shows their prices. */
  kind?: Kind;
  load: Load<ApiResponse & { data?: ListedBill[] }>;
  above: ReactNode;
  actions: (MenuAction | false)[];
};

function BillList({ kind, actions, ...list }: ListProps) {
  const theme = useTheme();
  const { navigate } = useNavigation();
  const { isDenied } = useRights();
  const offers = (permission: number) => !!list.load.response && !isDenied(permission);
  function open(data: ListedBill) {
    const { routeName, adding } = kind ?? (same(data.is_regular, 0) ? special : regular);
    navigate('BillTypePaid', { data, routeName, is_regular: adding.is_regular });
  }
  return (
    <ListScreen
      {...list}
      right={offers(adminMay.downloadDues) && <Menu actions={actions} />}
      onAdd={offers(adminMay.generateBill) ? () => navigate('BillTypes', (kind ?? regular).adding) : undefined}
      footer={
        offers(adminMay.seeDuesAndReceipts) && (
          <FootButton text="Bill Collection" color={theme.credit_color} onPress={() => navigate('BillCollection')} />
        )
      }
      row={bill => (
        <Row onPress={() => open(bill)} right={<></>}>
          <Text numberOfLines={1} style={theme.cardTitle}>
            {bill.name}
          </Text>
          <View style={[s.row, s.gap]}>
            <View style={[s.fill, styles.lines]}>
              {!kind && (
                <Text style={theme.cardLabel}>
                  {`${Price_Label(bill.type)} : ${assign_empty(bill.generate_amount)}`}
                </Text>
              )}
              <Text style={theme.cardLabel}>Created By : {assign_empty(bill.member_name)}</Text>
              <Text style={theme.caption}>{format_date(bill.created_at)}</Text>
            </View>
            <View style={styles.lines}>
              <Badge label="Paid" amount={bill.paid_amount} color={theme.primary} />
              <Badge label="Unpaid" amount={bill.unpaid_amount} color={theme.debit_color} />
            </View>
          </View>
        </Row>
      )}
    />
  );
}

function Badge({ label, amount, color }: { label: string; amount: string; color: string }) {
  const theme = useTheme();
  return (
    <View style={[s.row, s.gap, styles.badge]}>
      <Text style={theme.caption}>{label}</Text>
      <Tag text={rupees(amount)} color={color} />
    </View>
  );
}

function BillsOfPeriod({ kind }: { kind: Kind }) {
  const { is_regular } = kind.adding;
  const filter = useFilter(lastDays(31, today()));
  const load = filter.applyOnReload(useLoad(GENERATED_BILLS_LIST_URL, { ...filter.applied, is_regular }));
  const unused = { wing_id: undefined, bill_id: undefined, month: undefined, year: undefined };
  const download = useDownloadActions({ ...filter.values, is_regular, ...unused });
  return (
    <BillList
      {...{ kind, load }}
      title={kind.title}
      above={<PeriodBar filter={filter} onGo={load.reload} />}
      actions={[download.excel(DOWNLOAD_BILLS_URL), download.pdf(BILLS_PDF_DOWNLOAD_UNIT_ALL_URL, 'Bills')]}
    />
  );
}

export const AdminGeneratedBills = () => <BillsOfPeriod kind={regular} />;
export const AdminGroupGeneratedBills = () => <BillsOfPeriod kind={special} />;

export function AdminAdvance({ navigation }: ScreenProps) {
  const { isDenied } = useRights();
  const filter = useForm({ month: '0', year: '0' });
  const unused = {
    start_date: undefined,
    end_date: undefined,
    is_regular: undefined,
    wing_id: undefined,
    bill_id: undefined,
  };
  const download = useDownloadActions({ ...filter.values, ...unused });
  return (
    <BillList
      title="Bills"
      alertTitle="Generated Bills"
      left={<DrawerButton />}
      load={useLoad(GENERATED_BILLS_LIST_URL, filter.values)}
      above={<MonthFilterBar filter={filter} />}
      actions={[
        download.excel(DOWNLOAD_BILLS_URL),
        download.pdf(BILLS_DOWNLOAD_ALL_URL, 'Bills'),
        !isDenied(adminMay.editBillSettings) && {
          text: 'Settings',
          icon: 'cog',
          onPress: () => navigation.navigate('BillSettings'),
        },
      ]}
    />
  );
}

export function AdminBillStatistics({ route }: ScreenProps<{ data: { id: number } }>) {
  const load = useLoad(GENERATED_BILLS_ST_URL, { generate_bill_id: route.params.data.id });
  return (
    <Page title={regular.title} background="shaded" load={load}>
      {listOf(load.response?.bill_st).map(({ id, name, bill_st, collection }) => (
        <Section key={id} title={name}>
          <Heading text="Bill Statistics" />
          <Pair label="Received Amount:" value={bill_st?.partial_paid_amount} />
          <Pair label="Receivable Amount:" value={bill_st?.partial_amount} />
          <Pair label="Total Amount:" value={bill_st?.total_amount} />
          {listOf(collection).length > 0 && <Heading text="Receipt Accounts" />}
          {listOf(collection).map((account, at) => (
            <Pair key={at} label={`${account.name}:`} value={rupees(account.total_amount)} />
          ))}
        </Section>
      ))}
    </Page>
  );
}

const styles = StyleSheet.create({ lines: { gap: space.tiny }, badge: { justifyContent: 'flex-end' } });
