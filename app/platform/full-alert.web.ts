import type { FullAlert } from './full-alert.ts';

let waiting: FullAlert[] = [];
const listeners = new Set<(waiting: FullAlert[]) => void>();

const without = ({ key }: Pick<FullAlert, 'key'>) => waiting.filter(alert => alert.key !== key);

function change(alerts: FullAlert[]) {
  waiting = alerts;
  for (const listener of listeners) listener(waiting);
}

/** A browser has no such notification: the app shows the alert itself. */
export const showAlert = async (alert: FullAlert) => change([...without(alert), alert]);
export const endAlert = async (alert: Pick<FullAlert, 'key'>) => change(without(alert));

/** Reports the waiting alerts, now and after each change. Returns a function that unsubscribes. */
export function onAlerts(listener: (waiting: FullAlert[]) => void): () => void {
  listeners.add(listener);
  listener(waiting);
  return () => void listeners.delete(listener);
}

/** In a browser an alert can be answered only inside the app. */
export const onAnswer = (_handler: (alert: FullAlert, event: string) => Promise<void>) => {};
