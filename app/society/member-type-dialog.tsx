import { memberType } from '../../protocol/society/members.ts';
import type { UnitEntry } from '../../protocol/unit-status.ts';
import { toNumber } from '../../protocol/values.ts';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { Button } from '../common/blocks/press.tsx';
import { inform } from '../common/requests/alerts.ts';

const types = [
  {
    name: 'Owner',
    unit_status_id: memberType.owner,
    holder: 'user_id',
    taken: 'Owner person already registered on this unit.',
  },
  {
    name: 'Rent',
    unit_status_id: memberType.tenant,
    holder: 'rent_user_id',
    taken: 'Rented person already registered on this unit.',
  },
] as const;

type MemberTypeDialogProps = {
  /** Who has the unit already. */
  entry?: UnitEntry;
  onChoose: (unit_status_id: number) => void;
  onClose: () => void;
};

/** Asks whether somebody is the owner or the tenant of a rented unit. */
export const MemberTypeDialog = ({ entry, onChoose, onClose }: MemberTypeDialogProps) => (
  <Dialog title="Select Type" onClose={onClose}>
    {types.map(({ name, unit_status_id, holder, taken }) => (
      <Button
        key={name}
        text={name}
        onPress={() => (toNumber(entry?.[holder]) ? void inform('Register', taken) : onChoose(unit_status_id))}
      />
    ))}
  </Dialog>
);
