import { View } from 'react-native';
import {
  BILL_COLLECTION_LIST_URL,
  BILL_OVERDUES_LIST_URL,
  BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL,
  BILLS_PDF_DOWNLOAD_UNIT_ALL_URL,
} from '../../protocol/collection/collection.ts';
import { adminMay } from '../../protocol/permissions.ts';
import type { UnitShown } from '../../protocol/unit-status.ts';
import { unitName, type Wing } from '../../protocol/units.ts';
import { MultiPicker } from '../common/blocks/choices.tsx';
import { Menu } from '../common/blocks/details.tsx';
import { FilterButton, useFilter } from '../common/blocks/filter.tsx';
import { Button } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { useRole } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { GridScreen, ReminderButton, type GridProps } from './money-grid.tsx';

type Props = ScreenProps<{ wing_id?: number }>;
type DuesProps = Props &
  Pick<GridProps, 'title' | 'load' | 'right' | 'above'> & { overdueOnly?: boolean; selected_bills?: number[] | '' };

/** What every unit owes. A tap opens the unit's unpaid bills. */
function DuesGrid({ navigation, route, overdueOnly, selected_bills = '', ...grid }: DuesProps) {
  const isCommittee = useRole() === 'admin';
  function open(unit: UnitShown, wing: Wing) {
    const entry = grid.load.response?.data?.bills?.[`unit_${unit.id}`];
    if (overdueOnly && !entry) return inform('Bill Paid', `There is no due for ${unitName(wing, unit)}`);
    navigation.navigate('BillUnit', { data: { ...(entry ?? unit), id: unit.id, wing_id: wing.id }, selected_bills });
  }
  return (
    <GridScreen
      {...grid}
      alertTitle="Bill Collections"
      view={overdueOnly ? 'bills_overdues' : 'bills_collections'}
      wing_id={route.params.wing_id}
      onUnit={open}
      footer={isCommittee && <ReminderButton reminder_type="bill_all" />}
    />
  );
}

export function AdminBillCollection(props: Props) {
  const { isDenied } = useRights();
  const filter = useFilter<{ selectedItems?: number[] }>({}, { keepsChoices: true });
  const load = filter.applyOnReload(useLoad(BILL_COLLECTION_LIST_URL, filter.applied));
  const { selectedItems } = filter.applied;
  const bills = listOf(load.response?.data?.generated_bills);
  const download = useDownloadActions({
    start_date: undefined,
    end_date: undefined,
    is_regular: undefined,
    wing_id: undefined,
    bill_id: JSON.stringify(selectedItems ?? ''),
  });
  const downloads = [
    download.pdf(BILLS_PDF_DOWNLOAD_UNIT_ALL_URL, 'Defaulter-All'),
    download.excel(BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL),
  ];
  return (
    <DuesGrid
      {...props}
      title="Bill Collection"
      load={load}
      selected_bills={selectedItems}
      right={
        !isDenied(adminMay.downloadDues) && (
          <>
            <FilterButton filter={filter} />
            <Menu actions={downloads} />
          </>
        )
      }
      above={
        filter.isOpen && (
          <View style={[s.pad, s.gap]}>
            <MultiPicker<number>
              label="Bills"
              placeholder="Select Bills"
              search="Search Bills"
              options={bills}
              {...filter.of('selectedItems')}
              value={filter.values.selectedItems ?? []}
            />
            <Button text="Submit" onPress={load.reload} />
          </View>
        )
      }
    />
  );
}

export const AdminBillCollectionOverdues = (props: Props) => (
  <DuesGrid {...props} overdueOnly title="Bill Overdues" load={useLoad(BILL_OVERDUES_LIST_URL, {})} />
);

export const UserBillCollection = (props: Props) => (
  <DuesGrid {...props} title="Dues" load={useLoad(BILL_COLLECTION_LIST_URL, {})} />
);
