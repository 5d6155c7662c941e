import { ticketKinds } from '../../protocol/community/ticket-kinds.ts';
import {
  ticketStatus,
  wingIdsOf,
  type OptionLists,
  type Ticket,
  type TicketDraft,
  type TicketKind,
} from '../../protocol/community/tickets.ts';
import { MultiPicker, Picker } from '../common/blocks/choices.tsx';
import { FormPage, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { useRole } from '../common/theme/role.tsx';
import { wordingOf } from './ticket-texts.ts';

/** A `data` with an id is edited. */
export type FormParams = OptionLists & { data?: Partial<Ticket> };

/** The lists of a response under the names by which a form takes them. */
export const formLists = (kind: TicketKind, lists: OptionLists): OptionLists => ({
  status: listOf(lists[`${kind}_status`]),
  [`${kind}_types`]: listOf(lists[`${kind}_types`]),
  [`${kind}_prorities`]: listOf(lists[`${kind}_prorities`]),
  wings: listOf(lists.wings),
});

/** What the committee's forms start with. The stored picture's name is not posted back. */
export function draftOf({ data = {}, wings }: FormParams): TicketDraft {
  if (data.id) return { ...data, image: undefined, wing_id: wingIdsOf(data), type: 'edit' };
  return {
    desc: '',
    type: 'add',
    status_id: ticketStatus.new,
    wing_id: listOf(wings).map(({ id }) => id),
    is_public: 1,
  };
}

/** Saves a draft, with its picture as the first part, and returns to the list. */
export function useSave(kind: TicketKind) {
  const { exitTo } = useNavigation();
  const { save, route } = ticketKinds[kind];
  const { run, busy } = useAction(save, { title: wordingOf(kind, useRole()).form, done: () => exitTo(`${route}List`) });
  return { busy, run: ({ image, ...fields }: TicketDraft) => run({ image, ...fields }) };
}

type FormProps = ScreenProps<FormParams>;

export const ComplainManage = ({ route }: FormProps) => <TicketForm kind="complain" params={route.params} />;
export const ProposalManage = ({ route }: FormProps) => <TicketForm kind="proposal" params={route.params} />;
export const SuggestionManage = ({ route }: FormProps) => <TicketForm kind="suggestion" params={route.params} />;

/** A resident gives a name, a category, a description and a picture; the rest is the committee's to set. */
function TicketForm({ kind, params }: { kind: TicketKind; params: FormParams }) {
  const role = useRole();
  const isResident = role === 'user';
  const { pwid } = useRights();
  const { noun, nameLabel } = wordingOf(kind, role);
  const form = useForm<TicketDraft>(isResident ? {} : { ...draftOf(params), desc: '' });
  const save = useSave(kind);
  const name = <TextField label={nameLabel} {...form.of('name')} />;
  const description = <TextField label="Description" kind="lines" {...form.of('desc')} />;
  const category = <Picker label="Category" options={listOf(params[`${kind}_types`])} {...form.of('category_id')} />;
  return (
    <FormPage title={`Add ${noun}`} busy={save.busy} onSave={() => save.run(form.values)}>
      {isResident ? (
        <>
          {name}
          {category}
          {description}
        </>
      ) : (
        <>
          <SwitchField label="Public" {...form.of('is_public')} />
          {name}
          {form.values.type === 'add' && description}
          {/* Whoever is limited to a wing knows no other, and can't change for which ones it is. */}
          {(form.values.type === 'add' || pwid === '0') && (
            <MultiPicker
              label="Wing"
              placeholder="Select Wing(s)"
              options={listOf(params.wings)}
              value={wingIdsOf(form.values)}
              onChange={wing_id => form.set({ wing_id })}
            />
          )}
          {category}
          <Picker label="Priority" options={listOf(params[`${kind}_prorities`])} {...form.of('prority_id')} />
          <Picker label="Status" options={listOf(params.status)} {...form.of('status_id')} />
        </>
      )}
      <PictureField title="Choose Image" busy={save.busy} {...form.of('image')} />
    </FormPage>
  );
}
