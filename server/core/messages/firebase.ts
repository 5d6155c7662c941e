import { sign } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { timeToLive, type PushMessage, type PushSender } from './push.ts';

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
    try {
      const response = await fetch(address, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${await accessToken()}` },
        body: JSON.stringify({ message: { token: app_token, ...payloadOf(message) } }),
        signal: AbortSignal.timeout(timeout),
      });
      if (response.status === 401) access = undefined;
      return { status: response.status, ...refusalIn(await response.text()) };
    } catch (error) {
      access = undefined;
      const { message: reason, cause } = error as Error & { cause?: { code?: string } };
      return { status: 0, reason: cause?.code ?? reason, isUnknown: false };
    }
  }

  return async (app_token, message) => {
    let response = await trySending(app_token, message);
    for (let tries = 1; tries < 4 && !finalStatuses.includes(response.status); tries++) {
      await wait(pause * 1000 * 2 ** (tries - 1));
      response = await trySending(app_token, message);
    }
    const { status, reason, isUnknown } = response;
    if (status === 200) return true;
    // The operator finds the phone's owner by the membership. Neither its token nor the text belongs in a log.
    console.error(
      `Membership ${message.user_id} got no push of type ${message.type} on a phone: ${reason || `status ${status}`}`,
    );
    return isUnknown ? false : undefined;
  };
}

/** Another try would end alike. */
const finalStatuses = [200, 400, 403, 404];

type FirebaseError = {
  status?: string;
  message?: string;
  details?: { errorCode?: string; fieldViolations?: { field?: string }[] }[];
};

/**
 * Why Firebase has refused a message, and whether that is because it does not know the phone. A bare status could come
 * from a proxy, and a message that is wrong in itself is refused for everybody: either would make us forget every phone.
 */
function refusalIn(body: string) {
  const { status = '', message = '', details = [] } = errorIn(body);
  const reason = details.find(({ errorCode }) => errorCode)?.errorCode ?? status;
  const isTokenWrong =
    /registration token/.test(message) ||
    details.some(({ fieldViolations }) => fieldViolations?.some(({ field }) => field === 'message.token'));
  return { reason, isUnknown: reason === 'UNREGISTERED' || (reason === 'INVALID_ARGUMENT' && isTokenWrong) };
}

function errorIn(body: string): FirebaseError {
  try {
    return JSON.parse(body).error ?? {};
  } catch {
    return {};
  }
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
