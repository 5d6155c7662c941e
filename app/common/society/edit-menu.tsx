import { Menu } from '../blocks/details.tsx';
import { useCommitteeMay } from '../requests/session.ts';

export const deleteQuestion = 'Are you sure to delete?';

type Action = [permission: number, onPress: () => void];

/** A record's "Edit" and "Delete" for the committee, each behind its permission. */
export function EditMenu({ edit: [toEdit, onEdit], remove: [toDelete, onDelete] }: Record<'edit' | 'remove', Action>) {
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
