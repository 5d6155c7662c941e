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
import { fileAt, textsOf } from '../../protocol/values.ts';
import { Cover, DetailsPage, emailFact, Facts, phoneFact } from '../common/blocks/details.tsx';
import { FormPage, Heading, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { changeMemberUser, useCommitteeMay } from '../common/requests/session.ts';
import { useRole } from '../common/theme/role.tsx';

const waitText = 'Please Wait...';

const pictureOf = ({ image }: Society, size = 'thumbnail/') => fileAt(APP_PICTURE_URL + size, image);
const defaultPicture = `${DEFAULT_IMAGE_URL}apartment_white.png`;

/** The society as its committee and its residents see it. Only the committee can change it. */
export function ApartmentView({ navigation }: ScreenProps) {
  const isCommittee = useRole() === 'admin';
  const may = useCommitteeMay();
  const details = useLoad(APARTMENT_DETAILS_URL, {});
  const edit = () => navigation.navigate('ManageApartment');
  return (
    <DetailsPage
      title="My Building"
      load={details}
      waitText={waitText}
      right={may(adminMay.editSociety) && <IconButton icon="edit" label="Edit" onPress={edit} />}
    >
      {({ data }) => (
        <>
          <Cover
            title={data.name}
            picture={pictureOf(data)}
            fullPicture={pictureOf(data, '')}
            fallback={defaultPicture}
            round={!isCommittee}
          />
          <Facts
            facts={[
              { icon: 'tag', label: 'Registration Number', value: data.register_no },
              phoneFact(data.billing_mobile),
              emailFact(data.billing_email),
              { icon: 'building-o', value: data.address },
              { icon: 'tag', label: 'GST Number', value: data.gst_number },
            ]}
          />
        </>
      )}
    </DetailsPage>
  );
}

export function AdminApartmentProfile({ navigation }: ScreenProps) {
  const details = useLoad(APARTMENT_DETAILS_URL, {});
  const society = details.response?.data;
  if (!society)
    return (
      <Page title="Building" load={details} waitText={waitText} isForm>
        {() => null}
      </Page>
    );
  return <ProfileForm society={society} onSaved={() => navigation.exitTo('ApartmentView')} />;
}

function ProfileForm({ society, onSaved }: { society: Society; onSaved: () => void }) {
  const form = useForm<SocietyProfile & { image?: Upload }>({
    ...textsOf(society, profileFields),
    version: society.version,
  });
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
      <PictureField
        title="Choose Image"
        stored={pictureOf(society) ?? defaultPicture}
        busy={save.busy}
        {...form.of('image')}
      />
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Society Register No. (optional)" {...form.of('register_no')} />
      <TextField label="Address" kind="lines" {...form.of('address')} />
      <Heading text="Billing Details" />
      <TextField label="Billing Name" {...form.of('billing_name')} />
      <TextField label="Billing Email" kind="email" {...form.of('billing_email')} />
      <TextField label="Mobile Number" kind="phone" max={15} {...form.of('billing_mobile')} />
      <TextField label="Billing Address" {...form.of('billing_address')} />
      <TextField label="GST Number (optional)" {...form.of('gst_number')} />
    </FormPage>
  );
}
