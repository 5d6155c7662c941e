export { Notifications as GatekeeperNotificationList } from '../../community/notifications.tsx';
export { GatekeeperDirectory } from '../../facilities/directory.tsx';
export * from '../../gatekeeper/dashboard.tsx';
export * from '../../gatekeeper/entry-form.tsx';
export * from '../../gatekeeper/hosts.tsx';
export * from '../../gatekeeper/staff-entry.tsx';
export * from '../../gatekeeper/visitor-lists.tsx';
export * from '../../gatekeeper/waiting.tsx';
export { VisitorDetails as GatekeeperVisitorDetailsView } from '../../security/visitor-details.tsx';
