import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GENERATE_BILL_NOTIFY_UPDATE_URL } from '../../protocol/billing/generated-bills.ts';
import { BILL_PDF_DOWNLOAD_UNIT_ALL_URL, BILL_TYPE_PAID_LIST_URL } from '../../protocol/collection/collection.ts';
import { format } from '../../protocol/dates.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import type { GeneratedBill } from '../../protocol/money/records.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { unitName, type Wing } from '../../protocol/units.ts';
import { same } from '../../protocol/values.ts';
import { deleteEntry, Menu } from '../common/blocks/details.tsx';
import { Button, IconButton } from '../common/blocks/press.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { s, space } from '../common/theme/theme.ts';
import { GridScreen, ReminderButton } from './money-grid.tsx';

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
  const onWing = ({ id }: Wing) => setWing(id);
  return { bill, remove, grid: { load, wing_id, onWing, view: 'bills' as const, alertTitle: 'Bill Types' } };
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
    !isDenied(adminMay.editBill, bill) &&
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
    !isDenied(adminMay.deleteBill, bill) && deleteEntry(remove),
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

const none = {};

/** The older grid of one bill, which leads to the single-line invoices. `type` is a `priceType`. */
export function AdminBillsOverdue({ navigation, route }: ScreenProps<{ data: GeneratedBill & { type?: number } }>) {
  const { isDenied } = useRights();
  const { bill, remove, grid } = useBillGrid(route.params.data, 'GeneratedBills');
  const reminders = same(bill.type, priceType.metered) ? (['bill', 'meter'] as const) : (['bill'] as const);
  const mayDelete = !isDenied(adminMay.generateBill) && !isDenied(adminMay.deleteBill, bill);
  return (
    <GridScreen
      {...grid}
      // Each unit shows the state of this bill, also while a payment waits.
      receiptArr={none}
      advancedArr={none}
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

const styles = StyleSheet.create({
  readings: { alignSelf: 'flex-end', marginTop: space.medium, marginRight: space.medium },
  reminders: { gap: 1 },
});
