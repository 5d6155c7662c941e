import { announcementKind, meetingKind } from '../../protocol/community/announcement-kinds.ts';
import type { Announcement, AudienceChoices } from '../../protocol/community/announcements.ts';
import { format } from '../../protocol/dates.ts';
import type { ApiResponse } from '../../protocol/endpoint.ts';
import { assign_empty, withIds } from '../../protocol/values.ts';
import { AttachmentField } from '../common/blocks/attachment-field.tsx';
import type { Attachment } from '../common/blocks/attachments.ts';
import { MultiPicker, type Choice } from '../common/blocks/choices.tsx';
import { DateField, FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, type Load } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { today } from '../common/requests/today.ts';
import { attachmentUrl } from './announcement-blocks.tsx';

const announcement = {
  ...announcementKind,
  title: 'Announcement',
  textLabel: 'Description',
  dateLabel: 'Date and Time',
  attachLabel: 'Choose Attachement(optional)',
};
const meeting = {
  ...meetingKind,
  title: 'Meeting Request',
  textLabel: 'Agenda',
  dateLabel: 'Meeting Date and Time',
  attachLabel: 'Choose Attachement (optional)',
};

type Params = AudienceChoices & { data?: Partial<Announcement> };
type Props = Params & { kind: typeof announcement | typeof meeting };

export function AdminAnnouncementManage({ route }: ScreenProps<Params>) {
  return <Editor {...route.params} kind={announcement} />;
}

export function AdminMeetingManage({ route }: ScreenProps<Params>) {
  return <Editor {...route.params} kind={meeting} />;
}

const Editor = (props: Props) => (props.wings && props.types ? <Form {...props} /> : <FormWithChoices {...props} />);

/** A page that a notification has opened has no wings and types to hand on. */
function FormWithChoices(props: Props) {
  const load = useLoad(props.kind.list, { is_meeting: props.kind.is_meeting });
  return <Form {...props} load={load} wings={load.response?.wings} types={load.response?.types} />;
}

type Edits = Partial<Pick<Announcement, 'name' | 'desc' | 'meeting_datetime'>> & {
  wing_id?: number[];
  types?: number[];
  attachment?: Attachment;
};

function Form({ kind, data = {}, load, ...choices }: Props & { load?: Load<ApiResponse> }) {
  const { exitTo } = useNavigation();
  const save = useAction(kind.save, { title: kind.title, done: () => exitTo(`${kind.name}List`) });
  const { name, desc } = data;
  const form = useForm<Edits>({
    name,
    desc,
    meeting_datetime: format(data.meeting_datetime, 'YYYY-MM-DD HH:mm') || undefined,
  });
  const allWings = listOf(choices.wings);
  const allTypes = listOf(choices.types);
  // A new record is for everybody.
  const chosen = (all: Choice<number>[], stored?: string) =>
    (data.id ? withIds(all, assign_empty(stored).split(',')) : all).map(({ id }) => id);
  const {
    wing_id = chosen(allWings, data.wing_id),
    types = chosen(allTypes, data.unit_status_id),
    attachment,
    ...texts
  } = form.values;
  const { is_meeting } = kind;
  const dateField = (
    <DateField
      withTime
      label={kind.dateLabel}
      shownAs="Do MMMM YYYY, hh:mm a"
      placeholder="Select"
      earliest={today()}
      {...form.of('meeting_datetime')}
    />
  );
  return (
    <FormPage
      title={`${data.id ? 'Update' : 'Add'} ${kind.title}`}
      load={load}
      busy={save.busy}
      onSave={() => save.run({ ...data, ...texts, wing_id, types, image: attachment?.image, is_meeting })}
    >
      <TextField label="Name" {...form.of('name')} />
      <TextField label={kind.textLabel} kind="lines" {...form.of('desc')} />
      {kind === meeting && dateField}
      <MultiPicker
        label="Wing"
        placeholder="Select Wings"
        search="Search Type"
        options={allWings}
        {...form.of('wing_id')}
        value={wing_id}
      />
      <MultiPicker
        label="Type"
        placeholder="Select types"
        search="Search Type"
        options={allTypes}
        {...form.of('types')}
        value={types}
      />
      {kind === announcement && dateField}
      <AttachmentField
        label={kind.attachLabel}
        stored={attachmentUrl(data)}
        busy={save.busy}
        {...form.of('attachment')}
      />
    </FormPage>
  );
}
