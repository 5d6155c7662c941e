import { useState, type ReactNode } from 'react';
import { Text, View } from 'react-native';
import {
  ANNOUNCEMENT_REMINDER_URL,
  ANNOUNCEMENT_VIEW_STATISTICS_URL,
  type CommitteeReply,
} from '../../protocol/community/announcements.ts';
import {
  MEETING_ATTEND_LIST_URL,
  MEETING_ATTEND_UNIT_DETAILS_URL,
  MEETING_REMINDER_URL,
  MEETING_STATUS_UPDATE_URL,
  replyFor,
  type ReplyFor,
  type UnitDetails,
} from '../../protocol/community/meetings.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import type { Unit } from '../../protocol/units.ts';
import { assign_empty, check_not_empty, fullName, phoneNumber, same } from '../../protocol/values.ts';
import { Dialog } from '../common/blocks/dialogs.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { Avatar, CallButton } from '../common/society/people.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { ReplyButtons, ReplyDialog } from './meeting-reply.tsx';
import { CommitteeRow, UnitStatusScreen } from './unit-status.tsx';

type Props = ScreenProps<{ data: { id: number; is_closed?: number } }>;

export function AdminAnnouncementStatistics({ route }: Props) {
  const title = 'View Status';
  const { id } = route.params.data;
  const [wing_id, setWingId] = useState<number | string>(0);
  const load = useLoad(ANNOUNCEMENT_VIEW_STATISTICS_URL, { id, wing_id });
  const { selected, close, onUnit, committeeRows } = useSelection(title, id);
  const grid = load.response?.data;
  return (
    <UnitStatusScreen
      {...{ title, load, wing_id, onUnit }}
      view="announcement_request"
      entries={grid?.notifications}
      onWing={wing => setWingId(wing.id)}
      committee={committeeRows(grid?.admin_lists)}
      reminder={[ANNOUNCEMENT_REMINDER_URL, id]}
    >
      {selected && <DetailsDialog title="Seen Status" details={selected.details} onClose={close} />}
    </UnitStatusScreen>
  );
}

export function AdminMeetingAttendList({ route }: Props) {
  const title = 'Participate Status';
  const meeting = route.params.data;
  const isOver = same(meeting.is_closed, 1);
  const [wing_id, setWingId] = useState<number | string>(0);
  const load = useLoad(MEETING_ATTEND_LIST_URL, { id: meeting.id, wing_id });
  const { selected, close, onUnit, committeeRows } = useSelection(title, meeting.id);
  const [status_id, setStatusId] = useState<number>();
  const closeReply = () => {
    setStatusId(undefined);
    close();
  };
  const save = useAction(MEETING_STATUS_UPDATE_URL, { title, done: closeReply });
  const grid = load.response?.data;
  return (
    <UnitStatusScreen
      {...{ title, load, wing_id, onUnit }}
      view="meeting_request"
      entries={grid?.attend_lists}
      onWing={wing => setWingId(wing.id)}
      committee={committeeRows(grid?.admin_lists)}
      reminder={[MEETING_REMINDER_URL, meeting.id]}
      isOver={isOver}
      // Whoever closes the dialog early can't open the next unit's, which would close with this answer.
      busy={save.busy}
    >
      {selected && !status_id && (
        <DetailsDialog title="Attend Status" details={selected.details} onClose={close}>
          {!isOver && <ReplyButtons yes="Going" no="Not Going" onPress={setStatusId} />}
        </DetailsDialog>
      )}
      {selected && status_id && (
        <ReplyDialog
          reply={{ status_id, note: '', reject_reason_id: '' }}
          reasons={selected.details.meeting_reject}
          busy={save.busy}
          onSave={reply => save.run({ ...meeting, ...reply, unit_id: selected.id, type: selected.type })}
          onClose={closeReply}
        />
      )}
    </UnitStatusScreen>
  );
}

type Selected = { id: number; type: ReplyFor; details: Partial<UnitDetails> };

/** The tapped unit or committee member. It is set together with its details, so a reply is for the one that is shown. */
function useSelection(title: string, announcement_id: number) {
  const { isDenied } = useRights();
  const [selected, setSelected] = useState<Selected>();
  const lookUp = useAction(MEETING_ATTEND_UNIT_DETAILS_URL, {
    title,
    readOnly: true,
    silent: true,
    done: ({ data }, { id, type }) => setSelected({ id, type, details: data ?? {} }),
  });
  const openUnit = (unit: Unit) => lookUp.run({ ...unit, id: unit.id!, type: replyFor.unit, announcement_id });
  const committeeRows = (people?: CommitteeReply[]) =>
    listOf(people).map(person => (
      <CommitteeRow
        key={person.id}
        person={person}
        lines={replyLines(person)}
        onPress={
          isDenied(adminMay.recordReply, person)
            ? undefined
            : () => lookUp.run({ ...person, type: replyFor.committee, announcement_id })
        }
      />
    ));
  return {
    selected,
    close: () => setSelected(undefined),
    onUnit: isDenied(adminMay.recordReply) ? undefined : openUnit,
    committeeRows,
  };
}

function replyLines({ is_attend, name, reject_name, note }: Partial<NonNullable<UnitDetails['attend_unit_data']>>) {
  if (!check_not_empty(is_attend)) return [];
  return [
    ...(check_not_empty(name) ? [`Replied By: ${name}`] : []),
    `Will you Attend? ${same(is_attend, meetingAnswer.yes) ? 'Yes' : 'No'}`,
    ...(same(is_attend, meetingAnswer.no) && check_not_empty(reject_name) ? [`Reason: ${reject_name}`] : []),
    ...(check_not_empty(note) ? [`Remark: ${note}`] : []),
  ];
}

type DetailsProps = { title: string; details: Selected['details']; onClose: () => void; children?: ReactNode };

function DetailsDialog({ title, details, onClose, children }: DetailsProps) {
  const theme = useTheme();
  const person: Partial<UnitDetails['member_details']> = details.member_details ?? {};
  return (
    <Dialog title={title} onClose={onClose}>
      <View style={[s.row, s.gapWide]}>
        <Avatar person={{ ...person, show_number: person.flat_number }} />
        <View style={s.fill}>
          <Text style={theme.main_title}>{assign_empty(person.flat_number)}</Text>
          <Text style={theme.cardTitle}>{fullName(person) || 'No member'}</Text>
          <Text style={theme.caption}>{phoneNumber(person.contact, person.country_code_1)}</Text>
        </View>
        <CallButton person={person} />
      </View>
      {replyLines(details.attend_unit_data ?? {}).map(line => (
        <Text key={line} style={theme.paragraph}>
          {line}
        </Text>
      ))}
      {children}
    </Dialog>
  );
}
