import { Image, StyleSheet, Text, View, type ImageStyle } from 'react-native';
import type { Upload } from '../../protocol/endpoint.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { DEFAULT_IMAGE_URL } from '../../protocol/pictures.ts';
import {
  APARTMENT_DETAILS_URL,
  APARTMENT_UPDATE_URL,
  APP_PICTURE_URL,
  profileFields,
  type Society,
  type SocietyProfile,
} from '../../protocol/society/societies.ts';
import { assign_empty, check_not_empty } from '../../protocol/values.ts';
import { inform } from '../common/alerts.tsx';
import { Fact } from '../common/details.tsx';
import { FormPage, Heading, PictureField, TextField, useForm } from '../common/form.tsx';
import { useAction, useLoad } from '../common/loading.ts';
import type { ScreenProps } from '../common/navigation.tsx';
import { IconButton } from '../common/press.tsx';
import { useRole, useTheme } from '../common/role.tsx';
import { Page } from '../common/screen.tsx';
import { changeMemberUser, useRights } from '../common/session.ts';
import { s } from '../common/theme.ts';
import { call, sendMail } from '../platform/phone.ts';

const waitText = 'Please Wait...';

const pictureOf = ({ image }: Society) =>
  check_not_empty(image) ? `${APP_PICTURE_URL}thumbnail/${image}` : `${DEFAULT_IMAGE_URL}apartment_white.png`;

/** The society as its committee and its residents see it. Only the committee can change it. */
export function ApartmentView({ navigation }: ScreenProps) {
  const theme = useTheme();
  const { isDenied } = useRights();
  const details = useLoad(APARTMENT_DETAILS_URL, {});
  const mayEdit = useRole() === 'admin' && !isDenied(adminMay.editSociety);
  const edit = () => navigation.navigate('ManageApartment', { data: details.response?.data });
  return (
    <Page
      title="My Building"
      load={details}
      waitText={waitText}
      right={mayEdit && <IconButton icon="edit" label="Edit" onPress={edit} />}
    >
      {({ data }) => (
        <>
          <View style={[s.center, s.pad, styles.band, { backgroundColor: theme.primary }]}>
            <Image source={{ uri: pictureOf(data) }} aria-hidden style={theme.profile_thumbnail as ImageStyle} />
          </View>
          <Text role="heading" style={[theme.main_title, styles.name]}>
            {data.name}
          </Text>
          <Fact label="Registration Number" icon="tag" value={data.register_no} />
          <Fact label="Mobile" icon="phone" value={data.billing_mobile} onPress={() => call(data.billing_mobile)} />
          <Fact label="Email" icon="envelope" value={data.billing_email} onPress={() => sendMail(data.billing_email)} />
          <Fact icon="building">
            <Text style={theme.label_title}>{assign_empty(data.address)}</Text>
          </Fact>
          <Fact label="GST Number" icon="tag" value={data.gst_number} />
        </>
      )}
    </Page>
  );
}

export function AdminApartmentProfile({ navigation }: ScreenProps) {
  const details = useLoad(APARTMENT_DETAILS_URL, {});
  const society = details.response?.data;
  if (!society)
    return (
      <Page title="Building" load={details} waitText={waitText}>
        {null}
      </Page>
    );
  return <ProfileForm society={society} onSaved={() => navigation.navigate('ApartmentView', { refresh: true })} />;
}

const profileOf = (society: Society) =>
  Object.fromEntries(profileFields.map(field => [field, assign_empty(society[field])])) as SocietyProfile;

function ProfileForm({ society, onSaved }: { society: Society; onSaved: () => void }) {
  const form = useForm<SocietyProfile & { image?: Upload }>(profileOf(society));
  const save = useAction(APARTMENT_UPDATE_URL, {
    title: 'Building',
    silent: true,
    async done({ image: app_image, message }, { name }) {
      void changeMemberUser({ name, app_image });
      await inform('Building', message ?? '');
      onSaved();
    },
  });
  return (
    <FormPage title="Building" busy={save.busy} onSave={() => save.run(form.values)}>
      <PictureField title="Choose Image" stored={pictureOf(society)} busy={save.busy} {...form.of('image')} />
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Society Register No. (optional)" {...form.of('register_no')} />
      <TextField label="Address" kind="lines" {...form.of('address')} />
      <Heading text="Billing Details" />
      <TextField label="Billing Name" {...form.of('billing_name')} />
      <TextField label="Billing Email" kind="email" {...form.of('billing_email')} />
      <TextField label="Mobile Number" kind="mobile" max={15} {...form.of('billing_mobile')} />
      <TextField label="Billing Address" {...form.of('billing_address')} />
      <TextField label="GST Number (optional)" {...form.of('gst_number')} />
    </FormPage>
  );
}

const styles = StyleSheet.create({
  band: { borderRadius: 8 },
  name: { fontSize: 22, textAlign: 'center' },
});
