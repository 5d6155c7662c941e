import { useState, type ReactNode } from 'react';
import { Text, View } from 'react-native';
import { CHANGE_PASSWORD_URL, FORGET_PASSWORD_URL, type PasswordReset } from '../../protocol/account/login.ts';
import { Form } from '../common/blocks/form-keys.tsx';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { Button } from '../common/blocks/press.tsx';
import { DrawerButton, Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { useTheme } from '../common/theme/role.tsx';

/** Every request of a reset has these keys too. */
const constants = { email: '', password: '', pageTitle: '', edit: false, trashLoading: false, saveLoading: false };

const prompts = {
  number: 'Enter your primary mobile number and reset your password.',
  code: 'Enter the code that was sent to your number.',
  password: 'Choose your new password.',
};

const nextStep = { number: 'code', code: 'password', password: undefined } as const;

export function ForgetPassword({ navigation }: ScreenProps) {
  const theme = useTheme();
  const [step, setStep] = useState<keyof typeof prompts>('number');
  const { values, of } = useForm<Omit<PasswordReset, `${string}_screen`>>({});
  const { run, busy } = useAction(FORGET_PASSWORD_URL, {
    title: '',
    silent: step === 'code',
    done() {
      const next = nextStep[step];
      if (next) setStep(next);
      else navigation.exitTo('Login');
    },
  });
  const flags = { email_screen: step === 'number', code_screen: step === 'code', password_screen: step === 'password' };
  const submit = () => run({ ...values, ...flags, ...constants });
  return (
    <Page title="Forgot Password" background="soft" onBack={() => navigation.exitTo('Login')}>
      <View style={theme.get_started_box}>
        <Text style={theme.cardLabel}>{prompts[step]}</Text>
        <Form key={step} onSubmit={submit} busy={busy}>
          {step === 'number' && (
            <TextField
              label="Mobile Number"
              kind="digits"
              selectTextOnFocus={false}
              autoComplete="tel-national"
              {...of('contact')}
            />
          )}
          {step === 'code' && (
            <TextField label="Enter OTP" kind="digits" autoComplete="one-time-code" autoFocus {...of('code')} />
          )}
          {step === 'password' && (
            <NewPasswordFields password={of('new_password')} confirmation={of('confirm_password')} />
          )}
        </Form>
        <Button text="Submit" onPress={submit} busy={busy} />
      </View>
    </Page>
  );
}

type Field = { value: string | undefined; onChange: (value: string) => void };

const NewPasswordFields = ({ password, confirmation }: Record<'password' | 'confirmation', Field>) => (
  <>
    <TextField
      label="New Password"
      kind="password"
      autoComplete="new-password"
      note="At least 8 characters."
      {...password}
    />
    <TextField label="Confirm Password" kind="password" autoComplete="new-password" {...confirmation} />
  </>
);

const empty = { old_password: '', new_password: '', confirm_password: '' };

function ChangePassword({ onChanged, right }: { onChanged?: () => void; right?: ReactNode }) {
  const title = 'Update Password';
  const { values, set, of } = useForm(empty);
  const { run, busy } = useAction(CHANGE_PASSWORD_URL, {
    title,
    done() {
      set(empty);
      onChanged?.();
    },
  });
  return (
    <FormPage title={title} right={right} busy={busy} onSave={() => run(values)}>
      <TextField label="Old Password" kind="password" autoComplete="current-password" {...of('old_password')} />
      <NewPasswordFields password={of('new_password')} confirmation={of('confirm_password')} />
    </FormPage>
  );
}

export const UserChangePassword = ({ navigation }: ScreenProps) => (
  <ChangePassword onChanged={() => navigation.exitTo('SocietyAll')} />
);

export const AdminChangePassword = () => <ChangePassword right={<DrawerButton />} />;
