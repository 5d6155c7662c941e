import { fetchFile } from './download.ts';
import { fileName } from './file-names.ts';
import type { SharedFile, SharedText } from './files.ts';
import { whatsAppLink } from './links.ts';
import { copyText, openLink } from './phone.ts';

const pdf = 'application/pdf';

/** Downloads a PDF under `name`. */
export async function saveDownload(url: string, name: string): Promise<'saved' | 'blocked'> {
  save(await fetchAs(url, name, pdf));
  return 'saved';
}

/** Fetched by the app rather than in a new tab, so that a refusal can be shown and the token stays out of the history. */
export const openDownload = async (url: string) => save(await fetchAs(url));

/** The name and the type default to those in the response. */
async function fetchAs(url: string, name?: string, type?: string) {
  const sent = await fetchFile(url);
  type ??= sent.type;
  return new File([sent.content], fileName(name ?? sent.name, type), { type });
}

export async function shareText({ title, message }: SharedText): Promise<'shared' | 'copied'> {
  if (await share({ title, text: message })) return 'shared';
  await copyText(message);
  return 'copied';
}

/** Where the browser can't share files, it saves the file and copies the text that goes with it. */
export async function shareFile({ title, message, url, mime }: SharedFile): Promise<'shared' | 'copied'> {
  const sample = new File([], fileName(title, mime), { type: mime });
  // Safari copies only at the press itself. After a download it refuses, and tells nobody.
  const isCopied = !navigator.canShare?.({ files: [sample] }) && (await copyText(message));
  const file = await fetchAs(url, title, mime);
  if (await share({ title, text: message, files: [file] })) return 'shared';
  save(file);
  if (!isCopied) await copyText(message);
  return 'copied';
}

export const shareToWhatsApp = (message: string, number: string) => openLink(whatsAppLink(message, number, 'web'));

/** Returns false when the browser can't share this. Closing the share sheet counts as shared. */
async function share(content: ShareData) {
  if (!navigator.canShare?.(content)) return false;
  return navigator.share(content).then(
    () => true,
    failure => failure.name === 'AbortError',
  );
}

function save(file: File) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
