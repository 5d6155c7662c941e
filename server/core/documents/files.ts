import { randomBytes } from 'node:crypto';
import type { Database } from '../database/database.ts';
import { table, types } from '../database/schema.ts';
import { Refusal } from '../refusal.ts';

export const [kB, MB] = [1024, 1024 * 1024];

/** Uploads are stored in the database, so that a file and the record that names it are saved together or not at all. */
export const Files = table('files', { path: types.key, type: types.text, content: types.blob });

const kinds = [
  { type: 'image/jpeg', extension: 'jpg', signature: [0xff, 0xd8, 0xff] },
  { type: 'image/png', extension: 'png', signature: [0x89, 0x50, 0x4e, 0x47] },
  { type: 'image/gif', extension: 'gif', signature: [0x47, 0x49, 0x46, 0x38] },
  { type: 'image/webp', extension: 'webp', signature: [0x52, 0x49, 0x46, 0x46] },
  { type: 'application/pdf', extension: 'pdf', signature: [0x25, 0x50, 0x44, 0x46] },
  // Office files, old and new.
  {
    type: 'application/octet-stream',
    extension: 'zip',
    signature: [0x50, 0x4b, 0x03, 0x04],
    extensions: ['xlsx', 'docx', 'pptx', 'ods', 'odt', 'odp'],
  },
  {
    type: 'application/octet-stream',
    extension: 'bin',
    signature: [0xd0, 0xcf, 0x11, 0xe0],
    extensions: ['xls', 'doc', 'ppt'],
  },
];

/** Plain text has no signature. It is never served as a page, whatever it holds. */
const csv: (typeof kinds)[number] = { type: 'text/csv', extension: 'csv', signature: [] };
const isCsv = ({ name, bytes }: UploadedFile) => /\.csv$/i.test(name) && !bytes.includes(0);

/** The folders of uploads, as the picture addresses of the protocol name them. */
export type Folder = `/uploads/${string}/` | `/storage/${string}`;

/**
 * Stores an uploaded file under a name that can't be guessed and returns that name. Its type is detected from its
 * content; the name that the client gave decides only the extension of an office file.
 */
export function storeFile(
  db: Database,
  folder: Folder,
  upload: unknown,
  only: 'pictures' | 'documents' = 'pictures',
): string {
  if (!(upload instanceof UploadedFile)) return '';
  if (/[\\/]/.test(upload.name)) throw new Refusal("A file's name must not be a path.");
  const content = upload.bytes;
  if (!content.length) throw new Refusal('This file is empty.');
  const signed = kinds.find(({ signature }) => signature.every((byte, at) => content[at] === byte));
  const kind = signed ?? (isCsv(upload) ? csv : undefined);
  if (!kind || (only === 'pictures' && !kind.type.startsWith('image/')))
    throw new Refusal(
      only === 'pictures'
        ? 'Please choose a picture.'
        : 'Files of this kind are not accepted. Please choose a JPEG, PNG, GIF or WebP picture, a PDF, or a Word, Excel or CSV file.',
    );
  const given = upload.name.split('.').pop()!.toLowerCase();
  const name = `${randomBytes(16).toString('hex')}.${kind.extensions?.includes(given) ? given : kind.extension}`;
  db.insert(Files, { path: folder + name, type: kind.type, content });
  return name;
}

/** A file as it came with a multipart body. */
export class UploadedFile {
  readonly name: string;
  readonly bytes: Uint8Array;
  constructor(name: string, bytes: Uint8Array) {
    this.name = name;
    this.bytes = bytes;
  }
}

export const findFile = (db: Database, path: string) => db.find(Files, { path });

/** Bytes that can be read part by part, whether they are in memory or not. */
export type Content = { length: number; subarray: (from: number, to: number) => Uint8Array };

/**
 * An upload whose bytes stay in the database until they are asked for. Thumbnails are requested under "thumbnail/";
 * nearly all pictures are shrunk before their upload, so the file itself will do.
 */
export function openUpload(db: Database, address: string): { type: string; content: Content } | undefined {
  const path = address.replace('/thumbnail/', '/');
  const found = db.one<{ type: string; length: number }>`
    select type, length(content) as length from files where path = ${path}`;
  if (!found) return undefined;
  function subarray(from: number, to: number) {
    const part = db.value<Uint8Array>`
      select substr(content, ${from + 1}, ${to - from}) from files where path = ${path}`;
    if (!part) throw new Error('The upload was deleted while it was sent.');
    return part;
  }
  return { type: found.type, content: { length: found.length, subarray } };
}

export const deleteFile = (db: Database, folder: Folder, name: string) =>
  name ? db.run`delete from files where path = ${folder + name}` : 0;
