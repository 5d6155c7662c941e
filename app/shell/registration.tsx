import { useState } from 'react';
import { Text, View } from 'react-native';
import {
  REGISTER_OTP_RESEND_URL,
  REGISTER_OTP_VERIFY_URL,
  USER_REGISTER_URL,
  type PhoneNumber,
} from '../../protocol/account/login.ts';
import { FormPage, PhoneField, TextField, useForm } from '../common/blocks/form.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { changeAccountUser, storeAccount, usePushToken } from '../common/requests/session.ts';
import { ink } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { system } from '../platform/device.ts';
import { CodeField, Resend, useCountdown } from './codes.tsx';
import { logOut } from './person-side-bar.tsx';

const empty = { first_name: '', last_name: '', email: '', country_code_1: '91', contact: '', password: '' };

export function UserRegister({ navigation }: ScreenProps) {
  const { values, of } = useForm(empty);
  const app_token = usePushToken() || undefined;
  const { run, busy } = useAction(USER_REGISTER_URL, {
    title: 'New Account',
    silent: true,
    async done({ data }, { password: _password, ...form }) {
      await storeAccount(data);
      navigation.reset('RegisterOTP', { data: form });
    },
  });
  const register = () => run({ ...values, app_token, device_type: system });
  return (
    <FormPage title="New Account" saveText="Register" onSave={register} busy={busy}>
      <TextField label="First Name" autoComplete="given-name" {...of('first_name')} />
      <TextField label="Last Name" autoComplete="family-name" {...of('last_name')} />
      <TextField label="Email (optional)" kind="email" autoComplete="email" {...of('email')} />
      <PhoneField
        label="Mobile Number"
        code={of('country_code_1')}
        number={{ ...of('contact'), autoComplete: 'tel-national' }}
      />
      <TextField
        label="Password"
        kind="password"
        autoComplete="new-password"
        note="At least 8 characters."
        onSubmit={register}
        {...of('password')}
      />
    </FormPage>
  );
}

type ContactOTPParams = {
  /** The form that the number was entered in, without its password. It is posted whole. */
  data: PhoneNumber;
  /** 1 when there is a screen to go back to. */
  show_go_back?: number;
  /** Why no code was sent. */
  unsent?: string;
};

/** Verifies the person's mobile number with a one-time code. */
export function ContactOTP({ navigation, route: { params } }: ScreenProps<ContactOTPParams>) {
  const theme = useTheme();
  const { country_code_1 = '91', contact = '' } = params.data ?? {};
  const { values, of } = useForm({ country_code_1, contact: String(contact) });
  const [code, setCode] = useState('');
  const [unsent, setUnsent] = useState(params.unsent);
  const { left, restart } = useCountdown();
  const canGoBack = Number(params.show_go_back) === 1;
  const verify = useAction(REGISTER_OTP_VERIFY_URL, {
    title: 'OTP',
    silent: true,
    async done(_, { code: _code, ...verified }) {
      // The profile form has left its record for this moment.
      if (canGoBack) await changeAccountUser(verified);
      navigation.reset('Drawer');
    },
  });
  const resend = useAction(REGISTER_OTP_RESEND_URL, {
    title: 'OTP',
    done() {
      setUnsent(undefined);
      restart();
    },
  });
  const form = { ...params.data, ...values, code: code || undefined };
  const submit = () => verify.run(form);
  return (
    <Page title={canGoBack ? 'Verify Number' : 'OTP'} background="soft" left={canGoBack ? undefined : null}>
      <View style={theme.get_started_box}>
        <Text style={[theme.label_title, { color: unsent ? ink.danger : theme.credit_color }]}>
          {unsent ? `No OTP was sent. ${unsent}` : 'OTP sent successfully to following number.'}
        </Text>
        <PhoneField label="Mobile Number" code={of('country_code_1')} number={of('contact')} />
        <Resend left={left} onPress={() => resend.run(form)} />
        <CodeField value={code} onChange={setCode} onSubmit={submit} />
        <Button text="Verify" onPress={submit} busy={verify.busy || resend.busy} />
      </View>
      <View style={theme.get_started_box}>
        <OutlineButton text="Contact us" onPress={() => navigation.navigate('ContactUS', { screen: 'register_otp' })} />
        {/* If the number already has an account, the person needs a way back to the login. */}
        {!canGoBack && <OutlineButton text="Logout" onPress={logOut} />}
      </View>
    </Page>
  );
}

function OutlineButton({ text, onPress }: { text: string; onPress: () => void }) {
  const theme = useTheme();
  const style = { backgroundColor: theme.bright, borderWidth: 1, borderColor: theme.primary };
  return <Button text={text} onPress={onPress} style={style} textStyle={{ color: theme.primary }} />;
}
