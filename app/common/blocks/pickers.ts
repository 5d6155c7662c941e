import { useEffect, useState } from 'react';
import type { Role, Upload } from '../../../protocol/endpoint.ts';
import { pickDocument } from '../../platform/documents.ts';
import { pickPicture, shrinkPicture, takePicture, toJpeg } from '../../platform/pictures.ts';
import { inform, sendToSettings, showMessage } from '../requests/alerts.ts';
import { attachmentOf, withoutHeic } from './attachments.ts';

const listeners = new Set<(pick: Promise<unknown>) => void>();

/** Holds back the open forms until a pick has ended. Screens pick through this file only, so that none is missed. */
function holdingForms<Picked>(pick: Promise<Picked>) {
  for (const listener of listeners) listener(pick);
  return pick;
}

/** Whether a file is still being picked or shrunk. A form saved now would go without it. */
export function usePicking() {
  const [pending, setPending] = useState(0);
  useEffect(() => {
    const listener = (pick: Promise<unknown>) => {
      const end = () => setPending(count => count - 1);
      setPending(count => count + 1);
      pick.then(end, end);
    };
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }, []);
  return pending > 0;
}

/** The form keeps the picture that it had. */
async function unreadable() {
  await inform('Error', "This picture can't be read. Please choose another one.");
  return null;
}

/** People who work on the grounds are offered the camera as well as the gallery. */
export const rolesWithCamera: readonly Role[] = ['visitor', 'worker', 'vendor'];

const asPicked = (file: Upload) => withoutHeic(file, toJpeg);

/** A picture, or null when none was picked. */
export async function IMAGE_PICKER(title: string, withCamera = false, unshrunk = false): Promise<Upload | null> {
  const prepare = unshrunk ? asPicked : shrinkPicture;
  const buttons = ['Camera', 'Gallery', 'Cancel'];
  const source = withCamera
    ? await showMessage({ title, message: 'Take a photo or choose one.', buttons, cancelable: true })
    : 'Gallery';
  if (source === 'Camera') return CAMERA_PICKER(prepare);
  return source === 'Gallery' ? holdingForms(pickPicture(prepare)).catch(unreadable) : null;
}

/** A picture from the camera, shrunk unless given otherwise, or null when none was taken. */
export async function CAMERA_PICKER(prepare = shrinkPicture): Promise<Upload | null> {
  const taken = await holdingForms(takePicture(prepare)).catch(unreadable);
  if (taken !== 'blocked') return taken;
  await sendToSettings('Please Camera access permission');
  return null;
}

/** A file of one of these MIME types, or null when none was picked. */
export const DOCUMENT_PICKER = (types?: string[]) =>
  holdingForms(pickDocument(types).then(file => file && asPicked(file)));

/** Turns a picked file into a form's attachment, shrunk if it is a picture. */
export const DOCUMENT_RESIZE_IMAGE = (file: Upload) => holdingForms(attachmentOf(file, shrinkPicture));
