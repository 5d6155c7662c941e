import { Menu } from '../common/details.tsx';
import { useRole } from '../common/role.tsx';
import { useRights } from '../common/session.ts';

type Action = [permission: number, onPress: () => void];

/** "Edit" and "Delete" in the header of a record's page, for the committee only. */
export function RecordMenu({ edit: [toEdit, onEdit], remove: [toDelete, onDelete] }: { edit: Action; remove: Action }) {
  const may = useCommitteeMay();
  if (!may([toEdit, toDelete])) return null;
  return (
    <Menu
      actions={[
        may(toEdit) && { text: 'Edit', icon: 'pencil', onPress: onEdit },
        may(toDelete) && { text: 'Delete', icon: 'trash', destructive: true, onPress: onDelete },
      ]}
    />
  );
}

/** Whether this is the committee's app and the member has the permission. A wing limit does not narrow it. */
export function useCommitteeMay() {
  const role = useRole();
  const { isDenied } = useRights();
  return (permission: number | number[]) => role === 'admin' && !isDenied(permission);
}

export const deleteQuestion = 'Are you sure to delete?';
