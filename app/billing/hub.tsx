import { useState } from 'react';
import { View } from 'react-native';
import { DD_BILLS_URL, DOWNLOAD_BILLS_URL, type BulkDownload } from '../../protocol/billing/generated-bills.ts';
import { BILLS_PDF_DOWNLOAD_UNIT_ALL_URL } from '../../protocol/collection/collection.ts';
import { addDays, monthSoFar } from '../../protocol/dates.ts';
import { adminMay, showsEntry } from '../../protocol/permissions.ts';
import { MenuCard } from '../common/blocks/cards.tsx';
import { MultiPicker, Picker } from '../common/blocks/choices.tsx';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { DateField, useForm } from '../common/blocks/form.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Page, useFailureAlert } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import type { MenuRoute } from '../common/navigation/route-params.ts';
import { DOWNLOAD_PDF, useAddress, useDownload } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { today } from '../common/requests/today.ts';
import { ink } from '../common/theme/colors.ts';
import { s } from '../common/theme/theme.ts';

type Action = 'download_all_pdf' | 'download_st_excel';
type Entry = { name: string; desc: string; icon: string; module_id?: number; route?: MenuRoute; action_name?: Action };

const BillsMenuItems: Entry[] = [
  {
    name: 'Generate Maintenance Bills',
    desc: 'Create/view routine maintenance bills for utilities such as water and general maintenance for all society members or for a specific society wing.',
    icon: 'file-text',
    route: 'GeneratedBills',
  },
  {
    name: 'Generate Special Bills',
    desc: 'Create/view special situation bill/penalty challan for a specific society member for breaking rules, parking charge, facility booking charges, etc.',
    icon: 'user',
    route: 'GroupGeneratedBills',
  },
  {
    name: 'Bill Collection Status',
    desc: 'Check total unpaid bill amount with detailed graphical information about defaults by individuals and generate invoices in a single click',
    icon: 'building',
    module_id: adminMay.seeDuesAndReceipts,
    route: 'BillCollection',
  },
  {
    name: 'Payment Receipt Summary',
    desc: 'Check receipt summery by month-wise',
    icon: 'calculator',
    module_id: adminMay.seeReceiptSummary,
    route: 'BillSummary',
  },
  {
    name: 'Print Bills',
    desc: 'Print bills easily by downloading all maintenance and other bills in the form of a single PDF file.',
    icon: 'print',
    module_id: adminMay.printBills,
    action_name: 'download_all_pdf',
  },
  {
    name: 'Download Member Dues & Payment Receipts Record',
    desc: 'Download a detailed spreadsheet containing month-wise payment and receipt information of all society members.',
    icon: 'file-excel-o',
    module_id: adminMay.downloadDues,
    action_name: 'download_st_excel',
  },
  {
    name: 'Settings',
    desc: 'Set Bill Instruction content text.',
    icon: 'cog',
    module_id: adminMay.editBillSettings,
    route: 'BillSettings',
  },
];

function wholeMonth(day: string) {
  const { start_date } = monthSoFar(day);
  const nextMonth = monthSoFar(addDays(start_date, 31));
  return { start_date, end_date: addDays(nextMonth.start_date, -1) };
}

export function AdminBillsIndex({ navigation }: ScreenProps) {
  const { map } = useRights();
  const form = useForm<BulkDownload>(wholeMonth(today()));
  const [action, setAction] = useState<Action>();
  return (
    <Page title="Bills" background="shaded">
      {BillsMenuItems.filter(({ module_id }) => showsEntry(map, module_id)).map(entry => (
        <MenuCard
          key={entry.name}
          {...entry}
          type="FontAwesome"
          onPress={() => (entry.route ? navigation.navigate(entry.route) : setAction(entry.action_name))}
        />
      ))}
      {action && <DownloadDialog {...{ action, form }} onClose={() => setAction(undefined)} />}
    </Page>
  );
}

type DialogProps = { action: Action; form: ReturnType<typeof useForm<BulkDownload>>; onClose: () => void };

function DownloadDialog({ action, form, onClose }: DialogProps) {
  // The lists follow the start date only, so that a new end date keeps the chosen bills.
  const [asked, ask] = useState(form.values);
  const choice = useForm<Pick<BulkDownload, 'wing_id' | 'selectedItems'>>({});
  const load = useLoad(DD_BILLS_URL, asked);
  useFailureAlert('Bills', load);
  const { wing_id = load.response?.wing_id, selectedItems = [] } = choice.values;
  const pdfAddress = useAddress(BILLS_PDF_DOWNLOAD_UNIT_ALL_URL);
  const openSheet = useDownload(DOWNLOAD_BILLS_URL);

  function startOn(start_date: string) {
    // A start after the end would be refused, and the lists would stay those of the old period.
    const { end_date } = start_date > form.values.end_date ? wholeMonth(start_date) : form.values;
    form.set({ start_date, end_date });
    ask({ start_date, end_date, wing_id, selectedItems });
    choice.set({ wing_id: undefined, selectedItems: [] });
  }
  function endOn(end_date: string) {
    form.set({ end_date });
    // An end before the start was refused, and there are no lists yet.
    if (load.failure) ask({ ...asked, end_date });
  }
  function go() {
    const filters = { ...form.values, selectedItems: undefined, wing_id, bill_id: JSON.stringify(selectedItems) };
    void (action === 'download_all_pdf' ? DOWNLOAD_PDF(pdfAddress(filters), 'bills') : openSheet(filters));
    onClose();
  }
  return (
    <Dialog title="Select Date Range" onClose={onClose}>
      <DateField label="Start Date" placeholder="select date" value={form.values.start_date} onChange={startOn} />
      <DateField label="End Date" placeholder="select date" value={form.values.end_date} onChange={endOn} />
      <Picker
        label="Wing"
        placeholder="Select Wing"
        options={listOf(load.response?.data)}
        {...choice.of('wing_id')}
        value={wing_id}
      />
      <MultiPicker
        label="Bills"
        placeholder="Select Bills"
        search="Search Bills"
        // A bill of the old period, ticked while the new lists load, would be sent unseen.
        options={load.stale && load.loading ? [] : listOf(load.response?.bills)}
        {...choice.of('selectedItems')}
        value={selectedItems}
      />
      <View style={[s.row, s.gapWide]}>
        <Button text="Go" busy={load.loading} disabled={!load.response} onPress={go} style={s.fill} />
        <Button text="Cancel" color={ink.muted} onPress={onClose} style={s.fill} />
      </View>
    </Dialog>
  );
}
