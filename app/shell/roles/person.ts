import { SocietyCreate, SocietySelect } from '../../society/founding.tsx';
import { SocietyJoin, SocietyUnit } from '../../society/joining.tsx';
import { AdminLogin, AdminLoginOTP } from '../login.tsx';
import { ContactOTP, UserRegister } from '../registration.tsx';
import { SocietyAll } from '../memberships.tsx';
import * as notices from '../server-notices.tsx';
import { SocietyNotification } from '../society-notifications.tsx';
import * as startUp from '../start-up.tsx';

export const screens = {
  ...startUp,
  AdminLogin,
  AdminLoginOTP,
  UserRegister,
  ContactOTP,
  SocietyAll,
  SocietyNotification,
  ...notices,
  SocietySelect,
  SocietyCreate,
  SocietyJoin,
  SocietyUnit,
};
export { SocietySideBar as SideBar } from '../person-side-bar.tsx';
