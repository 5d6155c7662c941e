import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { recordKeyOf, ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import {
  ticketStatus,
  todoType,
  type ThreadResponse,
  type TicketKind,
  type TicketRef,
  type TicketReply,
  type TicketView,
} from '../../protocol/community/tickets.ts';
import type { Upload } from '../../protocol/endpoint.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { deleteEntry, editEntry, Menu } from '../common/blocks/details.tsx';
import { PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { usePicking } from '../common/blocks/pickers.ts';
import { Button, Paused, Press } from '../common/blocks/press.tsx';
import { Frame } from '../common/blocks/screen.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useAction, useLoad, useMarksRead } from '../common/requests/loading.ts';
import { fetchData } from '../common/requests/requests.ts';
import { listOf } from '../common/requests/responses.ts';
import { tokenFor, useRights } from '../common/requests/session.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { MessageThread } from '../common/society/thread.tsx';
import { divider, surface } from '../common/theme/colors.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { TicketFact } from './ticket-card.tsx';
import { formLists } from './ticket-forms.tsx';
import { wordingOf } from './ticket-texts.ts';

type Props = ScreenProps<{ data: TicketRef }>;

/** A notification can hand an open thread another ticket: the key drops the messages and the draft of the one before. */
const threadOf = (view: TicketView, { route: { params } }: Props) => (
  <TicketThread key={params.data.id} view={view} opened={params.data} />
);

export const ComplainMessage = (props: Props) => threadOf('complain', props);
export const ProposalMessage = (props: Props) => threadOf('proposal', props);
export const SuggestionMessage = (props: Props) => threadOf('suggestion', props);
export const TaskMessage = (props: Props) => threadOf('task', props);
export const TodoMessage = (props: Props) => threadOf('todo', props);

type Draft = { desc: string; new_status_id?: number; image?: Upload };
const blank: Draft = { desc: '', new_status_id: undefined, image: undefined };

function TicketThread({ view, opened }: { view: TicketView; opened: TicketRef }) {
  const role = useRole();
  const theme = useTheme();
  const { thread, poll, reply } = ticketViews[view];
  const texts = wordingOf(view, role);
  const load = useLoad(thread, view === 'todo' ? { ...opened, desc: '' } : opened);
  useMarksRead(load);
  const ticket = load.response?.[recordKeyOf(view, role)] ?? opened;
  const kindToDo = same(opened.type_id, todoType.task) ? 'task' : 'complain';
  const kind = view === 'todo' ? kindToDo : view;
  const { menu, onEdit, publicSwitch } = useManaging(kind, ticket, load.response);

  // The draft is kept apart from the record, so it survives a reload and a failure.
  const draft = useForm(blank);
  const send = useAction(reply, { title: texts.thread, silent: true, done: () => draft.set(blank) });
  const picking = usePicking();
  const isTask = view === 'task' || view === 'todo';
  const { desc, image, new_status_id = ticket.status_id } = draft.values;
  // A status that was chosen before somebody else has closed the ticket can still be sent.
  const isClosed = same(ticket.status_id, ticketStatus.closed) && !draft.values.new_status_id;
  const { image: _stored, ...fields } = ticket;
  const body: TicketReply = isTask
    ? { image, ...fields, id: opened.id, desc, new_status_id, action_type: '' }
    : { ...ticket, desc, action_type: role === 'user' ? undefined : '' };

  return (
    <Frame
      title={assign_empty(ticket.name)}
      background="shaded"
      load={load}
      alertTitle={texts.thread}
      right={menu && <Paused when={load.outdated}>{menu}</Paused>}
    >
      <Paused when={load.outdated && !!onEdit} style={styles.head}>
        <StatusStrip ticket={ticket} onPress={onEdit} />
        {publicSwitch}
      </Paused>
      <MessageThread
        load={load}
        poll={last_id => fetchData(poll, { [`${view}_id`]: opened.id, last_id }, { role, token: tokenFor(poll) })}
        sending={send.busy}
        pictures={ticketKinds[kind].pictures}
        followsNewest={!isTask}
      >
        {isClosed ? (
          texts.closed && <Text style={[theme.cardTitle, s.centered, { color: ticket.color }]}>{texts.closed}</Text>
        ) : (
          <View style={[theme.shadow_container, styles.form]}>
            {isTask && (
              <Paused when={send.busy}>
                <Picker
                  label="Status"
                  options={listOf(load.response?.[view === 'task' ? 'task_status' : 'status'])}
                  {...draft.of('new_status_id')}
                  value={new_status_id}
                />
              </Paused>
            )}
            <TextField label="Write a message" kind="lines" readOnly={send.busy} {...draft.of('desc')} />
            {isTask && <PictureField title="Choose Image" busy={send.busy} {...draft.of('image')} />}
            <Button
              text="Send"
              icon="paper-plane"
              color={theme.primaryColor}
              busy={send.busy || picking}
              onPress={() => send.run(body)}
            />
          </View>
        )}
      </MessageThread>
    </Frame>
  );
}

type Managing = { menu?: ReactNode; onEdit?: () => void; publicSwitch?: ReactNode };

/** What the committee can do with a loaded ticket. Of all that, a vendor only downloads. */
function useManaging(kind: TicketKind, ticket: TicketRef, loaded?: Partial<ThreadResponse>): Managing {
  const role = useRole();
  const { navigate, exitTo } = useNavigation();
  const { isDenied } = useRights();
  const { route, may, ...endpoints } = ticketKinds[kind];
  const { thread: title, list } = wordingOf(kind, role);
  const setPublic = useAction(endpoints.reply, { title, silent: true });
  const remove = useAction(endpoints.remove, { title, question: deleteQuestion, done: () => exitTo(`${route}List`) });

  const fileName = kind === 'complain' ? list : `${ticket.name}-${kind}`;
  const download = useDownloadActions({ id: ticket.id }).pdf(endpoints.detailsPdf, fileName);
  if (role === 'vendor') return { menu: <Menu actions={[download]} /> };
  if (role !== 'admin' || !loaded || isDenied([may.edit, may.remove])) return {};

  const edit = () => {
    const { task_sub_types, assign_dd, assign_data: task_assign } = loaded;
    const forTask = kind === 'task' && { task_sub_types, assign_dd, task_assign };
    navigate(`${route}Manage`, { data: ticket, ...formLists(kind, loaded), ...forTask });
  };
  const onEdit = isDenied(may.edit, ticket) ? undefined : edit;
  const actions = [
    onEdit && editEntry(onEdit),
    download,
    !isDenied(may.remove, ticket) && deleteEntry(() => remove.run(ticket)),
  ];
  const publicSwitch = kind !== 'task' && !isDenied([may.edit, may.remove], ticket) && (
    <SwitchField
      label="Public"
      value={ticket.is_public}
      onChange={is_public => setPublic.run({ ...ticket, desc: '', is_public, action_type: 'is_public' })}
    />
  );
  return { menu: <Menu actions={actions} />, onEdit, publicSwitch };
}

const StatusStrip = ({ ticket, onPress }: { ticket: TicketRef; onPress?: () => void }) => (
  <Press onPress={onPress} style={[s.between, s.wrap, styles.strip]}>
    <TicketFact label="Status" value={ticket.status_name} color={ticket.color} />
    <TicketFact label="Priority" value={ticket.prority_name} color={ticket.prority_color} />
    <TicketFact label="Type" value={ticket.cat_name} color={ticket.cat_color} />
  </Press>
);

const styles = StyleSheet.create({
  head: { paddingHorizontal: space.medium, backgroundColor: surface.card, borderBottomWidth: 1, borderColor: divider },
  strip: { minHeight: 44, alignContent: 'center', columnGap: space.medium, paddingVertical: space.tiny },
  form: { gap: space.medium, padding: space.medium },
});
