import { Notifications } from '../../community/notifications.tsx';

export const screens = { GatekeeperNotificationList: Notifications };
