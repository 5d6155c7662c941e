import { sign } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { timeToLive, type PushSender, type PushMessage } from './push.ts';

/** The fields that we need of a Firebase service account file. */
type ServiceAccount = { project_id: string; client_email: string; private_key: string; token_uri: string };

type Options = {
  host?: string;
  /** Seconds before the second try; each further one waits twice as long. */
  pause?: number;
};

const timeout = 10_000;

/** Brings push messages to phones through Firebase. */
export function openFirebase(account: ServiceAccount, { host, pause = 1 }: Options = {}): PushSender {
  const address = `${host ?? 'https://fcm.googleapis.com'}/v1/projects/${account.project_id}/messages:send`;
  let access: { token: Promise<string>; until: number } | undefined;

  function accessToken() {
    if (!access || access.until < Date.now())
      access = { token: fetchAccessToken(account), until: Date.now() + 50 * 60_000 };
    return access.token;
  }

  async function trySending(app_token: string, message: PushMessage) {
    const response = await fetch(address, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${await accessToken()}` },
      body: JSON.stringify({ message: { token: app_token, ...payloadOf(message) } }),
      signal: AbortSignal.timeout(timeout),
    });
    if (response.status === 401) access = undefined;
    // A bare 404 could come from a proxy, and would make us forget every phone.
    return (await response.text()).includes('UNREGISTERED') ? 'gone' : response.status;
  }

  return async (app_token, message) => {
    let response: unknown;
    for (let tries = 0; tries < 4; tries++) {
      if (tries) await wait(pause * 1000 * 2 ** (tries - 1));
      response = await trySending(app_token, message).catch(failure => {
        access = undefined;
        return failure;
      });
      if (response === 200) return true;
      if (response === 'gone') return false;
      if (response === 400 || response === 403 || response === 404) break;
    }
    console.error('A push message could not be sent:', response);
    return true;
  };
}

/** Exchanges a signed assertion for an access token that is valid for an hour. */
async function fetchAccessToken({ client_email, private_key, token_uri }: ServiceAccount): Promise<string> {
  const iat = Math.floor(Date.now() / 1000);
  const scope = 'https://www.googleapis.com/auth/firebase.messaging';
  const claims = { iss: client_email, scope, aud: token_uri, iat, exp: iat + 3600 };
  const unsigned = [{ alg: 'RS256', typ: 'JWT' }, claims]
    .map(part => Buffer.from(JSON.stringify(part)).toString('base64url'))
    .join('.');
  const signature = sign('RSA-SHA256', Buffer.from(unsigned), private_key).toString('base64url');
  const body = new URLSearchParams({
    grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer',
    assertion: `${unsigned}.${signature}`,
  });
  const response = await fetch(token_uri, { method: 'POST', body, signal: AbortSignal.timeout(timeout) });
  if (!response.ok) throw new Error(`Firebase refused the access token: ${response.status}`);
  return ((await response.json()) as { access_token: string }).access_token;
}

/**
 * Phones show an ordinary notification by themselves. A message with a `request_type` wakes the app, which fetches the
 * item and rings. iOS may not wake it, so there a notification is sent too, which the app's own then replaces. A message
 * without a title shows nothing, it only wakes the app.
 */
function payloadOf(whole: PushMessage) {
  const until = { 'apns-expiration': String(Math.floor(Date.now() / 1000) + timeToLive(whole)) };
  const android = { priority: 'high', ttl: `${timeToLive(whole)}s` };
  if (!whole.title) {
    const headers = { ...until, 'apns-push-type': 'background', 'apns-priority': '5' };
    return { data: whole, android, apns: { headers, payload: { aps: { 'content-available': 1 } } } };
  }
  // Firebase refuses a message of more than 4 kB, and the texts are in it twice.
  const data: PushMessage = { ...whole, title: truncate(whole.title, 100), message: truncate(whole.message, 300) };
  const notification = { title: data.title, body: data.message };
  if (!data.request_type)
    return { data, notification, android, apns: { headers: until, payload: { aps: { sound: 'default' } } } };
  const aps = { alert: notification, sound: 'default', 'content-available': 1, 'interruption-level': 'time-sensitive' };
  const collapse = { 'apns-collapse-id': `${data.request_type} ${data.apartment_id} ${data.id}` };
  return { data, android, apns: { headers: { ...until, ...collapse }, payload: { aps } } };
}

const truncate = (text: string, max: number) => (text.length > max ? `${text.slice(0, max).toWellFormed()}…` : text);
