import { assign_empty } from '../values.ts';

/** Groups visits by the day on which they were recorded, in the order of the given records. */
export function groupVisitorData<Visit extends { created_at: string }>(visits: readonly Visit[]) {
  const days = new Map<string, Visit[]>();
  for (const visit of visits) {
    const [day] = assign_empty(visit.created_at).split(' ');
    const sameDay = days.get(day);
    if (sameDay) sameDay.push(visit);
    else days.set(day, [visit]);
  }
  return [...days].map(([day, data]) => ({ day, data }));
}
