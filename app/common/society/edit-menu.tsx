import type { Guarded } from '../../../protocol/permissions.ts';
import { deleteEntry, editEntry, Menu } from '../blocks/details.tsx';
import { useCommitteeMay } from '../requests/session.ts';

export const deleteQuestion = 'Are you sure to delete?';

type Action = [permission: number, onPress: () => void];
type Props = Record<'edit' | 'remove', Action> & { record?: Guarded; mayDelete?: boolean };

/** A record's "Edit" and "Delete" for the committee, each behind its permission. */
export function EditMenu({ edit, remove, record, mayDelete = true }: Props) {
  const [[toEdit, onEdit], [toDelete, onDelete]] = [edit, remove];
  const may = useCommitteeMay();
  if (!may([toEdit, toDelete], record)) return null;
  return <Menu actions={[may(toEdit) && editEntry(onEdit), mayDelete && may(toDelete) && deleteEntry(onDelete)]} />;
}
