import { Text, View } from 'react-native';
import type { MeetingReply } from '../../protocol/community/meetings.ts';
import type { UnitReply } from '../../protocol/community/unit-status.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import { same, toNumber } from '../../protocol/values.ts';
import { Picker, type Choice } from '../common/blocks/choices.tsx';
import { Facts } from '../common/blocks/details.tsx';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { TextField, useForm } from '../common/blocks/form.tsx';
import { Tag } from '../common/blocks/list.tsx';
import { Button } from '../common/blocks/press.tsx';
import { listOf } from '../common/requests/responses.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

export function ReplyTag({ attends }: { attends: boolean }) {
  const theme = useTheme();
  return <Tag text={attends ? 'Yes' : 'No'} color={attends ? theme.credit_color : theme.debit_color} />;
}

/** What others have replied for the reader's unit to a meeting or an event. */
export function UnitReplied({ unit_replied, may_reply }: UnitReply) {
  const theme = useTheme();
  if (!toNumber(unit_replied)) return null;
  const attends = same(unit_replied, meetingAnswer.yes);
  const reply = (
    <View style={[s.wrap, s.gap]}>
      <ReplyTag attends={attends} />
      {same(may_reply, 0) && <Text style={theme.caption}>Only its present occupant can change it.</Text>}
    </View>
  );
  return <Facts facts={[{ icon: attends ? 'check' : 'remove', label: 'Your unit has replied', value: reply }]} />;
}

/** The buttons for "yes" and "no", side by side. */
export function ReplyButtons({ yes, no, onPress }: { yes: string; no: string; onPress: (status_id: number) => void }) {
  const theme = useTheme();
  return (
    <View style={[s.row, s.gapWide]}>
      <Button text={yes} color={theme.credit_color} style={s.fill} onPress={() => onPress(meetingAnswer.yes)} />
      <Button text={no} color={theme.debit_color} style={s.fill} onPress={() => onPress(meetingAnswer.no)} />
    </View>
  );
}

type ReplyDialogProps = {
  /** What the form starts with. */
  reply: MeetingReply;
  reasons?: Choice[];
  busy: boolean;
  onSave: (reply: MeetingReply) => void;
  /** Gets what was entered, so that it can be offered again. */
  onClose: (reply: MeetingReply) => void;
};

/** Asks for the note of a reply, and for the reason of a "no". */
export function ReplyDialog({ reply, reasons, busy, onSave, onClose }: ReplyDialogProps) {
  const theme = useTheme();
  const form = useForm(reply);
  const attends = reply.status_id === meetingAnswer.yes;
  const verb = attends ? 'Accept' : 'Reject';
  return (
    <Dialog modal title={`${verb} Request`} onClose={() => onClose(form.values)} saving={busy}>
      {!attends && (
        <Picker
          label="Reason For"
          placeholder="Select Reject reason"
          options={listOf(reasons)}
          {...form.of('reject_reason_id')}
        />
      )}
      <TextField label="Note (optional)" kind="lines" {...form.of('note')} />
      <Button
        text={verb}
        color={attends ? theme.credit_color : theme.debit_color}
        busy={busy}
        onPress={() => onSave(attends ? { ...form.values, reject_reason_id: '' } : form.values)}
      />
    </Dialog>
  );
}
