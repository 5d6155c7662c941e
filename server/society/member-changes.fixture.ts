import {
  MEMBER_DELETE_URL,
  MEMBER_SAVE_URL,
  MEMBER_UPDATE_STATUS,
  memberAction,
  memberType,
  RENT_OWNER_SAVE_URL,
} from '../../protocol/society/members.ts';
import { access } from '../scenarios/access.ts';

const newOwner = { first_name: 'Neha', contact: '9876543210', unit_status_id: memberType.owner };

for (const endpoint of [MEMBER_SAVE_URL, RENT_OWNER_SAVE_URL]) {
  access('admin', endpoint, 68, { sample: ({ emptyUnit }) => ({ ...newOwner, unit_id: emptyUnit.id }) });
  access('admin', endpoint, 81, { sample: ({ resident }) => ({ id: resident.id, first_name: 'Renamed' }) });
}
access('admin', MEMBER_UPDATE_STATUS, 133, {
  sample: ({ applicant }) => ({ id: applicant.id, status: memberAction.accept }),
});
access('admin', MEMBER_UPDATE_STATUS, 134, { sample: ({ tenant }) => ({ id: tenant.id, status: memberAction.swap }) });
access('admin', MEMBER_DELETE_URL, 73, { sample: ({ tenant }) => ({ id: tenant.id }) });
