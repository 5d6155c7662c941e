import type { ByUnit, Notice } from '../unit-status.ts';
import type { SentWing, UnitLegend } from '../units.ts';

/** The last tab of a grid in which the committee takes part. It lists people instead of units. */
export const committeeTab = { id: 'Custom', name: 'Committee' } as const;

export type Participant = { first_name: string; last_name: string; contact: string; image: string };

/** What the grids of announcements, meetings, polls and events have in common. */
export type StatusGrid = {
  wings: (SentWing | typeof committeeTab)[];
  legend: UnitLegend[];
  /** The tab that is shown first. */
  wing_id?: number | string;
  notifications: ByUnit<Notice>;
};
