import type { ReactNode } from 'react';
import { BILL_REMINDER_URL, type MoneyGrid, type Reminder } from '../../protocol/collection/collection.ts';
import type { ApiResponse } from '../../protocol/endpoint.ts';
import { FootButton } from '../common/blocks/form.tsx';
import { Frame, Waiting, type FrameProps } from '../common/blocks/screen.tsx';
import { useAction, type Load } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { UnitGrid, type UnitGridProps } from '../common/society/unit-grid.tsx';

/** What the grid of one bill and the grids of all dues have in common. */

export type GridProps = Pick<FrameProps, 'title' | 'alertTitle' | 'right' | 'footer' | 'busy'> &
  Pick<UnitGridProps, 'view' | 'wing_id' | 'onUnit' | 'onWing' | 'receiptArr' | 'advancedArr'> & {
    load: Load<ApiResponse & { data?: MoneyGrid }>;
    above?: ReactNode;
  };

const noEntries = {};

export function GridScreen({ title, alertTitle, right, footer, busy, load, above, ...grid }: GridProps) {
  const data = load.response?.data;
  return (
    <Frame {...{ title, alertTitle, load, busy }} right={data && right} footer={data && footer}>
      {above}
      {!load.response || (load.stale && load.failure) ? (
        <Waiting load={load} text="Please Wait..." />
      ) : (
        <UnitGrid
          load={load}
          loading={load.stale}
          wings={listOf(data?.wings)}
          legend={listOf(data?.legend)}
          selected_unit={data?.bills ?? noEntries}
          receiptArr={data?.receiptArr}
          advancedArr={data?.advancedArr}
          {...grid}
        />
      )}
    </Frame>
  );
}

export function ReminderButton(reminder: Reminder) {
  const [text, question] =
    reminder.reminder_type === 'meter'
      ? ['Send Meter Reminder', 'This will notify all registered users who have not added meter reading.']
      : ['Send Payment Reminder', 'This will send notification to all registered users who have not paid bills.'];
  const remind = useAction(BILL_REMINDER_URL, { title: 'Reminder', question });
  return <FootButton text={text} busy={remind.busy} onPress={() => remind.run(reminder)} />;
}
