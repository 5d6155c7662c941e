export { Notifications as VendorNotification } from '../../community/notifications.tsx';
