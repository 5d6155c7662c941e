import { SocietyCreate, SocietySelect } from '../../society/founding.tsx';
import { SocietyJoin, SocietyUnit } from '../../society/joining.tsx';
import { AdminLogin, AdminLoginOTP } from '../login.tsx';
import { ContactOTP, UserRegister } from '../registration.tsx';
import { SocietyAll } from '../memberships.tsx';
import * as notices from '../servernotices.tsx';
import { SocietyNotification } from '../societynotifications.tsx';
import * as startUp from '../startup.tsx';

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
export { SocietySideBar as SideBar } from '../personsidebar.tsx';
