import { getDocumentAsync } from 'expo-document-picker';
import type { Upload } from '../../protocol/endpoint.ts';
import { shrinkPicture } from './pictures.ts';

/** Spreadsheets. Phones know CSV files by different names. */
export const sheetTypes = [
  'text/csv',
  'text/comma-separated-values',
  'application/vnd.ms-excel',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
];

/** What can be attached to a record. */
const documentTypes = [
  'image/*',
  'application/pdf',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  ...sheetTypes,
];

/** A file that the person chose, or null. JPEG and PNG pictures are shrunk, everything else stays as it is. */
export async function pickDocument(types = documentTypes): Promise<Upload | null> {
  const { assets } = await getDocumentAsync({ type: types });
  if (!assets?.length) return null;
  const [{ uri, name, size, mimeType = 'application/octet-stream' }] = assets;
  const file = { uri, name, type: mimeType, size };
  return /^image\/(jpe?g|png)$/.test(mimeType) ? shrinkPicture(file).catch(() => file) : file;
}
