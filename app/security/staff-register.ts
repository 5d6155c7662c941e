import { adminMay } from '../../protocol/permissions.ts';
import { useRights } from '../common/requests/session.ts';
import { useRole } from '../common/theme/role.tsx';

const texts = {
  admin: {
    title: 'Society Staff',
    searchTitle: 'Search Staff',
    numberLabel: 'Staff Mobile Number',
    notFoundTitle: 'Staff',
    notFound: 'It looks like we could not find staff on our platform with this number.',
    addNew: 'Add Staff',
    linkFirst: 'You are required to add as your society staff',
  },
  user: {
    title: 'Daily Helper',
    searchTitle: 'Search Worker',
    numberLabel: 'Worker Mobile Number',
    notFoundTitle: 'Worker',
    notFound: 'It is look like we could not find staff on our platform.',
    addNew: 'Add Daily Helper',
    linkFirst: 'You are required to add as your daily helper',
  },
};

/** How the committee's register of staff and a resident's register of daily helpers differ. */
export function useRegister() {
  const isAdmin = useRole() === 'admin';
  const { isDenied } = useRights();
  return {
    ...texts[isAdmin ? 'admin' : 'user'],
    isAdmin,
    mayAdd: !isAdmin || !isDenied(adminMay.addStaff),
    mayEdit: !isAdmin || !isDenied(adminMay.editStaff),
  };
}
