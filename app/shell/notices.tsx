import { ActivityIndicator, Text, View } from 'react-native';
import { Button } from '../common/press.tsx';
import { Unreachable } from '../common/requests.ts';
import { useTheme } from '../common/role.tsx';
import { s } from '../common/theme.ts';
import type { ScreenProps } from '../common/navigation.tsx';

export const NotBuilt = ({ navigation }: ScreenProps) => (
  <Notice text="This page is not ready yet." button="Back" onPress={navigation.goBack} />
);

/** The screen's own role app did not arrive. Opened anew, the screen asks for it again. */
export const NotLoaded = ({ navigation, route }: ScreenProps) => (
  <Notice
    text={new Unreachable().message}
    button="Try again"
    onPress={() => navigation.replace(route.name, route.params)}
  />
);

function Notice({ text, button, onPress }: { text: string; button: string; onPress: () => void }) {
  const theme = useTheme();
  return (
    <View style={[s.fill, s.center, s.pad, s.gapWide]}>
      <Text style={theme.cardTitle}>{text}</Text>
      <Button text={button} onPress={onPress} />
    </View>
  );
}

/** In front of the first screen, while the app finds out which one that is. */
export function PleaseWait() {
  const theme = useTheme();
  return (
    <View role="status" style={[s.fill, s.center, s.gap, { backgroundColor: theme.primary }]}>
      <ActivityIndicator color={theme.bright} size="large" />
      <Text style={theme.headerTitleText}>Please Wait...</Text>
    </View>
  );
}
