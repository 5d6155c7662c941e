import { pathFor, queryOf, type Download, type Role } from '../../../protocol/endpoint.ts';
import { api_base_url } from '../../../protocol/settings.ts';
import { check_not_empty } from '../../../protocol/values.ts';
import { openDownload, saveDownload, shareFile, shareText, shareToWhatsApp } from '../../platform/files';
import type { SharedText } from '../../platform/files.ts';
import { useRole } from '../theme/role.tsx';
import { sendToSettings, showToast } from './alerts.ts';
import { asFailure, showFailure } from './loading.ts';
import { tokenFor } from './session.ts';

type Filters<Key extends string> = { [Name in Exclude<Key, 'token'>]?: string | number };

/** The address of a download with the session's token and the given filters, to save, to share, or to show as a picture. */
export function useAddress<Key extends string>(download: Download<Key>) {
  const role = useRole();
  return (filters: Filters<Key> = {}) => addressOf(download, role, filters);
}

const addressOf = (download: Download, role: Role, filters: object) =>
  api_base_url + pathFor(download, role) + queryOf(download, { ...filters, token: tokenFor(download) ?? '' });

/** The entries of a `Menu` that download what `filters` select. A download that needs a key which they lack is a type error. */
export function useDownloadActions<Given extends Record<string, string | number | undefined>>(filters: Given) {
  const role = useRole();
  type Offered = Download<(keyof Given & string) | 'token'>;
  return {
    excel: (download: Offered, text = 'Download Excel') => ({
      text,
      icon: 'file-excel-o',
      onPress: () => showingFailure('Download', openDownload(addressOf(download, role, filters))),
    }),
    /** `name` is the file's, without its extension. */
    pdf: (download: Offered, name: string, text = 'Download PDF') => ({
      text,
      icon: 'file-pdf-o',
      onPress: () => DOWNLOAD_PDF(addressOf(download, role, filters), name),
    }),
  };
}

/** Opens a download in the browser, which saves it under the server's file name. */
export function useDownload<Key extends string>(download: Download<Key>) {
  const address = useAddress(download);
  return (filters?: Filters<Key>) => showingFailure('Download', openDownload(address(filters)));
}

/** Saves a PDF among the downloads; `name` is without its extension. */
export async function DOWNLOAD_PDF(url: string, name: string) {
  if ((await showingFailure(name, saveDownload(url, name))) === 'blocked')
    await sendToSettings('Please enable storage access.');
}

type ShareOptions = SharedText & {
  /** A file that goes with the text. */
  url?: string;
  /** The text goes to this mobile number instead of the share sheet. */
  whatsAppNumber?: string;
};

/** Hands a text, or a file of the type `mime` with it, to another app. */
export async function share_content({ url, whatsAppNumber, ...text }: ShareOptions, mime = 'image/png') {
  if (check_not_empty(whatsAppNumber)) return void (await shareToWhatsApp(text.message, whatsAppNumber!));
  const how = await showingFailure(text.title, url ? shareFile({ ...text, url, mime }) : shareText(text));
  if (how === 'copied') showToast('Copied. Paste it where you want to share it.');
}

const showingFailure = <Result>(title: string, work: Promise<Result>) =>
  work.catch(async failure => void (await showFailure(title, asFailure(failure))));
