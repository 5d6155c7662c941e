import { fetchFile } from './download.ts';
import type { SharedFile, SharedText } from './files.ts';
import { whatsAppLink } from './links.ts';
import { fileName } from './names.ts';
import { copyText, openLink } from './phone.ts';

const pdf = 'application/pdf';

/** Downloads a PDF under `name`. */
export async function saveDownload(url: string, name: string): Promise<'saved' | 'blocked'> {
  save(new File([await fetchFile(url)], fileName(name, pdf), { type: pdf }));
  return 'saved';
}

export async function shareText({ title, message }: SharedText): Promise<'shared' | 'copied'> {
  if (await share({ title, text: message })) return 'shared';
  await copyText(message);
  return 'copied';
}

/** Where the browser can't share files, it saves the file and copies the text that goes with it. */
export async function shareFile({ title, message, url, mime }: SharedFile): Promise<'shared' | 'copied'> {
  const file = new File([await fetchFile(url)], fileName(title, mime), { type: mime });
  if (await share({ title, text: message, files: [file] })) return 'shared';
  save(file);
  await copyText(message);
  return 'copied';
}

export const shareToWhatsApp = (message: string, number: string) => openLink(whatsAppLink(message, number, 'web'));

/** False when the browser has no way to share this. Closing the share sheet is an answer too. */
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
