export { Notifications as WorkerNotification } from '../../community/notifications.tsx';
export { WorkerAttendance } from '../../security/attendance.tsx';
export { WorkerDashboard } from '../../staffapps/dashboards.tsx';
export { MyJobs as WorkerServiceView } from '../../staffapps/jobs.tsx';
export { ProfileManage as WorkerProfileManage, ProfileView as WorkerProfileView } from '../../staffapps/profile.tsx';
export { MemberSideBar as SideBar } from '../menus/side-bar.tsx';
export { TodoList as WorkerTodoList } from '../../community/ticket-lists.tsx';
export { TodoMessage as WorkerTodoMessage } from '../../community/ticket-threads.tsx';
