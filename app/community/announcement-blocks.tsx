import { Text } from 'react-native';
import { ANNOUNCEMENT_UPLOAD_URL, type Announcement } from '../../protocol/community/announcements.ts';
import { format, format_date_time } from '../../protocol/dates.ts';
import { assign_empty, check_not_empty, toNumber } from '../../protocol/values.ts';
import { typeOfFile } from '../platform/file-names.ts';
import { StoredAttachment } from '../common/attachment-field.tsx';
import { Facts, RecordName, type Fact } from '../common/details.tsx';
import { share_content } from '../common/downloads.ts';
import { IconButton } from '../common/press.tsx';
import { useRole, useTheme } from '../common/role.tsx';

/** What the screens of announcements and of meetings have in common. Polls and events use some of it. */

type Props = { item: Announcement };

export const attachmentUrl = ({ image }: Partial<Announcement>) =>
  check_not_empty(image) ? ANNOUNCEMENT_UPLOAD_URL + image : undefined;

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

/** A row for a text of several sentences, left out when it is empty. */
export const useTextFact = () => {
  const theme = useTheme();
  return (icon: string, label: string, text: string): Fact | false =>
    check_not_empty(text) && { icon, label, value: <Text style={theme.paragraph}>{text}</Text> };
};

/** The item's name and its facts. Only the committee sees whom it is for. */
export function ItemFacts({ item, textLabel = 'Description' }: Props & { textLabel?: string }) {
  const isAdmin = useRole() === 'admin';
  const textFact = useTextFact();
  return (
    <>
      <RecordName name={item.name} />
      <Facts
        facts={[
          { icon: 'calendar', label: 'When', value: format_date_time(item.meeting_datetime) },
          textFact('align-left', textLabel, item.desc),
          { icon: 'user', label: 'Created By', value: item.created_name },
          isAdmin && { icon: 'building', label: 'Wing', value: item.wing_name },
          isAdmin && { icon: 'users', label: 'Type', value: item.unit_status_name },
        ]}
      />
    </>
  );
}
