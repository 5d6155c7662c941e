import { openSettings } from '../../platform/phone.ts';

type Alert = {
  title: string;
  message: string;
  /** In the order in which they are shown. */
  buttons: string[];
  /** The back key or a tap outside closes it without pressing a button. */
  cancelable?: boolean;
};

export type QueuedAlert = Alert & { id: number; close: (button?: string) => void };

/** Alerts are shown one at a time, in the order in which they came. */
let queue: QueuedAlert[] = [];
let lastId = 0;
let toast = '';
const listeners = new Set<() => void>();
export const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};
const changed = () => listeners.forEach(listener => listener());

/** Shows an alert and returns the button that was pressed, or nothing when it was closed without one. */
export const showMessage = (alert: Alert) =>
  new Promise<string | undefined>(resolve => {
    const shown: QueuedAlert = {
      ...alert,
      id: ++lastId,
      close(button) {
        queue = queue.filter(other => other !== shown);
        changed();
        resolve(button);
      },
    };
    queue = [...queue, shown];
    changed();
  });

export const inform = (title: string, message: string) => showMessage({ title, message, buttons: ['OK'] });

export const confirm = async (title: string, question: string) =>
  (await showMessage({ title, message: question, buttons: ['YES', 'NO'] })) === 'YES';

/** Closes the questions of a place that is left: their YES would count in the one that is entered. */
export const withdrawQuestions = () =>
  queue.filter(({ buttons }) => buttons.length > 1).forEach(({ close }) => close());

/** A short note at the bottom that goes away by itself. */
export function showToast(text: string) {
  toast = text;
  changed();
}

/** The alert to draw now, and the toast. */
export const firstAlert = () => queue[0];
export const currentToast = () => toast;

/** A permission that was refused for good can only be granted in the phone's settings. */
export async function sendToSettings(message: string) {
  await inform('Permission', message);
  await openSettings();
}
