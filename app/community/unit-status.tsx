import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { committeeTab, type Participant, type StatusGrid } from '../../protocol/community/unit-status.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import type { ByUnit, UnitEntry } from '../../protocol/unit-status.ts';
import { fullName } from '../../protocol/values.ts';
import { FootButton } from '../common/blocks/form.tsx';
import { Row } from '../common/blocks/list.tsx';
import { Paused } from '../common/blocks/press.tsx';
import { Empty, Frame, Scroll, Waiting, type FrameProps } from '../common/blocks/screen.tsx';
import { useAction, type Load } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { Avatar, CallButton } from '../common/society/people.tsx';
import { UnitGrid, type UnitGridProps } from '../common/society/unit-grid.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

const unanswered = 'This will send notification to all users who have not update the attended status.';
const reminderQuestions = {
  announcement_request: 'This will send notification to all users.',
  meeting_request: unanswered,
  event: unanswered,
  poll: 'This will send notification to all users who have not the voted yet.',
};

type Props = Pick<FrameProps, 'title' | 'alertTitle' | 'right' | 'onBack' | 'busy'> &
  Pick<UnitGridProps, 'wing_id' | 'onUnit' | 'onWing'> & {
    view: keyof typeof reminderQuestions;
    load: Load<ApiResponse & { data?: StatusGrid }>;
    /** The response's map that colours the units. */
    entries: ByUnit<UnitEntry> | undefined;
    /** The `CommitteeRow`s of the committee's tab. */
    committee?: ReactNode;
    reminder: [endpoint: Endpoint<{ id: number }>, id: number];
    /** Nobody is asked for an answer any more. */
    isOver?: boolean;
    /** Dialogs. */
    children?: ReactNode;
  };

const noEntries = {};

/** Who has seen or answered an announcement, a meeting, a poll or an event, unit by unit, with "Send Reminder" below. */
export function UnitStatusScreen(props: Props) {
  const { view, load, entries, committee, reminder, isOver, wing_id, onUnit, onWing, children, ...frame } = props;
  const [endpoint, id] = reminder;
  const remind = useAction(endpoint, { title: 'Reminder', question: reminderQuestions[view] });
  const grid = load.response?.data;
  const wings = listOf(grid?.wings);
  const footer = <FootButton text="Send Reminder" busy={remind.busy} onPress={() => remind.run({ id })} />;
  return (
    <Frame {...frame} load={load} footer={load.response && !isOver && footer}>
      {!load.response && <Waiting load={load} text="Please Wait..." />}
      {load.response && !wings.length && <Empty text={load.response.message || 'There are no units to show.'} />}
      {wings.length > 0 && (
        <Paused when={load.outdated} style={s.fill}>
          <UnitGrid
            {...{ view, wings, load, onUnit, onWing }}
            wing_id={grid?.wing_id === committeeTab.id ? committeeTab.id : wing_id}
            legend={listOf(grid?.legend)}
            selected_unit={entries ?? noEntries}
            notification={grid?.notifications}
            committee={
              <Scroll load={load}>
                <View>{committee}</View>
              </Scroll>
            }
          />
        </Paused>
      )}
      {children}
    </Frame>
  );
}

/** A committee member with the `lines` that tell their answer. */
export function CommitteeRow(props: { person: Participant; lines: string[]; onPress?: () => void }) {
  const { person, lines, onPress } = props;
  const theme = useTheme();
  return (
    <Row onPress={onPress} left={<Avatar person={person} />} beside={<CallButton person={person} />}>
      <Text style={theme.cardTitle}>{fullName(person)}</Text>
      {lines.map(line => (
        <Text key={line} style={theme.description}>
          {line}
        </Text>
      ))}
    </Row>
  );
}
