/** What a screen needs to lead elsewhere. */
export {
  navigation,
  roleInFront,
  useBackKey,
  useNavigation,
  type Navigation,
  type ScreenProps,
} from '../shell/screen.ts';
