export { Notifications as GatekeeperNotificationList } from '../../community/notifications.tsx';
