import type { Role, Upload } from '../../protocol/endpoint.ts';
import { openSettings } from '../platform/phone.ts';
import { pickPicture, takePicture } from '../platform/pictures.ts';
import { showMessage, inform } from './alerts.tsx';

/** Who works on the grounds is offered the camera as well as the gallery. */
const choosers: readonly Role[] = ['visitor', 'worker', 'vendor'];

/** A shrunk picture, or null when none was picked. */
export async function IMAGE_PICKER(title: string, role: Role): Promise<Upload | null> {
  if (!choosers.includes(role)) return pickPicture();
  const buttons = ['Camera', 'Gallery', 'Cancel'];
  const chosen = await showMessage({ title, message: 'Take a photo or choose one.', buttons, cancelable: true });
  return chosen === 'Camera' ? CAMERA_PICKER() : chosen === 'Gallery' ? pickPicture() : null;
}

/** A shrunk picture of the camera, or null when none was taken. */
export async function CAMERA_PICKER(): Promise<Upload | null> {
  const taken = await takePicture();
  if (taken !== 'blocked') return taken;
  await sendToSettings('Please Camera access permission');
  return null;
}

/** What was refused can be allowed only in the phone's settings. */
export async function sendToSettings(why: string) {
  await inform('Permission', why);
  await openSettings();
}
