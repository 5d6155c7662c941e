import { useEffect, useState, type ComponentType, type ReactNode } from 'react';
import { Loading } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { NotLoaded } from './notices.tsx';

// The account's screens are seldom opened, so they are a bundle of their own that neither the first screen nor a role
// app waits for.
type Screens = typeof import('../account/screens.ts');
type Screen<Params extends object = {}> = (props: ScreenProps<Params>) => ReactNode;
/** Where the page was opened from, which makes no difference to it. */
type ContactScreen = Screen<{ screen?: string }>;

let loaded: Screens | undefined;

const lazy = (name: keyof Screens): Screen =>
  function LazyScreen(props) {
    const [Loaded, setLoaded] = useState<ComponentType<ScreenProps> | undefined>(() => loaded?.[name]);
    useEffect(() => {
      import('../account/screens.ts').then(
        screens => setLoaded(() => (loaded = screens)[name]),
        () => setLoaded(() => NotLoaded),
      );
    }, []);
    return Loaded ? <Loaded {...props} /> : <Loading />;
  };

export const AdminAboutus: Screen = lazy('AdminAboutus');
export const AdminChangePassword: Screen = lazy('AdminChangePassword');
export const AdminContactUS: ContactScreen = lazy('AdminContactUS');
export const AdminFeedbackManage: Screen = lazy('AdminFeedbackManage');
export const AdminHelp: Screen = lazy('AdminHelp');
export const AdminHelpMenu: Screen = lazy('AdminHelpMenu');
export const AdminIntroduction: Screen = lazy('AdminIntroduction');
export const AdminPrivacy_Policy: Screen = lazy('AdminPrivacy_Policy');
export const AdminProfile: Screen = lazy('AdminProfile');
export const AdminProfileView: Screen = lazy('AdminProfileView');
export const AdminTOC: Screen = lazy('AdminTOC');
export const AdminWingsContactUS: ContactScreen = lazy('AdminWingsContactUS');
export const ForgetPassword: Screen = lazy('ForgetPassword');
export const PersonalProfile: Screen = lazy('PersonalProfile');
export const PersonalProfileView: Screen = lazy('PersonalProfileView');
export const UserChangePassword: Screen = lazy('UserChangePassword');
export const UserContactUS: Screen = lazy('UserContactUS');
export const UserFeedbackManage: Screen = lazy('UserFeedbackManage');
export const UserIntroduction: Screen = lazy('UserIntroduction');
export const UserProfile: Screen = lazy('UserProfile');
export const UserProfileView: Screen = lazy('UserProfileView');
export const UserVisitorID: Screen = lazy('UserVisitorID');
