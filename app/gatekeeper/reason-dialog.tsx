import { Text } from 'react-native';
import type { VisitorReason } from '../../protocol/gatekeeper/entries.ts';
import { visitorStatus, type Decision } from '../../protocol/security/visitors.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { TextField, useForm } from '../common/blocks/form.tsx';
import { Button } from '../common/blocks/press.tsx';
import { listOf } from '../common/requests/responses.ts';
import { useTheme } from '../common/theme/role.tsx';

/** The reason and the note. The screen holds them, so that they outlast the dialog. */
export const useGrounds = () => useForm<{ reason_id?: number; notes?: string }>({});
export const reasonTitle = (status: Decision) =>
  status === visitorStatus.approved ? 'Approval Reason' : 'Reject Reason';

type ReasonProps = {
  visitor: { name?: string; flat_number?: string };
  status: Decision;
  reasons?: VisitorReason[];
  grounds: ReturnType<typeof useGrounds>;
  busy?: boolean;
  onSubmit: () => void;
  onClose: () => void;
};

/** Asks why the guard decides in the host's place. It names the visitor, since the queue's rows can move under a tap. */
export function ReasonDialog({ visitor, status, reasons, grounds, busy, onSubmit, onClose }: ReasonProps) {
  const theme = useTheme();
  return (
    // Without `saving`, since it may be about the next visitor while the decision before is on its way.
    <Dialog modal title={reasonTitle(status)} onClose={onClose}>
      <Text style={theme.main_title}>{[visitor.flat_number, visitor.name].filter(Boolean).join(': ')}</Text>
      <Picker label="Reason" placeholder="Select Reason" options={listOf(reasons)} {...grounds.of('reason_id')} />
      <TextField label="Note (optional)" kind="lines" max={500} {...grounds.of('notes')} />
      <Button text="Submit" color={theme.credit_color} busy={busy} onPress={onSubmit} />
    </Dialog>
  );
}
