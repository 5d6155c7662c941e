export { Notifications as UserNotification } from '../../community/notifications.tsx';
export { UserCommiteeList } from '../../society/committee.tsx';
export { MemberDetails as UserMemberDetail } from '../../society/member-details.tsx';
export { MemberList as UserMemberList, MemberSearch as UserMemberSearch } from '../../society/members.tsx';
export * from '../../society/older-joining.tsx';
export { ApartmentView as UserApartmentView } from '../../society/profile.tsx';
export { OverView as UserOverView } from '../../society/statistics.tsx';
export { MemberSideBar as SideBar } from '../menus/side-bar.tsx';
export * from '../menus/user.tsx';
