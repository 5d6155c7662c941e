import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { GENERATE_BILL_NOTIFY_UPDATE_URL } from '../../protocol/billing/generated-bills.ts';
import {
  BILL_COLLECTION_LIST_URL,
  BILL_OVERDUES_LIST_URL,
  BILL_PDF_DOWNLOAD_UNIT_ALL_URL,
  BILL_REMINDER_URL,
  BILL_TYPE_PAID_LIST_URL,
  BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL,
  BILLS_PDF_DOWNLOAD_UNIT_ALL_URL,
  type MoneyGrid,
  type Reminder,
} from '../../protocol/collection/collection.ts';
import { format } from '../../protocol/dates.ts';
import type { ApiResponse } from '../../protocol/endpoint.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import type { GeneratedBill } from '../../protocol/money/records.ts';
import { adminMay } from '../../protocol/permissions.ts';
import type { UnitShown } from '../../protocol/unit-status.ts';
import { unitName, type Wing } from '../../protocol/units.ts';
import { same, withIds } from '../../protocol/values.ts';
import { confirm, inform } from '../common/alerts.tsx';
import { MultiPicker } from '../common/choices.tsx';
import { Menu } from '../common/details.tsx';
import { DOWNLOAD_PDF, useAddress, useDownloadActions } from '../common/downloads.ts';
import { FootButton } from '../common/form.tsx';
import { useAction, useLoad, type Load } from '../common/loading.ts';
import { useNavigation, type ScreenProps } from '../common/navigation.tsx';
import { Button, IconButton } from '../common/press.tsx';
import { listOf } from '../common/responses.ts';
import { useTheme } from '../common/role.tsx';
import { Frame, Waiting, type FrameProps } from '../common/screen.tsx';
import { useRights } from '../common/session.ts';
import { s, space } from '../common/theme.ts';
import { UnitGrid, type UnitGridProps } from '../common/unit-grid.tsx';

type GridProps = Pick<FrameProps, 'title' | 'right' | 'footer' | 'busy'> &
  Pick<UnitGridProps, 'view' | 'wing_id' | 'onUnit' | 'onWing'> & {
    load: Load<ApiResponse & { data?: MoneyGrid }>;
    above?: ReactNode;
  };

const noEntries = {};

function GridScreen({ title, right, footer, busy, load, above, ...grid }: GridProps) {
  const data = load.response?.data;
  return (
    <Frame {...{ title, load, busy }} right={data && right} footer={data && footer}>
      {above}
      {!load.response || (load.stale && load.failure) ? (
        <Waiting load={load} text="Please Wait..." />
      ) : (
        <UnitGrid
          {...grid}
          load={load}
          loading={load.stale}
          wings={listOf(data?.wings)}
          legend={listOf(data?.legend)}
          selected_unit={data?.bills ?? noEntries}
          receiptArr={data?.receiptArr}
          advancedArr={data?.advancedArr}
        />
      )}
    </Frame>
  );
}

function ReminderButton(reminder: Reminder) {
  const [text, question] =
    reminder.reminder_type === 'meter'
      ? ['Send Meter Reminder', 'This will notify all registered users who have not added meter reading.']
      : ['Send Payment Reminder', 'This will send notification to all registered users who have not paid bills.'];
  const remind = useAction(BILL_REMINDER_URL, { title: 'Reminder', question });
  return <FootButton text={text} busy={remind.busy} onPress={() => remind.run(reminder)} />;
}

type BillList = 'GeneratedBills' | 'GroupGeneratedBills';

/** One bill's grid, which loads wing by wing. `bill` follows an edit where the server sends it. */
function useBillGrid<Bill extends GeneratedBill>(given: Bill, list: BillList) {
  const { navigate } = useNavigation();
  const [wing_id, setWing] = useState<Wing['id']>(0);
  const load = useLoad(BILL_TYPE_PAID_LIST_URL, { generate_bill_id: given.id, wing_id });
  const bill = { ...given, ...load.response?.data?.bill };
  async function remove() {
    if (await confirm('Generate Bill', "Are you sure to delete? \r\n \r\n you can't recover this data."))
      navigate('PasswordAsk', { data: { ...bill, type: list, navigate: list } });
  }
  return { bill, remove, grid: { load, wing_id, view: 'bills' as const, onWing: ({ id }: Wing) => setWing(id) } };
}

export function AdminBillPaid({
  navigation,
  route,
}: ScreenProps<{ data: GeneratedBill; routeName: BillList; is_regular?: number }>) {
  const { data, routeName } = route.params;
  const { isDenied } = useRights();
  const { bill, remove, grid } = useBillGrid(data, routeName);
  const { variable_items, wings } = grid.load.response?.data ?? {};
  const items = listOf(variable_items);
  const printAddress = useAddress(BILL_PDF_DOWNLOAD_UNIT_ALL_URL);
  const [hasNotified, setNotified] = useState(false);
  const notify = useAction(GENERATE_BILL_NOTIFY_UPDATE_URL, {
    title: 'Notify Members',
    question: 'This will send notification to all the users whose bill created.',
    done: () => setNotified(true),
  });
  const menu = [
    !isDenied(adminMay.editBill) && {
      text: 'View Bill Details',
      icon: 'file-text',
      onPress: () =>
        navigation.navigate(routeName === 'GeneratedBills' ? 'BillDetailsView' : 'GroupBillDetailsView', {
          data: bill,
        }),
    },
    !isDenied(adminMay.seeBillStatistics) && {
      text: 'Statistics',
      icon: 'calculator',
      onPress: () => navigation.navigate('GenerateBillStatistics', { data: bill }),
    },
    !isDenied(adminMay.editBill) &&
      !hasNotified &&
      !same(bill.notify_member, 1) && {
        text: 'Notify to Members',
        icon: 'paper-plane',
        onPress: () => notify.run({ generate_bill_id: bill.id }),
      },
    !isDenied(adminMay.downloadDues) && {
      text: 'Print Bills',
      icon: 'print',
      onPress: () => DOWNLOAD_PDF(printAddress({ id: bill.id }), bill.name),
    },
    !isDenied(adminMay.deleteBill) && { text: 'Delete', icon: 'trash', destructive: true, onPress: remove },
  ];
  return (
    <GridScreen
      {...grid}
      title={bill.name}
      busy={notify.busy}
      right={<Menu actions={menu} />}
      above={
        items.length > 0 &&
        !isDenied(adminMay.enterReadings) && (
          <Button
            text="Update Reading"
            onPress={() => navigation.navigate('VariabledItemPlaced', { items, bill, wings: listOf(wings) })}
            style={styles.readings}
          />
        )
      }
      onUnit={unit_info => navigation.navigate('InvoiceAllItem', { unit_info, bill_details: bill, view: 'individual' })}
      footer={<ReminderButton generate_bill_id={bill.id} reminder_type="bill" />}
    />
  );
}

/** The older grid of one bill, which leads to the single-line invoices. `type` is a `priceType`. */
export function AdminBillsOverdue({ navigation, route }: ScreenProps<{ data: GeneratedBill & { type?: number } }>) {
  const { isDenied } = useRights();
  const { bill, remove, grid } = useBillGrid(route.params.data, 'GeneratedBills');
  const reminders = same(bill.type, priceType.metered) ? (['bill', 'meter'] as const) : (['bill'] as const);
  const mayDelete = !isDenied(adminMay.generateBill) && !isDenied(adminMay.deleteBill);
  return (
    <GridScreen
      {...grid}
      title={`${bill.name} - ${format(bill.created_at, 'MMM')}`}
      right={mayDelete && <IconButton icon="trash" label="Delete" onPress={remove} />}
      onUnit={(unit, wing) => {
        const data = { ...bill, unit_id: unit.id, flat_number: unitName(wing, unit), wing_id: `${wing.id}` };
        navigation.navigate('InvoiceGateway', { floor_info: unit, data });
      }}
      footer={
        <View style={[s.row, styles.reminders]}>
          {reminders.map(type => (
            <View key={type} style={s.fill}>
              <ReminderButton generate_bill_id={bill.id} reminder_type={type} />
            </View>
          ))}
        </View>
      }
    />
  );
}

type DuesProps = ScreenProps<{ wing_id?: number }>;

const entryOf = (data: MoneyGrid | undefined, unit: UnitShown) => data?.bills?.[`unit_${unit.id}`];

/** What `BillUnit` gets as `data`. */
const unitRecord = (data: MoneyGrid | undefined, unit: UnitShown, wing: Wing) => ({
  ...(entryOf(data, unit) ?? unit),
  id: unit.id,
  wing_id: wing.id,
});

export function AdminBillCollection({ navigation, route }: DuesProps) {
  const { isDenied } = useRights();
  const [selectedItems, select] = useState<number[]>();
  // The choice while the filter is open; "Submit" applies it.
  const [choice, setChoice] = useState<number[]>();
  const [isFiltering, setFiltering] = useState(false);
  const load = useLoad(BILL_COLLECTION_LIST_URL, { selectedItems });
  const data = load.response?.data;
  const download = useDownloadActions({
    start_date: undefined,
    end_date: undefined,
    is_regular: undefined,
    wing_id: undefined,
    bill_id: JSON.stringify(selectedItems ?? ''),
  });
  const submit = () => {
    setFiltering(false);
    select(choice);
  };
  return (
    <GridScreen
      title="Bill Collection"
      view="bills_collections"
      load={load}
      wing_id={route.params.wing_id}
      right={
        !isDenied(adminMay.downloadDues) && (
          <>
            <IconButton icon="filter" label="Filter" onPress={() => setFiltering(!isFiltering)} />
            <Menu
              actions={[
                download.pdf(BILLS_PDF_DOWNLOAD_UNIT_ALL_URL, 'Defaulter-All'),
                download.excel(BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL),
              ]}
            />
          </>
        )
      }
      above={
        isFiltering ? (
          <View style={[s.pad, s.gap]}>
            <MultiPicker
              label="Bills"
              placeholder="Select Bills"
              search="Search Bills"
              options={listOf(data?.generated_bills)}
              value={choice ?? []}
              onChange={setChoice}
            />
            <Button text="Submit" onPress={submit} />
          </View>
        ) : (
          <ChosenBills names={withIds(listOf(data?.generated_bills), selectedItems ?? []).map(({ name }) => name)} />
        )
      }
      onUnit={(unit, wing) =>
        navigation.navigate('BillUnit', { data: unitRecord(data, unit, wing), selected_bills: selectedItems ?? '' })
      }
      footer={<ReminderButton reminder_type="bill_all" />}
    />
  );
}

/** Without it a narrowed grid would pass for all that is owed. */
function ChosenBills({ names }: { names: string[] }) {
  const theme = useTheme();
  if (!names.length) return null;
  return (
    <Text numberOfLines={2} style={[theme.caption, styles.chosen]}>
      Only {names.join(', ')}
    </Text>
  );
}

export function AdminBillCollectionOverdues({ navigation, route }: DuesProps) {
  const load = useLoad(BILL_OVERDUES_LIST_URL, {});
  const data = load.response?.data;
  return (
    <GridScreen
      title="Bill Overdues"
      view="bills_overdues"
      load={load}
      wing_id={route.params.wing_id}
      onUnit={(unit, wing) =>
        entryOf(data, unit)
          ? navigation.navigate('BillUnit', { data: unitRecord(data, unit, wing) })
          : inform('Bill Paid', `There is no due for ${unitName(wing, unit)}`)
      }
      footer={<ReminderButton reminder_type="bill_all" />}
    />
  );
}

export function UserBillCollection({ navigation, route }: DuesProps) {
  const load = useLoad(BILL_COLLECTION_LIST_URL, {});
  return (
    <GridScreen
      title="Dues"
      view="bills_collections"
      load={load}
      wing_id={route.params.wing_id}
      onUnit={(unit, wing) =>
        navigation.navigate('BillUnit', { data: unitRecord(load.response?.data, unit, wing), selected_bills: '' })
      }
    />
  );
}

const styles = StyleSheet.create({
  readings: { alignSelf: 'flex-end', marginTop: space.medium, marginRight: space.medium },
  reminders: { gap: 1 },
  chosen: { paddingTop: space.medium, paddingHorizontal: space.large, textAlign: 'center' },
});
