import * as founding from '../../society/founding.tsx';
import * as joining from '../../society/joining.tsx';
import { AdminLogin, AdminLoginOTP, Spalsh } from '../login.tsx';
import { ContactOTP, UserRegister } from '../registration.tsx';
import { SocietyAll } from '../memberships.tsx';
import * as notices from '../servernotices.tsx';
import { SocietyNotification } from '../societynotifications.tsx';

export const screens = {
  Spalsh,
  AdminLogin,
  AdminLoginOTP,
  UserRegister,
  ContactOTP,
  SocietyAll,
  SocietyNotification,
  ...notices,
  ...founding,
  ...joining,
};
export { SocietySideBar as SideBar } from '../personsidebar.tsx';
