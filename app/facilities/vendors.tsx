import {
  VENDOR_DELETE_URL,
  VENDOR_LIST_URL,
  VENDOR_SAVE_URL,
  type DirectoryVendor,
  type VendorCategory,
} from '../../protocol/facilities/vendors.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { DetailsPage, emailFact, Facts } from '../common/blocks/details.tsx';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useRow } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { useRole } from '../common/theme/role.tsx';

type Params<Data> = ScreenProps<{ data: Data; category?: VendorCategory[] }>;

export function VendorView({ navigation, route }: Params<DirectoryVendor>) {
  const { category } = route.params;
  const data = useRow(route.params.data, VENDOR_LIST_URL, {});
  const isCommittee = useRole() === 'admin';
  const remove = useAction(VENDOR_DELETE_URL, {
    title: data.name,
    question: deleteQuestion,
    done: () => navigation.exitTo('Directory'),
  });
  return (
    <DetailsPage
      title={data.name}
      right={
        <EditMenu
          edit={[adminMay.editDirectoryEntry, () => navigation.navigate('VendorManage', { data, category })]}
          remove={[adminMay.deleteDirectoryEntry, () => remove.run(data)]}
        />
      }
    >
      <Facts
        facts={[
          { icon: 'user', label: 'Name', value: data.name },
          isCommittee && { icon: 'briefcase', label: 'Company Name', value: data.company_name },
          { icon: 'file-text', label: 'Description', value: data.description },
          { icon: 'phone', label: 'Contact', value: data.contact },
          emailFact(data.email),
          { icon: 'map-marker', label: 'Address', value: data.address },
          isCommittee && { icon: 'tag', label: 'Category Name', value: data.cat_name },
        ]}
      />
    </DetailsPage>
  );
}

const blank = { email: '', address: '', description: '', category_id: '', company_name: '' } as const;

export function VendorManage({ navigation, route }: Params<Partial<DirectoryVendor>>) {
  const { data, category } = route.params;
  const form = useForm<Partial<DirectoryVendor>>(data?.id ? data : blank);
  const save = useAction(VENDOR_SAVE_URL, { title: 'Vendor', done: () => navigation.exitTo('Directory') });
  return (
    <FormPage title={data?.id ? 'Update Vendor' : 'Add Vendor'} busy={save.busy} onSave={() => save.run(form.values)}>
      <Picker label="Category" options={listOf(category)} {...form.of('category_id')} />
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Company Name (optional)" {...form.of('company_name')} />
      <TextField label="Description (optional)" kind="lines" {...form.of('description')} />
      <TextField
        label="Contact Number"
        kind="phone"
        max={15}
        note="With an Indian mobile number, without a 0 in front, the vendor can sign in to the vendor app."
        {...form.of('contact')}
      />
      <TextField label="Address" kind="lines" {...form.of('address')} />
      <TextField label="Email (optional)" kind="email" {...form.of('email')} />
    </FormPage>
  );
}
