import { Arimo_400Regular } from '@expo-google-fonts/arimo/400Regular';
import { useFonts } from 'expo-font';
import { DEMO_DONE_URL, type IntroSlide } from '../../protocol/society/societies.ts';
import { Slides } from '../common/blocks/slides.tsx';
import { useBackKey, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';

type Colors = IntroSlide['colors'];
const blue: Colors = ['#309ED8', '#005FAD'];
const orange: Colors = ['#F8B863', '#CF6A11'];
const violet: Colors = ['#844CFF', '#5C20A6'];
const coral: Colors = ['#FF9F99', '#E05A3F'];

const slide = (title: string, text: string, icon: string, colors = blue): IntroSlide => ({ title, text, icon, colors });

const contacts =
  "contacts such as security desk number, liftman's contact info, watchman's number & more for enabling members to contact without bothering the building's adminstrator.";
const noticeboard = "Use the app's digital noticeboard to make announcements and keep everyone up-to-date.";

const adminSlides = [
  slide('Member Directory', 'Add, View and search your building members.', 'users'),
  slide('Vehicle Directory', 'Add, view and Search Vehicle ', 'car', orange),
  slide(
    'Balance Sheet',
    'Organize your funds by creating different balancesheets. Ex Festival Funds, Main Account',
    'money',
  ),
  slide('Bills', 'Generate maintenance bills & check bills history in a few taps.', 'sticky-note', violet),
  slide('Balance Manager', 'Create and Edit your credit and debit balance.', 'money'),
  slide('Building Details', 'Update your building and billing information', 'building', coral),
  slide('Permission', 'Restricted access to owner or rent users.', 'key'),
  slide('Emergancy Directory', `Add emergency ${contacts}`, 'ambulance'),
  slide('Announcement', noticeboard, 'bullhorn'),
];

const residentSlides = [
  slide('Member Directory', 'View and search your building members.', 'users'),
  slide('Vehicle Directory', 'VIew and Search Vehicle', 'car', orange),
  slide('Bills', 'See your bills and pay on time.', 'file-text', violet),
  slide('Emergancy Directory', contacts, 'ambulance'),
  slide('Announcement', noticeboard, 'bullhorn', coral),
  slide('Profile', 'Complete your Personal and Billing information.', 'user'),
];

function Introduction({ onSeen, ...look }: { slides: IntroSlide[]; titleFont?: string; onSeen: () => void }) {
  const seen = useAction(DEMO_DONE_URL, { title: 'Error', silent: true, done: onSeen });
  return <Slides {...look} busy={seen.busy} onDone={() => seen.run({})} />;
}

// Both open their role app above the list of memberships, so that there is a way back to it.

export function AdminIntroduction({ navigation }: ScreenProps) {
  const openApp = () => navigation.exitTo('AdminDashboard');
  useBackKey(openApp);
  // Only these slides use it, so the first screen need not wait for it.
  const [isLoaded] = useFonts({ 'Arimo-Regular': Arimo_400Regular });
  return <Introduction slides={adminSlides} titleFont={isLoaded ? 'Arimo-Regular' : undefined} onSeen={openApp} />;
}

export function UserIntroduction({ navigation }: ScreenProps) {
  const openProfile = () => {
    navigation.exitTo('UserDashboard');
    navigation.navigate('Profile');
  };
  return <Introduction slides={residentSlides} onSeen={openProfile} />;
}
