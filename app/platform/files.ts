import { Directory, File, Paths } from 'expo-file-system';
import { PermissionsAndroid, Platform } from 'react-native';
import Share from 'react-native-share';
import { system } from './device.ts';
import { fetchFile } from './download.ts';
import { fileName } from './file-names.ts';
import { whatsAppLink } from './links.ts';
import { openApp, openLink } from './phone.ts';

export type SharedText = { title: string; message: string; subject?: string };
export type SharedFile = SharedText & { url: string; mime: string };

const pdf = 'application/pdf';

/**
 * Saves a PDF under `name` in the phone's downloads and opens it. Returns 'blocked' when the storage permission,
 * which Android needs up to version 9, was denied.
 */
export async function saveDownload(url: string, name: string): Promise<'saved' | 'blocked'> {
  if (!(await mayStore())) return 'blocked';
  const file = await fetchToCache(url, name, pdf);
  const saved = Platform.OS === 'ios' || addToDownloads(file);
  // If it could not be saved or has no viewer, the share sheet offers the apps that can open it.
  await (saved ? file.preview() : Promise.reject()).catch(() => share({ url: file.uri, type: pdf }));
  return 'saved';
}

export const openDownload = async (url: string) => void (await openLink(url));

const mayStore = async () =>
  Platform.OS !== 'android' ||
  Platform.Version >= 29 ||
  (await PermissionsAndroid.request('android.permission.WRITE_EXTERNAL_STORAGE')) === 'granted';

async function fetchToCache(url: string, name: string, type: string): Promise<File> {
  const { content } = await fetchFile(url);
  const file = new File(Paths.cache, fileName(name, type));
  await file.write(content);
  return file;
}

/** Adds a file to Android's shared downloads, numbered if its name is taken. Returns false if Android refuses. */
function addToDownloads(file: File): boolean {
  try {
    const folder = new Directory('file:///sdcard/Download').createDirectory('Orvella');
    let { name } = file;
    for (let copy = 2; new File(folder, name).exists; copy++) name = file.name.replace(/\.pdf$/, ` (${copy}).pdf`);
    folder.createFile(name, pdf).writeSync(file.bytesSync());
    return true;
  } catch {
    return false;
  }
}

export async function shareText(text: SharedText): Promise<'shared' | 'copied'> {
  await share(text);
  return 'shared';
}

/** The file stays in the cache, which the phone clears: the app that was chosen may still be reading it. */
export async function shareFile({ url, mime, ...text }: SharedFile): Promise<'shared' | 'copied'> {
  const file = await fetchToCache(url, text.title, mime);
  await share({ ...text, url: file.uri, type: mime });
  return 'shared';
}

/** Closing the share sheet is not an error. */
const share = (content: Parameters<typeof Share.open>[0]) => Share.open({ ...content, failOnCancel: false });

/** False when the phone has no WhatsApp. */
export const shareToWhatsApp = (message: string, number: string) => openApp(whatsAppLink(message, number, system));
