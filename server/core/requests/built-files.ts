import { readFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

/** Pictures are compressed already. */
export const isWorthZipping = (path: string) => /\.(js|css|ttf|wasm)$/.test(path);

const zipped = new Map<string, Buffer>();

/** A file of the built browser app, whose name changes with its content. So it is compressed once, not for every phone. */
export async function readZipped(file: string) {
  if (!zipped.has(file)) zipped.set(file, await promisify(gzip)(await readFile(file)));
  return zipped.get(file)!;
}
