import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { openLink } from '../../platform/phone.ts';
import { inform } from '../requests/alerts.ts';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { isPicture, unchanged, type Attachment } from './attachments.ts';
import { Dialog } from './dialogs.tsx';
import { CAMERA_PICKER, DOCUMENT_PICKER, DOCUMENT_RESIZE_IMAGE } from './pickers.ts';
import { Enlargeable, Picture } from './picture.tsx';
import { FileButton } from './press.tsx';

type AttachmentFieldProps = {
  /** The button's text. */
  label: string;
  /** The file chosen in this form. Send its `image`. */
  value?: Attachment;
  onChange: (attachment: Attachment) => void;
  /** The address of the stored file, shown until another is chosen. */
  stored?: string;
  /** Opens the document picker at once, for these MIME types if given, and attaches the file as it is. */
  documents?: true | string[];
  note?: string;
  /** Disables the button while the form is being saved. */
  busy?: boolean;
};

/** A form's one attachment: a photo from the camera or a document. For a picture from the gallery see `PictureField`. */
export function AttachmentField({ label, value, onChange, stored, documents, note, busy }: AttachmentFieldProps) {
  const theme = useTheme();
  const [asking, setAsking] = useState(false);
  const takePhoto = async () => {
    setAsking(false);
    const image = await CAMERA_PICKER();
    if (image) onChange({ image, uri: image.uri, is_image: true, attachmentMsg: '' });
  };
  const chooseDocument = async () => {
    setAsking(false);
    const file = await DOCUMENT_PICKER(Array.isArray(documents) ? documents : undefined).catch(unreadable);
    if (file) onChange(documents ? unchanged(file) : await DOCUMENT_RESIZE_IMAGE(file));
  };
  return (
    <View style={s.gap}>
      {!value && <StoredAttachment url={stored} />}
      {value?.is_image && <Thumbnail key={value.uri} url={value.uri} label="Attachment" />}
      {value && !value.is_image && (
        <Text role="status" style={theme.cardLabel}>
          {value.attachmentMsg}
        </Text>
      )}
      <FileButton
        icon="paperclip"
        text={label}
        disabled={busy}
        onPress={documents ? chooseDocument : () => setAsking(true)}
      />
      {!!note && <Text style={theme.caption}>{note}</Text>}
      {asking && (
        <Dialog title="Choose Attachement" onClose={() => setAsking(false)}>
          <FileButton icon="camera" text="Image" onPress={takePhoto} />
          <FileButton icon="file-text" text="Document" onPress={chooseDocument} />
        </Dialog>
      )}
    </View>
  );
}

const unreadable = () => void inform('Error', "This file can't be read. Please choose another one.");

type StoredProps = { url?: string; label?: string; picture?: boolean };

/**
 * A stored file, or nothing without `url`. A picture opens in the preview, a document in the app that can show it.
 * To share one, call `share_content({ url, … }, typeOfFile(url))`.
 */
export function StoredAttachment({ url, label = 'View Attachment', picture = isPicture(url) }: StoredProps) {
  if (!url) return null;
  if (picture) return <Thumbnail url={url} label={label} />;
  return <FileButton icon="file-text" text={label} onPress={() => openAttachment(url)} />;
}

export async function openAttachment(url: string) {
  if (!(await openLink(url))) await inform('Error', "This file can't be opened.");
}

function Thumbnail({ url, label }: { url: string; label: string }) {
  const theme = useTheme();
  return (
    <Enlargeable uri={url} label={label} style={styles.start}>
      <Picture
        uri={url}
        fallback={<Icon family="Feather" name="image" style={theme.field_icon} />}
        style={styles.thumbnail}
      />
    </Enlargeable>
  );
}

const styles = StyleSheet.create({
  start: { alignSelf: 'flex-start' },
  thumbnail: { width: 100, height: 100, borderRadius: space.small },
});
