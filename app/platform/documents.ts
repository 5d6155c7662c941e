import { getDocumentAsync } from 'expo-document-picker';
import type { Upload } from '../../protocol/endpoint.ts';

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

/** A file that the person chose, or null. */
export async function pickDocument(types = documentTypes): Promise<Upload | null> {
  const { assets } = await getDocumentAsync({ type: types });
  if (!assets?.length) return null;
  const [{ uri, name, mimeType = 'application/octet-stream' }] = assets;
  return { uri, name, type: mimeType };
}
