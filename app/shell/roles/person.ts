export { SocietyCreate, SocietySelect } from '../../society/founding.tsx';
export { SocietyJoin, SocietyUnit } from '../../society/joining.tsx';
export { AdminLogin, AdminLoginOTP } from '../login.tsx';
export { SocietyAll } from '../memberships.tsx';
export { SocietySideBar as SideBar } from '../person-side-bar.tsx';
export { ContactOTP, UserRegister } from '../registration.tsx';
export * from '../server-notices.tsx';
export * from '../society-notifications.tsx';
export * from '../start-up.tsx';
