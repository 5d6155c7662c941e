import type { ApiResponse, Endpoint } from '../../../protocol/endpoint.ts';
import { NO_IMAGE_URL, USER_ID_PICTURE_URL } from '../../../protocol/pictures.ts';
import { formStatus, type Service, type StaffForm, type StaffMember } from '../../../protocol/security/staff.ts';
import { assign_empty, check_not_empty } from '../../../protocol/values.ts';
import { MultiPicker } from '../blocks/choices.tsx';
import { FormPage, PictureField, TextField, useForm } from '../blocks/form.tsx';
import { useAction } from '../requests/loading.ts';
import { listOf } from '../requests/responses.ts';
import { useRole } from '../theme/role.tsx';
import { personPicture } from './people.tsx';

export type StaffFormParams = { data?: Partial<StaffMember>; designation?: Service[] };

type Props = StaffFormParams & { endpoint: Endpoint<StaffForm, ApiResponse>; onSaved: () => void };

const idsOf = (chosen: unknown) =>
  assign_empty(chosen)
    .split(',')
    .map(id => parseInt(id, 10))
    .filter(Number.isInteger);

/** The form of a staff member or helper, for their employer and for themselves. It posts the whole record back. */
export function StaffFormPage({ data = {}, designation, endpoint, onSaved }: Props) {
  const { image: _photo, id_image: storedCard, designation_id, ...record } = data;
  const role = useRole();
  const isEmployer = role === 'admin' || role === 'user';
  const title = record.id ? 'Update' : 'Add';
  const form = useForm<Omit<StaffForm, 'status' | 'action'>>({
    image: undefined,
    id_image: undefined,
    ...record,
    ...(record.id && { email: assign_empty(record.email), designation_id: idsOf(designation_id) }),
  });
  const save = useAction(endpoint, { title, done: onSaved });
  const status = record.id ? formStatus.update : formStatus.add;
  const card = check_not_empty(storedCard) ? `${USER_ID_PICTURE_URL}thumbnail/${storedCard}` : NO_IMAGE_URL;
  return (
    <FormPage title={title} busy={save.busy} onSave={() => save.run({ ...form.values, status, action: 'send_otp' })}>
      <PictureField
        round
        title="Profile Image"
        cameraTitle={false}
        stored={personPicture(data)}
        busy={save.busy}
        {...form.of('image')}
      />
      <TextField label="First Name" {...form.of('first_name')} />
      <TextField label="Last Name" {...form.of('last_name')} />
      <TextField label="Mobile Number" kind="mobile" {...form.of('contact')} />
      <TextField label="Email (optional)" kind="email" {...form.of('email')} />
      <MultiPicker
        label="Services"
        placeholder={role === 'user' ? 'Select Services' : 'Select'}
        search="Search"
        options={listOf(designation)}
        value={form.values.designation_id ?? []}
        onChange={ids => form.set({ designation_id: ids })}
      />
      <TextField label="Address (optional)" kind="lines" {...form.of('address')} />
      <PictureField
        title="Choose ID Card (optional)"
        cameraTitle={false}
        stored={record.id ? card : undefined}
        busy={save.busy}
        {...form.of('id_image')}
      />
      <TextField
        label="Note (optional)"
        kind="lines"
        note={isEmployer ? 'This person may read and change the note in their own profile.' : undefined}
        {...form.of('notes')}
      />
    </FormPage>
  );
}
