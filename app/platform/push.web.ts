import { browserToken, PUSH_STREAM, type PushMessage } from '../../protocol/push.ts';
import { api_base_url } from '../../protocol/settings.ts';
import { newKey } from '../common/requests/keys.ts';
import { load } from './key-value.web.ts';
import { onChange, openStorage, read, write } from './storage.ts';

type Listener = (message: PushMessage) => void;
const listeners = new Set<Listener>();
let handler: Listener | undefined;
let opener: Listener | undefined;

/** Made once for each browser. The server addresses the messages of a session to it. */
export async function pushToken(): Promise<string> {
  await openStorage();
  const stored = read('app_token');
  if (stored) return stored;
  const token = browserToken + newKey();
  void write({ app_token: token });
  return token;
}

/** A browser's token does not change while the app is open. */
export const onPushTokenChange = (_listener: (token: string) => void) => () => {};

/** Reports messages whose notification is clicked. Returns a function that unsubscribes. */
export function onOpening(listener: Listener): () => void {
  opener = listener;
  return () => {
    if (opener === listener) opener = undefined;
  };
}

/** Reports messages that arrive while the app is open. Returns a function that unsubscribes. */
export function onMessage(listener: Listener): () => void {
  listeners.add(listener);
  if (!connection) takeOver();
  return () => void listeners.delete(listener);
}

/** A hidden tab misses no message. */
export const onReturn = (_listener: () => void) => () => {};

/** Handles messages with a `request_type` that arrive while the tab is hidden. */
export const onBackgroundMessage = (listener: (message: PushMessage) => Promise<void>) => void (handler = listener);

export async function askPermission(): Promise<void> {
  if (globalThis.Notification?.permission === 'default') await Notification.requestPermission();
}

function arrive(message: PushMessage) {
  if (document.hidden && message.title) showNotification(message);
  if (document.hidden && message.request_type) handler?.(message);
  else for (const listener of listeners) listener(message);
}

function showNotification(message: PushMessage) {
  if (globalThis.Notification?.permission !== 'granted') return;
  try {
    const notice = new Notification(message.title, { body: message.message, tag: message.message_id });
    notice.onclick = () => {
      window.focus();
      notice.close();
      // A message with a `request_type` is already shown as a full-screen alert.
      if (!message.request_type) opener?.(message);
    };
  } catch {
    // Browsers on phones grant the permission but don't support this constructor.
  }
}

/** Only the tab that was in front last keeps a connection. */
let tabs: BroadcastChannel | undefined;
let connection: AbortController | undefined;
let lastTakeOver = 0;
try {
  tabs = new BroadcastChannel('pushes');
  // A tab that the phone had frozen hears of the others only once it is back in front itself.
  tabs.onmessage = ({ data }) => data > lastTakeOver && connection?.abort();
} catch {
  // Firefox refuses it where nothing may be stored. There no two tabs share a session.
}
document.addEventListener('visibilitychange', takeOver);
addEventListener('online', takeOver);
// Windows side by side are all visible.
addEventListener('focus', () => connection?.signal.aborted && takeOver());

/** A stream belongs to one session, so it starts anew at each login and ends at the logout. */
const sessionToken = () => read('primary_token');
let listeningAs: string | null = null;
onChange(() => {
  if (sessionToken() === listeningAs) return;
  listeningAs = sessionToken();
  connection?.abort();
  takeOver();
});

/** Reconnects even if this tab is connected: after the computer has slept, the connection may be dead unnoticed. */
function takeOver() {
  if (document.hidden || !listeners.size || !sessionToken()) return;
  connection?.abort();
  lastTakeOver = Date.now();
  tabs?.postMessage(lastTakeOver);
  connection = new AbortController();
  void listen(connection.signal);
}

/** Stays connected, with longer and longer pauses while that fails. */
async function listen(signal: AbortSignal) {
  for (let pause = 1; !signal.aborted; pause = Math.min(2 * pause, 60)) {
    try {
      for await (const line of lines(signal)) {
        pause = 1;
        if (!line) continue;
        const message: PushMessage = JSON.parse(line);
        void write({ last_push: message.message_id });
        arrive(message);
      }
    } catch {
      // The loop reconnects.
    }
    await new Promise(resolve => setTimeout(resolve, pause * (500 + 500 * Math.random())));
  }
}

/** The lines of the server's stream. A connection that has been silent for too long counts as lost. */
async function* lines(signal: AbortSignal) {
  // Another tab may have received newer messages.
  const after = new Map(await load()).get('last_push') ?? read('last_push');
  const { body, headers } = await fetch(api_base_url + PUSH_STREAM, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ token: sessionToken(), after }),
    signal,
  });
  // A proxy may send a page of its own.
  if (!headers.get('Content-Type')?.includes('ndjson')) return;
  const reader = body!.pipeThrough(new TextDecoderStream()).getReader();
  for (let text = ''; ;) {
    const timer = setTimeout(() => reader.cancel(), 90_000);
    const { done, value } = await reader.read().finally(() => clearTimeout(timer));
    if (done) return;
    const parts = (text + value).split('\n');
    text = parts.pop()!;
    yield* parts;
  }
}
