import { UserCommiteeList } from '../../society/committee.tsx';
import { MemberDetails } from '../../society/member-details.tsx';
import { MemberList, MemberSearch } from '../../society/members.tsx';
import * as olderWayIn from '../../society/older-joining.tsx';
import { ApartmentView } from '../../society/profile.tsx';
import { OverView } from '../../society/statistics.tsx';
import { Notifications } from '../../community/notifications.tsx';
import * as menus from '../menus/user.tsx';

export const screens = {
  ...menus,
  ...olderWayIn,
  UserCommiteeList,
  UserMemberList: MemberList,
  UserMemberSearch: MemberSearch,
  UserMemberDetail: MemberDetails,
  UserNotification: Notifications,
  UserApartmentView: ApartmentView,
  UserOverView: OverView,
};
export { MemberSideBar as SideBar } from '../menus/side-bar.tsx';
