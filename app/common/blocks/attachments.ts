import type { Upload } from '../../../protocol/endpoint.ts';
import { typeOfFile } from '../../platform/file-names.ts';

/** A file attached to a form. The form shows a thumbnail of `uri` when `is_image` is true, else `attachmentMsg`. */
export type Attachment = { image: Upload; uri: string; is_image: boolean; attachmentMsg: string };

/** JPEG and PNG pictures are shrunk. Other files, and pictures that can't be shrunk, are attached as they are. */
export async function attachmentOf(file: Upload, shrink: (picture: Upload) => Promise<Upload>): Promise<Attachment> {
  const shrunk = /^image\/(jpe?g|png)$/.test(file.type) ? await shrink(file).catch(() => null) : null;
  return { ...unchanged(file), ...(shrunk && { image: shrunk, uri: shrunk.uri, is_image: true }) };
}

/**
 * iPhones keep photos in a format that few others can open, so such a file is turned into a JPEG. Where that is not possible
 * it stays, and the server names the kinds that it takes.
 */
export const withoutHeic = async (file: Upload, convert: (picture: Upload) => Promise<Upload>): Promise<Upload> =>
  /hei[cf]$/i.test(file.type) || /\.hei[cf]$/i.test(file.name) ? convert(file).catch(() => file) : file;

export const unchanged = (file: Upload): Attachment => ({
  image: file,
  uri: file.uri,
  is_image: false,
  attachmentMsg: `${file.name} is attached.`,
});

export const isPicture = (address = '') => typeOfFile(address).startsWith('image/');
