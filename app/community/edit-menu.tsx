import { Menu } from '../common/details.tsx';
import { useRights } from '../common/session.ts';

type Action = [permission: number, onPress: () => void];

/** A record's "Edit" and "Delete", each behind its permission. */
export function EditMenu({
  edit: [mayEdit, onEdit],
  remove: [mayDelete, onDelete],
}: Record<'edit' | 'remove', Action>) {
  const { isDenied } = useRights();
  if (isDenied([mayEdit, mayDelete])) return null;
  return (
    <Menu
      actions={[
        !isDenied(mayEdit) && { text: 'Edit', icon: 'pencil', onPress: onEdit },
        !isDenied(mayDelete) && { text: 'Delete', icon: 'trash', destructive: true, onPress: onDelete },
      ]}
    />
  );
}
