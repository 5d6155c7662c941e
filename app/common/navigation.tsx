/** What a screen needs to lead elsewhere. */
export { navigation, useBackKey, useNavigation, type Navigation, type ScreenProps } from '../shell/screen.ts';
