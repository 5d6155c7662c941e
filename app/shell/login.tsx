import { useRef, useState, type ComponentRef } from 'react';
import { ActivityIndicator, Image, ScrollView, StatusBar, StyleSheet, Text, TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { WEBSITE_URL } from '../../protocol/account/links.ts';
import { LOGIN_URL, type CodeSent, type SignedIn } from '../../protocol/account/login.ts';
import { LOGO_IMAGE_URL } from '../../protocol/pictures.ts';
import { assign_empty } from '../../protocol/values.ts';
import { TextEntry, useForm } from '../common/blocks/form.tsx';
import { plainDigits } from '../common/blocks/number-entry.ts';
import { Button, Press } from '../common/blocks/press.tsx';
import { Page, screenHeading } from '../common/blocks/screen.tsx';
import type { Navigation, ScreenProps } from '../common/navigation/navigation.tsx';
import { showToast } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { storeAccount, usePushToken } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { font, s, space } from '../common/theme/theme.ts';
import { system } from '../platform/device.ts';
import { openLink } from '../platform/phone.ts';
import { CodeField, Resend, useCountdown } from './codes.tsx';

async function finishLogin(navigation: Navigation, account: SignedIn) {
  await storeAccount(account);
  showToast('Login successful!');
  navigation.reset('Drawer');
}

/** The password is posted as a form without a token; the one-time code goes to the same address as JSON. */
const LOGIN_FORM: typeof LOGIN_URL = { ...LOGIN_URL, as: 'form', by: 'nobody' };
const needsCode = (data: SignedIn | CodeSent): data is CodeSent => Number(data.is_otp) === 1;

export function AdminLogin({ navigation }: ScreenProps) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const { values, set, of } = useForm({ email: '', password: '' });
  const password = useRef<ComponentRef<typeof TextInput>>(null);
  const app_token = usePushToken();
  const { run, busy } = useAction(LOGIN_FORM, {
    title: 'Login',
    silent: true,
    done({ data }) {
      set({ email: '', password: '' });
      if (!needsCode(data)) return void finishLogin(navigation, data);
      showToast('OTP sent successfully!');
      navigation.navigate('LoginOTP', { data });
    },
  });
  const logIn = () => {
    // Not while they are typed: a keyboard that is still composing a word would write them twice.
    const email = plainDigits(values.email);
    return run({ ...values, email, app_token, device_type: system, otp_screen: 'false', otp_send: 'true' });
  };

  return (
    <View style={[s.fill, styles.background]}>
      <StatusBar barStyle="light-content" />
      <View style={[styles.statusBar, { height: insets.top }]} />
      <ScrollView contentContainerStyle={[s.center, styles.scroll]} keyboardShouldPersistTaps="handled">
        <View role="main" style={styles.column}>
          <View {...screenHeading}>
            <Image source={{ uri: LOGO_IMAGE_URL }} accessibilityLabel="Orvella" style={styles.logo} />
          </View>
          <View style={styles.white}>
            <TextEntry
              label="Email or Mobile Number"
              placeholder="Email or Mobile Number"
              kind="email"
              autoComplete="username"
              onSubmit={() => password.current?.focus()}
              {...of('email')}
            />
          </View>
          <View style={styles.white}>
            <TextEntry
              ref={password}
              label="Password"
              placeholder="Password"
              kind="password"
              autoComplete="current-password"
              onSubmit={logIn}
              {...of('password')}
            />
          </View>
          <Text style={[styles.text, styles.terms]}>
            {'By Logging in, you agree to our\n'}
            <PageLink text="Terms & Conditions" page="terms-and-conditions" />
            {' & '}
            <PageLink text="Privacy Policy" page="privacy-policy" />
          </Text>
          {busy ? (
            <ActivityIndicator color={theme.bright} size="large" style={styles.button} />
          ) : (
            <Button text="Login" onPress={logIn} style={[styles.button, styles.white]} textStyle={styles.buttonText} />
          )}
          <View>
            <View style={styles.line}>
              <Link text="Forgot Password?" onPress={() => navigation.navigate('ForgetPassword')} />
            </View>
            <View style={styles.line}>
              <Text style={styles.text}>Don't have an account?</Text>
              <Link text="REGISTER" onPress={() => navigation.navigate('Register')} />
            </View>
          </View>
        </View>
      </ScrollView>
    </View>
  );
}

const PageLink = ({ text, page }: { text: string; page: string }) => (
  <Text role="link" onPress={() => openLink(WEBSITE_URL + page)} style={styles.underlined}>
    {text}
  </Text>
);

const Link = ({ text, onPress }: { text: string; onPress: () => void }) => (
  <Press role="link" onPress={onPress} style={s.touch}>
    <Text style={[styles.text, styles.link]}>{text}</Text>
  </Press>
);

/** The second step of a login: asks for the one-time code that was sent after the right password. */
export function AdminLoginOTP({ navigation, route: { params } }: ScreenProps<{ data: CodeSent }>) {
  const { data } = params;
  const theme = useTheme();
  const [code, setCode] = useState('');
  const { left, restart } = useCountdown();
  const verify = useAction(LOGIN_URL, {
    title: 'OTP',
    silent: true,
    done: response => void finishLogin(navigation, response.data as SignedIn),
  });
  const resend = useAction(LOGIN_URL, { title: 'OTP', done: restart });
  const form = { ...data, contact: assign_empty(data?.contact), code: code || undefined };
  const submit = () => verify.run({ ...form, otp_screen: true, otp_send: false });
  return (
    <Page title="Verify OTP" background="soft" simple>
      <View style={theme.get_started_box}>
        <CodeField value={code} onChange={setCode} onSubmit={submit} note={data && `Sent to ${data.contact}`} />
        <Resend left={left} onPress={() => resend.run({ ...form, otp_screen: false, otp_send: true })} />
        <Button text="Submit" onPress={submit} busy={verify.busy || resend.busy} />
      </View>
    </Page>
  );
}

const styles = StyleSheet.create({
  background: { backgroundColor: '#1CABF3' },
  statusBar: { backgroundColor: '#1095D8' },
  scroll: { flexGrow: 1, padding: space.huge },
  column: { width: '100%', maxWidth: 360, gap: space.large },
  logo: { width: 150, height: 150, alignSelf: 'center', marginBottom: space.small },
  white: { backgroundColor: '#fff', borderRadius: 5 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 5 },
  text: { color: '#fff', fontFamily: font.medium, fontSize: 15, textAlign: 'center' },
  terms: { fontSize: 14, lineHeight: 24 },
  underlined: { textDecorationLine: 'underline' },
  link: { fontFamily: font.bold },
  button: { height: 52 },
  buttonText: { color: '#03a9f4', fontFamily: font.bold, fontSize: 17 },
});
