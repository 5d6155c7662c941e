import { PERMISSION_LIST_URL, PERMISSION_ROLE_SAVE_URL, PERMISSION_SAVE_URL } from '../../protocol/society/access.ts';
import { memberType } from '../../protocol/society/members.ts';
import { AdminRoles } from '../core/society/records.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';

/** A role that allows nothing, so that every admin may hand it out. */
export const emptyRole = fixture('society', ({ db, society, tag }) =>
  db.insert(AdminRoles, { society_id: society.id, name: `${tag} helper` }),
);

access('admin', PERMISSION_LIST_URL, 164);
access('admin', PERMISSION_SAVE_URL, 100, {
  sample: () => ({ unit_status_id: memberType.owner, permission: { md1: 1 } }),
});
access('admin', PERMISSION_ROLE_SAVE_URL, 100, { sample: ({ get }) => ({ id: get(emptyRole), name: 'Auditor' }) });
access('admin', PERMISSION_ROLE_SAVE_URL, 99, { alsoNeeds: [100], sample: ({ tag }) => ({ name: `${tag} auditor` }) });
