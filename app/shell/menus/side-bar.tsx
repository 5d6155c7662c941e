/*
 * Supplies the member's side bar with its three fixed links and the signed-in member, whose
 * profile route is also the first link.
 */
import type { MenuItem } from '../../common/blocks/tiles.tsx';
import { useMemberUser } from '../../common/requests/session.ts';
import { SideBar } from '../../common/society/side-bar.tsx';

/**
 * Kept outside the component so that renders share one array.
 */
const SideBarMenu: MenuItem[] = [
  { name: 'Profile', route: 'ProfileView', icon: 'user' },
  { name: 'Terms and Conditions', route: 'TOC', icon: 'file-text' },
  { name: 'Privacy Policy', route: 'Privacy', icon: 'file-text' },
];

/** The side bar of every role app that has one. */
export const MemberSideBar = () => <SideBar person={useMemberUser()} profile="ProfileView" items={SideBarMenu} />;
