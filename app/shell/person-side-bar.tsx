/*
 * Shows the account holder's side bar, with a logout row below its links, and carries out the
 * logout. The order matters: the server is told first, and the phone's own data is cleared only
 * after it has agreed.
 */
import { LOGOUT_URL } from '../../protocol/account/login.ts';
import type { MenuItem } from '../common/blocks/tiles.tsx';
import { navigation } from '../common/navigation/navigation.tsx';
import { asFailure, showFailure } from '../common/requests/loading.ts';
import { fetchData } from '../common/requests/requests.ts';
import { clearPerson, tokenFor, useAccountUser } from '../common/requests/session.ts';
import { SideBar, SideBarRow } from '../common/society/side-bar.tsx';
import { pushToken } from '../platform/push';

/**
 * Entries with a type name the icon family that their icon comes from; the others leave it out.
 */
const SocietySideBarMenu: MenuItem[] = [
  { name: 'Profile', route: 'PersonalProfileView', icon: 'user' },
  { name: 'Classified', route: 'ClassifiedList', icon: 'newspaper-o' },
  { name: 'Gate ID Card', route: 'GateIdentity', icon: 'id-card' },
  { name: 'Change Password', route: 'ChangePassword', icon: 'key' },
  { name: 'Contact us', route: 'ContactUS', type: 'SimpleLineIcons', icon: 'speech' },
  { name: 'Feedback', route: 'Feedback', type: 'SimpleLineIcons', icon: 'bubble' },
  { name: 'About us', route: 'Aboutus', type: 'SimpleLineIcons', icon: 'doc' },
  { name: 'Terms and Conditions', route: 'TOC', type: 'SimpleLineIcons', icon: 'doc' },
  { name: 'Privacy Policy', route: 'Privacy', type: 'SimpleLineIcons', icon: 'doc' },
];

export const SocietySideBar = () => (
  <SideBar person={useAccountUser()} profile="PersonalProfileView" items={SocietySideBarMenu}>
    <SideBarRow name="Logout" type="SimpleLineIcons" icon="logout" onPress={logOut} />
  </SideBar>
);

/** Ends the session on the server and on the phone. */
export async function logOut() {
  navigation.closeDrawer();
  // Read before anything is cleared, since the request needs it both in its body and as its
  // credential.
  const token = tokenFor(LOGOUT_URL);
  try {
    // The push token is fetched inside the try block, so a failure to get it is reported like a
    // failed request.
    await fetchData(LOGOUT_URL, { token, app_token: await pushToken() }, { role: 'user', token });
  } catch (failure) {
    // Returning here keeps the person signed in on the phone, so the logout can be tried again.
    return showFailure('Logout', asFailure(failure));
  }
  // Awaited before the reset, so the screens that open next do not start while the old session is
  // still being cleared.
  await clearPerson();
  navigation.reset('Drawer');
}
