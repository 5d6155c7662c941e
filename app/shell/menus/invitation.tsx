/*
 * Draws a pressable card with the joining code and turns that code into a step-by-step invitation
 * for the share function. The code arrives as a prop from the dashboard's load, and an empty one
 * means that none is available yet.
 */
import { StyleSheet, Text, View } from 'react-native';
import { ORVELLA_APP_LINK } from '../../../protocol/account/links.ts';
import { Press } from '../../common/blocks/press.tsx';
import { share_content } from '../../common/requests/downloads.ts';
import { Icon } from '../../common/theme/icon.tsx';
import { useTheme } from '../../common/theme/role.tsx';
import { font, s, space } from '../../common/theme/theme.ts';

/**
 * The numbering restarts because the second group of steps is only for people whose details are
 * not added yet. Each line, the last included, ends in a carriage return and a line feed: the code
 * AB12 gives "Step 3 : Enter following joining code AB12\r\n".
 */
const invitation = (code: string) =>
  [
    'Step 1 : Download application from below URL.',
    ORVELLA_APP_LINK,
    'Step 2 : After installation is done, open an app and click on Register',
    'Step 3 : Enter your details and click on Register.',
    ' Follow below steps to Join Building. In case Admin already added details then skip below steps. ',
    'Step 1 : Click on Connect Button ',
    'Step 2 : Click on Join Building ',
    `Step 3 : Enter following joining code ${code}`,
    'Step 4 : Select your Wing',
    'Step 5 : Select your Building Number',
  ]
    .map(line => `${line}\r\n`)
    .join('');

/** The society's joining code. A tap shares it in an invitation. */
export function JoiningCode({ name = '', code = '' }: { name?: string; code?: string }) {
  const theme = useTheme();
  const title = 'Society Code';
  // The text is built at the tap, and the card is disabled while the code is empty, so no
  // invitation goes out without a code.
  const share = () => share_content({ title, subject: title, message: invitation(code) });
  return (
    <Press onPress={share} disabled={!code} style={[theme.shadow_container, s.row, styles.box]}>
      <View style={[s.fill, styles.texts]}>
        <Text style={[theme.dashboard_box_number, styles.code]}>{code || '– – –'}</Text>
        <Text style={theme.cardDescription}>
          {code ? `Share above code with building members \nto join ${name}.` : 'The joining code could not be loaded.'}
        </Text>
      </View>
      <View style={[s.center, styles.share, { backgroundColor: theme.primary }]}>
        <Icon name="share" style={theme.icon} />
      </View>
    </Press>
  );
}

/**
 * A radius of half the width, 24 of 48, makes the share button round.
 */
const styles = StyleSheet.create({
  box: { minHeight: 98, gap: space.large },
  texts: { gap: space.tiny },
  code: { fontFamily: font.bold, letterSpacing: 4 },
  share: { width: 48, height: 48, borderRadius: 24 },
});
