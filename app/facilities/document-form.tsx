import { useState } from 'react';
import { Text } from 'react-native';
import {
  DOCUMENT_SAVE_URL,
  DOCUMENT_USER_SAVE_URL,
  type DocumentCategory,
  type DocumentUnit,
  type SocietyDocument,
} from '../../protocol/facilities/documents.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { AttachmentField } from '../common/blocks/attachment-field.tsx';
import type { Attachment } from '../common/blocks/attachments.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { DateField, FormPage, Heading, TextField, useForm } from '../common/blocks/form.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useTheme } from '../common/theme/role.tsx';

type Params = {
  data?: Partial<SocietyDocument>;
  /** For a unit's document these are the member categories. */
  society_category?: DocumentCategory[];
  unit?: DocumentUnit;
};

/** For whom a unit's document is. */
const captions = {
  new: 'At first only the committee can open it. To share it with the unit\'s owner and tenant, open it afterwards, tap "Edit" and make it public.',
  stored:
    "Once it is public, this unit's owner and tenant can open it, but no other resident, and nobody who follows them.",
};

/** The form for a document of the society or, with `unit`, of that unit. */
export function DocumentManage({ navigation, route }: ScreenProps<Params>) {
  const { data = {}, society_category, unit } = route.params;
  const { id, attachment: _stored, ...fields } = data;
  const theme = useTheme();
  const form = useForm({
    is_public: 0,
    is_expired: 0,
    ...fields,
    expired_date: assign_empty(data.expired_date),
    notes: assign_empty(data.notes),
    ...(unit && { unit_id: unit.unit_id, flat_number: unit.flat_number }),
  });
  const [file, setFile] = useState<Attachment>();
  const save = useAction(unit ? DOCUMENT_USER_SAVE_URL : DOCUMENT_SAVE_URL, {
    title: 'Document',
    done: () => (unit ? navigation.exitTo('UserDocumentList', { data: unit }) : navigation.exitTo('DocumentTab')),
  });
  const { is_expired, expired_date, unit_id } = form.values;
  return (
    <FormPage
      title={id ? 'Update Document' : 'Add Document'}
      busy={save.busy}
      onSave={() => save.run({ attachment: file?.image, ...form.values, id: id ?? '' })}
    >
      {unit && <Heading text={`User: ${unit.flat_number}`} />}
      <TextField label={unit ? 'Document Name' : 'Name'} {...form.of('name')} />
      <TextField label="Note (optional)" kind="lines" {...form.of('notes')} />
      <Picker label="Category" options={listOf(society_category)} {...form.of('category_id')} />
      {!unit && <SwitchField label="Is this document public?" {...form.of('is_public')} />}
      {!!unit_id && <Text style={theme.caption}>{unit ? captions.new : captions.stored}</Text>}
      <SwitchField
        label="Does this document expire?"
        value={is_expired}
        onChange={on => form.set({ is_expired: on, expired_date: on ? expired_date : '' })}
      />
      {same(is_expired, 1) && <DateField label="Expiry Date" {...form.of('expired_date')} />}
      <AttachmentField
        label="Choose Document"
        documents
        note="Only image, pdf and excel file allowed."
        busy={save.busy}
        value={file}
        onChange={setFile}
      />
    </FormPage>
  );
}
