import type { FullAlert } from './full-alert.ts';

let waiting: FullAlert[] = [];
const listeners = new Set<(waiting: FullAlert[]) => void>();

const without = ({ key }: FullAlert) => waiting.filter(alert => alert.key !== key);

function change(alerts: FullAlert[]) {
  waiting = alerts;
  for (const listener of listeners) listener(waiting);
}

/** The app itself shows it, as soon as somebody looks. */
export const showAlert = async (alert: FullAlert) => change([...without(alert), alert]);
export const endAlert = async (alert: FullAlert) => change(without(alert));

/** Tells which alerts wait, now and after every change, until the returned function is called. */
export function onAlerts(listener: (waiting: FullAlert[]) => void): () => void {
  listeners.add(listener);
  listener(waiting);
  return () => void listeners.delete(listener);
}

/** A browser has no answers outside of the app. */
export const onAnswer = (_handler: (alert: FullAlert, event: string) => Promise<void>) => {};
