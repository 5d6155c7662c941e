import { Notifications } from '../../community/notifications.tsx';

export const screens = { WorkerNotification: Notifications };
