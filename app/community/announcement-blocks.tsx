import type { ComponentType } from 'react';
import { Text } from 'react-native';
import type { AnnouncementKind } from '../../protocol/community/announcement-kinds.ts';
import {
  ANNOUNCEMENT_UPLOAD_URL,
  type Announcement,
  type AudienceChoices,
} from '../../protocol/community/announcements.ts';
import { format, format_date_time } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, check_not_empty, fileAt, toNumber } from '../../protocol/values.ts';
import { StoredAttachment } from '../common/blocks/attachment-field.tsx';
import { Facts, RecordName, type Fact } from '../common/blocks/details.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { share_content } from '../common/requests/downloads.ts';
import { useAction, useLoad, useMarksRead } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { typeOfFile } from '../platform/file-names.ts';

/** What the screens of announcements and of meetings have in common. Polls and events use some of it. */

type Props = { item: Announcement };

export type ItemRowProps = Props & { onPress: () => void };
export type ViewParams = AudienceChoices & { data: { id: number } };

type ListProps = { kind: AnnouncementKind; title: string; ItemRow: ComponentType<ItemRowProps> };

export function ItemList({ kind: { name, list, is_meeting }, title, ItemRow }: ListProps) {
  const { navigate } = useNavigation();
  const { isDenied } = useRights();
  const load = useLoad(list, { is_meeting });
  useMarksRead(load);
  const { wings, types } = load.response ?? {};
  const mayAdd = useRole() === 'admin' && load.response && !isDenied(adminMay.addAnnouncementOrMeeting);
  return (
    <ListScreen
      title={title}
      load={load}
      onAdd={mayAdd ? () => navigate(`${name}Manage`, { data: {}, wings, types }) : undefined}
      row={data => <ItemRow item={data} onPress={() => navigate(`${name}View`, { data, wings, types })} />}
    />
  );
}

/** The header of an item's page, with the committee's menu once the item has loaded. */
export function useItemHeader(
  kind: AnnouncementKind,
  title: string,
  { wings, types }: ViewParams,
  data?: Announcement,
) {
  const { navigate, exitTo } = useNavigation();
  const remove = useAction(kind.remove, { title, question: deleteQuestion, done: () => exitTo(`${kind.name}List`) });
  const right = data && (
    <EditMenu
      record={data}
      edit={[kind.may.edit, () => navigate(`${kind.name}Manage`, { data, wings, types })]}
      remove={[kind.may.remove, () => remove.run(data)]}
    />
  );
  return { title, right, busy: remove.busy };
}

export const attachmentUrl = ({ image }: Partial<Announcement>) => fileAt(ANNOUNCEMENT_UPLOAD_URL, image);

export const ItemAttachment = ({ item }: Props) => {
  const picture = toNumber(item.is_image) !== 0;
  const label = picture ? 'Attachment' : 'Download Attachment';
  return <StoredAttachment url={attachmentUrl(item)} picture={picture} label={label} />;
};

/** `pattern` is how the shared text gives the date and time. */
export function ShareButton({ item, pattern }: Props & { pattern: string }) {
  const theme = useTheme();
  const share = () => {
    const { name, desc, meeting_datetime } = item;
    const when = format(meeting_datetime, pattern);
    const message = `${name}\n${when && `Meeting DateTime: ${when}\n`}${assign_empty(desc)}`;
    const url = attachmentUrl(item);
    return share_content({ title: name, subject: name, message, url }, url && typeOfFile(url));
  };
  return <IconButton icon="share-alt" label={`Share ${item.name}`} color={theme.primary} onPress={share} />;
}

export const Paragraph = ({ text }: { text: string }) => <Text style={useTheme().paragraph}>{text}</Text>;

/** A row for a text of several sentences, left out when it is empty. */
export const textFact = (text: string, label = 'Description', icon = 'align-left'): Fact | false =>
  check_not_empty(text) && { icon, label, value: <Paragraph text={text} /> };

/** The item's name and its facts. Only the committee sees whom it is for. */
export function ItemFacts({ item, textLabel }: Props & { textLabel?: string }) {
  const isAdmin = useRole() === 'admin';
  return (
    <>
      <RecordName name={item.name} />
      <Facts
        facts={[
          { icon: 'calendar', label: 'When', value: format_date_time(item.meeting_datetime) },
          textFact(item.desc, textLabel),
          { icon: 'user', label: 'Created By', value: item.created_name },
          isAdmin && { icon: 'building', label: 'Wing', value: item.wing_name },
          isAdmin && { icon: 'users', label: 'Type', value: item.unit_status_name },
        ]}
      />
    </>
  );
}
