import { AdminPasswordAsk } from '../../common/password-ask.tsx';
import { AdminManageCommercialWings } from '../../society/commercial-wings.tsx';
import * as committee from '../../society/committee.tsx';
import * as extraUnits from '../../society/extra-units.tsx';
import * as manageWings from '../../society/manage-wings.tsx';
import { MemberDetails } from '../../society/member-details.tsx';
import * as memberForm from '../../society/member-form.tsx';
import * as memberHistory from '../../society/member-history.tsx';
import { MemberList, MemberSearch } from '../../society/members.tsx';
import * as permissions from '../../society/permissions.tsx';
import * as wings from '../../society/wings.tsx';
import { AdminIntroWings } from '../../society/introduction.tsx';
import { AdminApartmentProfile, ApartmentView } from '../../society/profile.tsx';
import { AdminStatistics, OverView } from '../../society/statistics.tsx';
import { Notifications } from '../../community/notifications.tsx';
import * as menus from '../menus/admin.tsx';
import * as gates from '../../security/gates.tsx';

export const screens = {
  ...gates,
  ...menus,
  ...wings,
  ...manageWings,
  ...committee,
  ...permissions,
  ...extraUnits,
  ...memberForm,
  ...memberHistory,
  AdminMemberList: MemberList,
  AdminMemberSearch: MemberSearch,
  AdminMemberDetails: MemberDetails,
  AdminManageCommercialWings,
  AdminPasswordAsk,
  AdminNotificationList: Notifications,
  AdminIntroWings,
  AdminApartmentProfile,
  AdminApartmentView: ApartmentView,
  AdminOverView: OverView,
  AdminStatistics,
};
export { MemberSideBar as SideBar } from '../menus/side-bar.tsx';
