export { Notifications as VendorNotification } from '../../community/notifications.tsx';
export { VendorDashboard } from '../../staffapps/dashboards.tsx';
export { MyJobs as VendorServiceView } from '../../staffapps/jobs.tsx';
export { ProfileManage as VendorProfileManage, ProfileView as VendorProfileView } from '../../staffapps/profile.tsx';
export { MemberSideBar as SideBar } from '../menus/side-bar.tsx';
export { ComplainManage as VendorComplainManage } from '../../community/ticket-forms.tsx';
export { ComplainList as VendorComplainList } from '../../community/ticket-lists.tsx';
export { ComplainMessage as VendorComplainMessage } from '../../community/ticket-threads.tsx';
