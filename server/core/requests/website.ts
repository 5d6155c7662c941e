import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pdf } from '../documents/documents.ts';
import { readShared } from './shared-files.ts';

const manualName = 'admin.pdf';

/** The name of the page or manual that a normalized path asks for, if it asks for one. */
export function publishedAt(path: string) {
  if (path === `/${manualName}`) return manualName;
  const [isPage, name = 'about-us', ending = '.html'] = /^\/website(?:\/([\w-]+)(\.\w+)?)?\/?$/.exec(path) ?? [];
  return isPage && name + ending;
}

/** The source is plain paragraphs under headings that begin with "# "; other Markdown would be printed as it stands. */
async function writeManual() {
  const source = await readFile(join(import.meta.dirname, '../../manual.md'), 'utf8');
  const [introduction, ...chapters] = source.split(/^# (.*)$/m).map(part => part.trim());
  const body = chapters.flatMap((title, at) => (at % 2 ? [] : { title, text: chapters[at + 1] }));
  return pdf({
    society: { name: 'Orvella', address: 'The app for your housing society' },
    title: "The Committee's Manual",
    body: [{ text: introduction }, ...body],
  });
}

/** Kept, because anybody may ask for it without a login. */
let manual: Promise<Uint8Array> | undefined;

function readManual() {
  const writing = (manual ??= writeManual());
  writing.catch(() => (manual = undefined));
  return writing;
}

/** The operator's file of this name, or else ours: the manual, or a file from `server/website/`. */
export async function readPublished(name: string, ownFolder?: string) {
  const read = (folder: string) => readShared(join(folder, name)).catch(() => undefined);
  const own = ownFolder && (await read(ownFolder));
  if (own) return own;
  return name === manualName ? readManual() : read(join(import.meta.dirname, '../../website'));
}
