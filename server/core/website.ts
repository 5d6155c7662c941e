import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

/** The name of the page or manual that a normalized path asks for, if it asks for one. */
export function publishedAt(path: string) {
  if (path === '/admin.pdf') return 'admin.pdf';
  const [isPage, name = 'about-us', ending = '.html'] = /^\/website(?:\/([\w-]+)(\.\w+)?)?\/?$/.exec(path) ?? [];
  return isPage && name + ending;
}

/** The operator's file of this name, or else ours from `server/website/`. */
export async function readPublished(name: string, ownFolder?: string) {
  const read = (folder: string) => readFile(join(folder, name)).catch(() => undefined);
  return (ownFolder && (await read(ownFolder))) || read(join(import.meta.dirname, '../website'));
}
