import { useState, useSyncExternalStore } from 'react';
import { serverDateTime, timeIn } from '../../../protocol/dates.ts';
import { onChange, read } from '../../platform/storage.ts';
import { parse, type MemberUser } from './session.ts';

const minuteOf = (moment: number) => Math.floor(moment / 60_000);
const unread = { member: null as string | null, format: serverDateTime, minute: -1, time: '' };
let newest = unread;

/** The time in the entered society, "YYYY-MM-DD HH:mm". It is computed once a minute, so a long list may ask for each row. */
export function now(): string {
  const member = read('user');
  if (newest.member !== member) newest = { ...unread, member, format: clockOf(member) };
  const minute = minuteOf(Date.now());
  if (newest.minute !== minute) newest = { ...newest, minute, time: newest.format(new Date()).slice(0, 16) };
  return newest.time;
}

/** Without a time zone from the server, or with one that the phone doesn't know, the phone's own counts. */
function clockOf(member: string | null) {
  const zone = parse<MemberUser>(member)?.time_zone;
  try {
    return zone ? timeIn(zone) : serverDateTime;
  } catch {
    return serverDateTime;
  }
}

/** The day in the entered society, which the server calls today. */
export const today = () => now().slice(0, 10);

function subscribe(listener: () => void) {
  const timer = setInterval(listener, 10_000);
  const stop = onChange(listener);
  return () => {
    clearInterval(timer);
    stop();
  };
}

/** The same for a component, which is drawn again after midnight. */
export const useToday = () => useSyncExternalStore(subscribe, today);

const lastDays = ['end_date', 'filter_date'] as const;
type Ending = { [Key in (typeof lastDays)[number]]?: string | null };

/** A period that ended today when it was chosen still ends today after midnight. */
export function useEndsToday<Values extends object>(values: Values & Ending, set: (change: Partial<Values>) => void) {
  const day = useToday();
  const [shownOn, setShownOn] = useState(day);
  if (shownOn === day) return;
  setShownOn(day);
  for (const key of lastDays) if (values[key] === shownOn) set({ [key]: day } as unknown as Partial<Values>);
}
