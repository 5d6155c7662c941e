import { MEMBER_DETAILES_URL, MEMBER_LIST_URL } from '../../protocol/society/members.ts';
import { request, type Trail } from '../trails.ts';

/** A member and the society's units, as a notification hands them to the screens that only the server opens. */
async function aMember() {
  const list = await request('admin', MEMBER_LIST_URL, {});
  if (!('inactive_users' in list)) throw new Error('This is not the committee’s list.');
  const {
    users: [{ id }],
    wings_data: wings,
    selected_unit: members,
    legend,
  } = list.data;
  const { data: member } = await request('admin', MEMBER_DETAILES_URL, { id });
  return { data: member, unit: member, wings, members, legend };
}

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminMemberList', steps: ['Add'] },
  { role: 'admin', from: 'AdminMemberList', steps: [/^Vikram Fernandes/, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminMemberList', steps: [/Owner/, 'Menu', 'Member History', 'Add'] },
  { role: 'admin', from: 'AdminUserRole', params: aMember },
  { role: 'admin', from: 'AdminMemberMultipleOwner', params: aMember },
  { role: 'admin', from: 'AdminGroupBillManageUnitView', params: aMember },
  { role: 'admin', from: 'AdminOwnerDetails', params: aMember },
  { role: 'admin', from: 'AdminMemberList', steps: [/^Imran/, 'Menu', 'Member History', /^Lata/] },
  { role: 'user', from: 'UserMemberList', steps: [/Owner/] },
];
