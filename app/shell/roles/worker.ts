export { Notifications as WorkerNotification } from '../../community/notifications.tsx';
