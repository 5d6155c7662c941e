import { useState } from 'react';
import type { Upload } from '../../protocol/endpoint.ts';
import {
  USER_SERVICE_REGISTER_SAVE_URL,
  USER_SERVICE_REQUIRED_INFO_URL,
  type ServiceProviderRegistration,
} from '../../protocol/facilities/service-providers.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { FormPage, PhoneField, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { useFailureAlert } from '../common/blocks/screen.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { PlaceFields, usePlaces } from '../common/society/place-fields.tsx';

export function UserServiceRegister({ navigation }: ScreenProps) {
  const form = useForm<ServiceProviderRegistration>({ email: '', country_code_1: '91' });
  const [image, setImage] = useState<Upload>();
  const load = useLoad(USER_SERVICE_REQUIRED_INFO_URL, {});
  const options = load.response?.data;
  const { state, city, load: places } = usePlaces(form, 'selectedCity');
  useFailureAlert('Service', places);
  const save = useAction(USER_SERVICE_REGISTER_SAVE_URL, { title: '', done: () => navigation.exitTo('SocietyAll') });
  return (
    <FormPage
      title="New Account"
      alertTitle=""
      load={load}
      saveText="Register"
      busy={save.busy}
      onSave={() => save.run({ image, ...form.values })}
    >
      <Picker
        label="Service"
        placeholder="Select Service"
        search="Search Service"
        options={listOf(options?.service)}
        value={form.values.selectedCategory?.[0]}
        onChange={id => form.set({ selectedCategory: [id] })}
      />
      <PictureField round title="Choose Logo" busy={save.busy} value={image} onChange={setImage} />
      <TextField label="Shop Name/Company Name/Person Name" {...form.of('company_name')} />
      <TextField label="About us" kind="lines" {...form.of('about_us')} />
      <TextField label="Time Information" kind="lines" {...form.of('time_information')} />
      <TextField label="First Name" {...form.of('first_name')} />
      <TextField label="Last Name" {...form.of('last_name')} />
      <TextField label="Email (optional)" kind="email" {...form.of('email')} />
      <PhoneField label="Mobile Number" code={form.of('country_code_1')} number={form.of('contact')} />
      <SwitchField label="Will you provide GST Bill?" {...form.of('is_gst_bill')} />
      <PlaceFields state={{ ...state, options: state.options ?? options?.states }} city={city} />
      <TextField label="Landmark" {...form.of('landmark')} />
      <TextField label="Address" kind="lines" {...form.of('address')} />
    </FormPage>
  );
}
