import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GENERATE_BILL_EDIT_DETAILS, type BillChoices, type BillRecord } from '../../protocol/billing/bill-forms.ts';
import type { BillItem } from '../../protocol/billing/item-templates.ts';
import { format_date } from '../../protocol/dates.ts';
import { penaltySentence } from '../../protocol/money/records.ts';
import type { Named } from '../../protocol/options.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty } from '../../protocol/values.ts';
import { Notice, Pair, Section } from '../common/blocks/cards.tsx';
import { DetailsPage } from '../common/blocks/details.tsx';
import { FootButton, useForm } from '../common/blocks/form.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { divider } from '../common/theme/colors.ts';
import { s, space } from '../common/theme/theme.ts';
import { billKinds, namesOf, wingIdsOf } from './bill-kinds.ts';
import { isOn, withId } from './records.ts';

type SummaryProps = {
  bill: BillRecord;
  book?: string;
  lines?: BillItem[];
  accounts?: Named[];
  isRegular: boolean;
  /** The words before "amount : " in a line. */
  occupancies: readonly string[];
  /** The rows after the book's. */
  children: ReactNode;
  notices: (string | false | undefined)[];
};

/** A bill to read: before it is generated or scheduled, and afterwards. */
function Summary({ bill, book, lines, accounts, isRegular, occupancies, children, notices }: SummaryProps) {
  return (
    <>
      <Section title="Bill Details">
        <Pair label="Name : " value={bill.name} />
        {!!assign_empty(bill.desc) && <Pair label={isRegular ? 'Note : ' : 'Notes : '} value={bill.desc} />}
        <Pair label="Balancesheet : " value={book} />
        {children}
      </Section>
      {listOf(lines).length > 0 && (
        <Section title="Bill Items">
          {listOf(lines).map((line, index) => (
            <View key={index} style={[s.gap, index > 0 && styles.divided]}>
              <Pair label="Name : " value={line.name} />
              {[line.amount, line.rent_amount, line.closed_amount].map((amount, at) => (
                <Pair key={at} label={`${occupancies[at]} amount : `} value={amount} />
              ))}
              <Pair label="Ledger Account : " value={withId(accounts, line.ledger_account_id)?.name} />
            </View>
          ))}
        </Section>
      )}
      {notices.filter(Boolean).map(text => (
        <Section key={`${text}`}>
          <Notice text={`${text}`} />
        </Section>
      ))}
      {isOn(bill.tax_enabled) && (
        <Section>
          <Pair label="Tax (%) : " value={bill.tax} />
          <Pair label="Tax Description : " value={bill.tax_desc} />
        </Section>
      )}
      {isOn(bill.is_minimum) && (
        <Section>
          <Pair label="Mimimum Unit : " value={bill.minimum_amount} />
        </Section>
      )}
    </>
  );
}

function Dates({ bill, isRegular }: Pick<SummaryProps, 'bill' | 'isRegular'>) {
  const period = [bill.start_date, bill.end_date].map(format_date).filter(Boolean);
  return (
    <>
      {(isRegular || period.length === 2) && <Pair label="Duration : " value={period.join(' - ')} />}
      <Pair label="Due Date : " value={format_date(bill.due_date)} />
    </>
  );
}

const lowerCase = ['owner', 'rent', 'closed'];

const generating = {
  ...billKinds.GenerateBill,
  list: 'GeneratedBills',
  button: 'Generate Bill',
  question: 'Are you sure to generate new bill?',
  notifyNote: "Disabled this if you don't want to notify members via email and notification",
  occupancies: ['Owner', 'Rent', 'Closed'],
} as const;

const confirmations = {
  BillConfirmView: generating,
  GroupBillConfirmView: {
    ...generating,
    ...billKinds.GroupGenerateBill,
    list: 'GroupGeneratedBills',
    notifyNote: 'for off, it will not send email and mobile notification.',
    occupancies: lowerCase,
  },
  GenerateBillConfirmSchedule: {
    ...generating,
    ...billKinds.GenerateBillSchedule,
    button: 'Schedule Bill',
    question: 'Are you sure to schedule bill?',
  },
} as const;

type BillConfirmRequest = BillChoices & {
  data: BillRecord;
  bill_item?: BillItem[];
  ledger_accounts?: Named[];
  /** What the server has to say about it before it is saved. */
  notice?: string;
};

export function BillConfirmation({ navigation, route }: ScreenProps<BillConfirmRequest>) {
  const { data: bill, bill_item, wings, balancesheet, ledger_accounts, notice } = route.params;
  const { is_regular, isSchedule, endpoint, list, button, question, notifyNote, occupancies } =
    confirmations[route.name as keyof typeof confirmations];
  const title = assign_empty(bill.name);
  const isRegular = !!is_regular;
  const form = useForm({ notify_member: 1 });
  const commit = useAction(endpoint, {
    title,
    question,
    done: () => {
      // If the list is not open yet, the filled form would stay beneath it.
      navigation.backTo('BillTypes');
      navigation.navigate(list);
    },
  });
  const send = () =>
    commit.run({ ...bill, ...form.values, bill_item: JSON.stringify(listOf(bill_item)), validate: 'false' });
  const { penalty_type_id = '', penalty_time = '', penalty_days = '' } = bill;
  const penalty = penaltySentence({ penalty_type_id, penalty_time, penalty_days, penalty: assign_empty(bill.penalty) });
  const notices = [
    isSchedule ? bill.schedule_msg : isOn(bill.penalty_enabled) && penalty,
    isRegular &&
      isOn(bill.is_advanced_settlement) &&
      'Bill will be paid automatically for those members who already have money in their wallet',
  ];
  return (
    <Page title={title} background="shaded" busy={commit.busy} footer={<FootButton text={button} onPress={send} />}>
      {!!notice && (
        <Section>
          <Notice warning text={notice} />
        </Section>
      )}
      {!isSchedule && (
        <Section>
          <SwitchField label="Notify Members" note={notifyNote} {...form.of('notify_member')} />
        </Section>
      )}
      <Summary
        {...{ bill, isRegular, occupancies, notices }}
        book={withId(balancesheet, bill.balancesheet_id)?.name}
        lines={bill_item}
        accounts={ledger_accounts}
      >
        {isRegular && <Pair label="Wing : " value={namesOf(wings, bill.selectedItems)} />}
        {!isSchedule && <Dates bill={bill} isRegular={isRegular} />}
      </Summary>
    </Page>
  );
}

export function BillDetails({ navigation, route }: ScreenProps<{ data: { id: number; name: string } }>) {
  const { data: row } = route.params;
  const isRegular = route.name === 'BillDetailsView';
  const { isDenied } = useRights();
  const load = useLoad(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: row.id, is_regular: Number(isRegular) });
  const edit = () => navigation.navigate(isRegular ? 'GenerateEditBill' : 'GroupGenerateEditBill', { data: row });
  const mayEdit = load.response && !isDenied(adminMay.editBill, load.response.data);
  const right = mayEdit && <IconButton icon="edit" label="Edit" onPress={edit} />;
  return (
    <DetailsPage title={load.response?.data?.name ?? row.name} alertTitle="Edit Bill" load={load} right={right}>
      {({ data: bill, balancesheet, bill_item, wings, members_arr }) => {
        const book = withId(balancesheet, bill.balancesheet_id);
        return (
          <Summary
            bill={{ ...bill, tax_enabled: bill.is_tax }}
            book={book?.name}
            lines={bill_item}
            accounts={book?.ledger_accounts}
            isRegular={isRegular}
            occupancies={lowerCase}
            notices={[isOn(bill.is_penalty) && bill.penalty_msg]}
          >
            <Dates bill={bill} isRegular={isRegular} />
            <Pair
              label={isRegular ? 'Wings: ' : 'Members: '}
              value={namesOf(wings, isRegular ? wingIdsOf(bill) : members_arr)}
            />
          </Summary>
        );
      }}
    </DetailsPage>
  );
}

const styles = StyleSheet.create({ divided: { paddingTop: space.medium, borderTopWidth: 1, borderColor: divider } });
