import type { DataResponse } from '../../protocol/endpoint.ts';
import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { same } from '../../protocol/values.ts';
import { recordChange, recordNews } from '../common/requests/changes.ts';
import { newKey } from '../common/requests/keys.ts';
import { post, Refused, Unreachable } from '../common/requests/requests.ts';
import { endAlert, onAnswer, showAlert } from '../platform/full-alert';
import type { FullAlert } from '../platform/full-alert.ts';
import { call } from '../platform/phone.ts';
import { onBackgroundMessage } from '../platform/push';
import { openStorage, read } from '../platform/storage.ts';
import { alertKey, alertOf, ownAddress } from './alarms.ts';

// These also run without a screen: the phone wakes a closed app for a push or a notification's button.
onBackgroundMessage(async message => {
  recordNews();
  if (same(message.type, pushTypes.visitorSettled)) await endQuestion(message);
  else await ring(message);
});
onAnswer(async (alert, event) => {
  // An iPhone removes the notification as its button is pressed. Showing it again says that the answer did not arrive.
  await answerAlert(alert, event).catch(failure => (failure instanceof Unreachable ? showAlert(alert) : undefined));
});

/** Fetches the item that a push names and shows its alert. If the fetch fails, nothing is shown. */
export async function ring(message: PushMessage) {
  const { request_type, url, id, apartment_id } = message;
  if (!request_type) return;
  const response = await request(url, { id, apartment_id }).catch(() => undefined);
  if (response?.data) await showAlert(alertOf(message, response.data));
}

/** Ends the alert about a visitor once another phone of the household, or the guard, has decided. */
export const endQuestion = (settled: PushMessage) =>
  endAlert({ key: alertKey({ ...settled, request_type: 'gatekeeperrequest' }) });

/** Dials the contact, or posts the answer and ends the alert. If the server is unreachable the alert stays for another try. */
export async function answerAlert(alert: FullAlert, event: string): Promise<string | undefined> {
  if (event === 'call') return void (await call(alert.contact));
  const { id, apartment_id, action_url } = alert;
  try {
    const { message } = await request(action_url, { id, event, apartment_id }, newKey());
    await recordChange();
    await endAlert(alert);
    return message;
  } catch (failure) {
    if (!(failure instanceof Unreachable)) await endAlert(alert);
    throw failure;
  }
}

async function request(url: string, fields: Record<string, string>, key?: string) {
  const address = ownAddress(url);
  if (!address) throw new Refused({ message: 'This can only be answered in the app.' });
  await openStorage();
  return post<Partial<DataResponse<Record<string, unknown>>>>(
    address,
    'json',
    { ...fields, token: read('primary_token') },
    key,
  );
}
