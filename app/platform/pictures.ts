import {
  getCameraPermissionsAsync,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  type ImagePickerResult,
} from 'expo-image-picker';
import type { Upload } from '../../protocol/endpoint.ts';
import { smallCopy } from './shrink';

type Prepare = (picture: Upload) => Promise<Upload>;

/** A picture of the gallery, prepared for its upload, or null when none was picked. */
export const pickPicture = (prepare: Prepare) => picked(launchImageLibraryAsync(), prepare);

/** A picture of the camera, or null when none was taken; 'blocked' when only the phone's settings can allow the camera. */
export async function takePicture(prepare: Prepare): Promise<Upload | null | 'blocked'> {
  const { granted, canAskAgain } = await getCameraPermissionsAsync();
  if (!granted && !canAskAgain) return 'blocked';
  if (!(await requestCameraPermissionsAsync()).granted) return null;
  return picked(launchCameraAsync(), prepare);
}

/** Rejects when the picture can't be read. */
async function picked(picking: Promise<ImagePickerResult>, prepare: Prepare): Promise<Upload | null> {
  const { assets } = await picking;
  if (!assets) return null;
  const [{ uri, fileName, mimeType }] = assets;
  return prepare({ uri, name: fileName ?? 'picture', type: mimeType ?? 'image/jpeg' });
}

/** A JPEG at most 720 pixels wide, upright, under the original's name. */
export async function shrinkPicture({ uri, name }: Upload): Promise<Upload> {
  return { uri: await smallCopy(uri, 720, 0.5), name, type: 'image/jpeg' };
}

/** A JPEG that stays large enough to read a photographed document. */
export async function toJpeg({ uri, name }: Upload): Promise<Upload> {
  return { uri: await smallCopy(uri, 3000, 0.8), name, type: 'image/jpeg' };
}
