import { readFile, stat } from 'node:fs/promises';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

/** Pictures are compressed already. */
export const isWorthZipping = (path: string) => /\.(js|css|ttf|wasm)$/.test(path);

const kept = new Map<string, { changed: number; content: Promise<Buffer> }>();

/**
 * A file that anybody may ask for. It is read and compressed once, until it changes, and all share the same bytes: on the
 * day of a release thousands of phones may be reading the app slowly.
 */
export async function readShared(file: string, zipped = false): Promise<Buffer> {
  const { mtimeMs: changed } = await stat(file);
  const key = `${file} ${zipped}`;
  const known = kept.get(key);
  if (known?.changed === changed) return known.content;
  const content = zipped ? readFile(file).then(promisify(gzip)) : readFile(file);
  kept.set(key, { changed, content });
  return content.catch(error => {
    kept.delete(key);
    throw error;
  });
}
