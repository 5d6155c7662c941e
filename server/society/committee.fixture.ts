import {
  ADMIN_USER_DELETE_URL,
  ADMIN_USER_LIST_URL,
  ADMIN_USER_SAVE_URL,
  adminSaveMode,
  roleChange,
  SOCIETY_MEMBER_DD_LIST_URL,
  USER_ROLE_REQUIRED_INFO,
  USER_ROLE_SAVE,
} from '../../protocol/society/committee.ts';
import { People } from '../core/society/records.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { emptyRole } from './access.fixture.ts';

const rightsIn = ({ get, wing }: HomeScope) => ({ permission_id: get(emptyRole), permission_wing_id: wing.id });

/** The landlord's seat on the committee. */
const seat = fixture('home', home =>
  home.make.admin(home.society, { person: home.db.get(People, home.landlord.person_id!), ...rightsIn(home) }),
);

const card = ['total', 'id', 'first_name', 'last_name', 'image', 'country_code_1', 'contact', 'flat_number', 'status'];
const post = ['permission_id', 'permission_wing_id', 'role_name', 'wing_name'];
/** A refusal may say that somebody is on the committee already, or has rights beyond the caller's. */
const otherWing = { shows: ['error', 'message'] };

access('admin', ADMIN_USER_LIST_URL, 165, {
  otherWing: { shows: [...card, ...post, 'email', 'version', 'may_change'] },
});
access('user', ADMIN_USER_LIST_URL, 20, { neighbour: { shows: [...card, ...post], blanks: ['email'] } });
access('admin', SOCIETY_MEMBER_DD_LIST_URL, 127);
access('admin', ADMIN_USER_SAVE_URL, 127, {
  sample: home => ({ status: adminSaveMode.members, selectedItems: [home.resident.id], ...rightsIn(home) }),
});
access('admin', ADMIN_USER_SAVE_URL, 128, {
  otherWing,
  sample: home => ({ id: home.get(seat).id, first_name: 'Renamed', contact: home.landlord.contact, ...rightsIn(home) }),
});
access('admin', ADMIN_USER_DELETE_URL, 129, { otherWing, sample: ({ get }) => ({ id: get(seat).id }) });
access('admin', USER_ROLE_REQUIRED_INFO, [127, 128, 129]);
access('admin', USER_ROLE_SAVE, 127, {
  sample: home => ({ id: home.resident.id, type_request: roleChange.assign, ...rightsIn(home) }),
});
access('admin', USER_ROLE_SAVE, 128, {
  sample: home => ({ id: home.landlord.id, type_request: roleChange.assign, ...rightsIn(home) }),
});
access('admin', USER_ROLE_SAVE, 129, {
  sample: ({ landlord }) => ({ id: landlord.id, type_request: roleChange.remove }),
});
