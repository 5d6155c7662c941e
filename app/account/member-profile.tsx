import { useState } from 'react';
import { PROFILE_SAVE_URL, PROFILE_URL, type MemberProfile } from '../../protocol/account/profiles.ts';
import type { Upload } from '../../protocol/endpoint.ts';
import { NO_IMAGE_URL } from '../../protocol/pictures.ts';
import { societyType } from '../../protocol/society/societies.ts';
import { assign_empty, same, textsOf } from '../../protocol/values.ts';
import { MultiPicker, type Choice } from '../common/blocks/choices.tsx';
import { Facts } from '../common/blocks/details.tsx';
import { FormPage, Heading, PhoneField, PictureField, TextField } from '../common/blocks/form.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { changeMemberUser } from '../common/requests/session.ts';
import { useBillingForm } from '../common/society/billing-form.tsx';
import { personPicture } from '../common/society/people.tsx';
import { useRole } from '../common/theme/role.tsx';
import { AwaitedForm, ProfileCard } from './profile-parts.tsx';

export function MemberProfileView({ navigation }: ScreenProps) {
  const isResident = useRole() === 'user';
  return (
    <ProfileCard load={useLoad(PROFILE_URL, {})} onEdit={() => navigation.navigate('Profile')}>
      {(profile: MemberProfile) =>
        isResident && (
          <Facts
            facts={[
              { icon: 'briefcase', label: 'Business Type', value: profile.business_type },
              { icon: 'briefcase', label: 'Work', value: profile.work },
              { icon: 'users', label: 'Adult Count', value: profile.member_count },
              { icon: 'users', label: 'Child Count', value: profile.child_member_count },
              { icon: 'arrows-alt', label: 'Square Feet', value: profile.sq_feet },
            ]}
          />
        )
      }
    </ProfileCard>
  );
}

export function MemberProfileForm() {
  const load = useLoad(PROFILE_URL, {});
  const { data, blood_group, billing_update } = load.response ?? {};
  if (!data) return <AwaitedForm load={load} />;
  return <Fields profile={data} bloodGroups={listOf(blood_group)} hasBilling={assign_empty(billing_update) !== '0'} />;
}

const adminKeys = ['first_name', 'last_name', 'email', 'contact'] as const;
// prettier-ignore
const residentKeys = [
  ...adminKeys, 'member_count', 'child_member_count', 'contact2', 'country_code_1', 'country_code_2',
  'country_code_billing', 'billing_name', 'billing_address', 'billing_email', 'billing_mobile', 'gst_number', 'work',
  'business_type', 'address',
] as const;
type Form = ReturnType<typeof useBillingForm<Record<(typeof residentKeys)[number], string>>>;

type FieldsProps = { profile: MemberProfile; bloodGroups: Choice[]; hasBilling: boolean };

function Fields({ profile, bloodGroups, hasBilling }: FieldsProps) {
  const navigation = useNavigation();
  const isResident = useRole() === 'user';
  const form = useBillingForm(textsOf(profile, residentKeys));
  const { values, of } = form;
  const [image, setImage] = useState<Upload>();
  const [blood_group, setBloodGroup] = useState(listOf(profile.blood_group));
  // A reload may bring a newer one, which does not fit what the form was opened with.
  const [version] = useState(profile.version);
  const edited = { ...(isResident ? values : textsOf(values, adminKeys)), blood_group, version };
  const { run, busy } = useAction(PROFILE_SAVE_URL, {
    title: 'Profile',
    silent: true,
    async done(response) {
      const stored = isResident ? response.data?.image : response.image;
      await changeMemberUser({ ...profile, ...edited, image: stored ?? profile.image });
      if (response.message) await inform('Profile', response.message);
      navigation.navigate('Dashboard');
    },
  });
  const hasHousehold = [societyType.building, societyType.rowHouses].some(type => same(type, profile.type));
  return (
    <FormPage title="Profile" busy={busy} onSave={() => run({ image, ...edited, id: profile.id })}>
      <PictureField
        round
        title="Choose Image"
        stored={personPicture(profile) ?? NO_IMAGE_URL}
        value={image}
        busy={busy}
        onChange={setImage}
      />
      {isResident && <Heading text={`Flat Number : ${assign_empty(profile.flat_number)}`} />}
      <TextField label="First Name" {...of('first_name')} />
      <TextField label="Last Name" {...of('last_name')} />
      {isResident ? (
        <>
          <PhoneField label="Mobile Number" code={of('country_code_1')} number={of('contact')} />
          <TextField label="Email (optional)" kind="email" {...of('email')} />
          {hasHousehold && <TextField label="Adult Members Count" kind="digits" {...of('member_count')} />}
          {hasHousehold && <TextField label="Child Members Count" kind="digits" {...of('child_member_count')} />}
          <TextField label="Address (optional)" kind="lines" {...of('address')} />
        </>
      ) : (
        <>
          <TextField label="Email" kind="email" {...of('email')} />
          <TextField label="Mobile" kind="digits" selectTextOnFocus={false} {...of('contact')} />
        </>
      )}
      <MultiPicker
        label="Blood Group of Family Members (optional)"
        placeholder="Select Blood Group"
        search={isResident ? 'Search Members' : 'Search Blood Group'}
        options={bloodGroups}
        value={blood_group}
        onChange={setBloodGroup}
      />
      {isResident && hasBilling && <Billing {...form} />}
      {isResident && (
        <>
          <Heading text="Other Details (optional)" />
          <PhoneField label="Mobile Number 2" code={of('country_code_2')} number={of('contact2')} />
          <TextField label="Business Type" {...of('business_type')} />
          <TextField label="Work" note="Help you to connect with your other members work." {...of('work')} />
        </>
      )}
    </FormPage>
  );
}

function Billing({ of, copyBox }: Form) {
  return (
    <>
      <Heading text="Billing Details" />
      {copyBox}
      <TextField label="Billing Name" {...of('billing_name')} />
      <TextField label="Billing Email" kind="email" {...of('billing_email')} />
      <PhoneField label="Billing Mobile Number" code={of('country_code_billing')} number={of('billing_mobile')} />
      <TextField label="Billing Address (optional)" kind="lines" {...of('billing_address')} />
      <TextField label="GST Number (optional)" kind="capitals" {...of('gst_number')} />
    </>
  );
}
