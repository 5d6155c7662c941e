import { useState } from 'react';
import { Text } from 'react-native';
import {
  PERSONAL_PROFILE_SAVE_URL,
  PERSONAL_PROFILE_URL,
  type PersonProfile,
} from '../../protocol/account/profiles.ts';
import type { Upload } from '../../protocol/endpoint.ts';
import { NO_IMAGE_URL } from '../../protocol/pictures.ts';
import { same, textsOf } from '../../protocol/values.ts';
import { FormPage, PhoneField, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { changeAccountUser } from '../common/requests/session.ts';
import { personPicture } from '../common/society/people.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { AwaitedForm, ProfileCard } from './profile-parts.tsx';

export function PersonalProfileView({ navigation }: ScreenProps) {
  return <ProfileCard load={useLoad(PERSONAL_PROFILE_URL, {})} onEdit={() => navigation.navigate('PersonalProfile')} />;
}

export function PersonalProfile() {
  const load = useLoad(PERSONAL_PROFILE_URL, {});
  return load.response?.data ? <Fields profile={load.response.data} /> : <AwaitedForm load={load} />;
}

function Fields({ profile }: { profile: PersonProfile }) {
  const theme = useTheme();
  const navigation = useNavigation();
  const { values, set, of } = useForm({
    ...textsOf(profile, ['first_name', 'last_name', 'email', 'contact', 'country_code_1']),
    version: profile.version,
  });
  const [image, setImage] = useState<Upload>();
  const { run, busy } = useAction(PERSONAL_PROFILE_SAVE_URL, {
    title: 'Profile',
    silent: true,
    async done({ data, otp_verify, message }) {
      const saved = { ...profile, ...values, image: data?.image ?? profile.image };
      // Whoever comes back from there saves over their own values.
      set({ version: undefined });
      if (same(otp_verify, 1)) return navigation.navigate('RegisterOTP', { data: saved, show_go_back: 1 });
      await changeAccountUser(saved);
      if (message) await inform('Profile', message);
      navigation.navigate('SocietyAll');
    },
  });
  return (
    <FormPage title="Profile" busy={busy} onSave={() => run({ image, ...values, id: profile.id })}>
      <PictureField
        title="Choose Image"
        stored={personPicture(profile) ?? NO_IMAGE_URL}
        value={image}
        busy={busy}
        onChange={setImage}
      />
      <TextField label="First Name" autoComplete="given-name" {...of('first_name')} />
      <TextField label="Last Name" autoComplete="family-name" {...of('last_name')} />
      <PhoneField label="Mobile Number" code={of('country_code_1')} number={of('contact')} />
      <Text style={theme.caption}>This is your primary number and it will be used to reset your password.</Text>
      <TextField label="Email (optional)" kind="email" autoComplete="email" {...of('email')} />
    </FormPage>
  );
}
