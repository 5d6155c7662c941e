/*
 * Shows a menu of a record's actions to the admin role, with only those that the rights allow.
 */
import { Menu } from './details.tsx';
import { useRole } from './role.tsx';
import { useRights } from './session.ts';

export const deleteQuestion = 'Are you sure to delete?';

type Action = [permission: number, onPress: () => void];

/** A record's "Edit" and "Delete" for the committee, each behind its permission. */
export function EditMenu({
  edit: [mayEdit, onEdit],
  remove: [mayDelete, onDelete],
}: Record<'edit' | 'remove', Action>) {
  const { isDenied } = useRights();
  // `useRole` has to stay the first operand: behind `isDenied` it would be skipped in some
  // renders, and hooks must run in the same order each time.
  if (useRole() !== 'admin' || isDenied([mayEdit, mayDelete])) return null;
  return (
    <Menu
      actions={[
        !isDenied(mayEdit) && { text: 'Edit', icon: 'pencil', onPress: onEdit },
        !isDenied(mayDelete) && { text: 'Delete', icon: 'trash', destructive: true, onPress: onDelete },
      ]}
    />
  );
}
