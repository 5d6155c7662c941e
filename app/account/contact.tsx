import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';
import { hasWebsite, REQUEST_DEMO_URL, WEBSITE_URL } from '../../protocol/account/links.ts';
import { second_website_url, support_email, support_phone } from '../../protocol/settings.ts';
import { DetailsPage, emailFact, Facts, phoneFact } from '../common/blocks/details.tsx';
import { Button, Press } from '../common/blocks/press.tsx';
import { Empty } from '../common/blocks/screen.tsx';
import { useBackKey, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { font, s } from '../common/theme/theme.ts';
import { openLink } from '../platform/phone.ts';

type Props = { site: string; phone?: string; onBack?: () => void; children?: ReactNode };

function Contact({ site, phone, onBack, children }: Props) {
  useBackKey(onBack);
  const host = site.replace(/^https?:\/\/|\/.*/g, '');
  const website = { icon: 'globe', label: 'Website', value: host, onPress: () => openLink(site) };
  return (
    <DetailsPage title="Contact us" onBack={onBack}>
      <Facts facts={[emailFact(support_email), website, phoneFact(phone)]} />
      {!support_email && !site && !phone && (
        <Empty text="No contact details have been set up. Your committee can tell you who runs this app." />
      )}
      {children}
    </DetailsPage>
  );
}

export function AdminContactUS() {
  const theme = useTheme();
  return (
    <Contact site={hasWebsite ? WEBSITE_URL : ''} phone={support_phone}>
      {hasWebsite && (
        <Press role="link" onPress={() => openLink(REQUEST_DEMO_URL)} style={s.touch}>
          <Text style={[styles.line, { color: theme.primary }]}>Request for Demo</Text>
        </Press>
      )}
    </Contact>
  );
}

export const AdminWingsContactUS = ({ navigation }: ScreenProps) => (
  <Contact site={second_website_url} phone={support_phone} onBack={() => navigation.exitTo('Wings')} />
);

export function UserContactUS({ navigation }: ScreenProps) {
  const theme = useTheme();
  return (
    <Contact site={second_website_url}>
      <Text style={[theme.cardTitle, styles.line]}>New Suggestions?</Text>
      <Button text="Click Here!" onPress={() => navigation.navigate('Feedback')} />
    </Contact>
  );
}

const styles = StyleSheet.create({ line: { fontFamily: font.bold, fontSize: 16, textAlign: 'center' } });
