import type { ByUnit, Notice } from '../unit-status.ts';
import type { SentWing, UnitLegend } from '../units.ts';

/** The last tab of a grid in which the committee takes part. It lists people instead of units. */
export const committeeTab = { id: 'Custom', name: 'Committee' } as const;

/** What a resident's unit has replied through somebody else, who lives there or did. Missing once they reply themselves. */
export type UnitReply = {
  /** One of `meetingAnswer`, for an event too. */
  unit_replied?: number;
  /** 0: only whoever lives in the unit can change it, or the event is over. */
  may_reply?: number;
};

export type Participant = {
  first_name: string;
  last_name: string;
  country_code_1?: string;
  contact: string;
  image: string;
};

/** What the grids of announcements, meetings, polls and events have in common. */
export type StatusGrid = {
  wings: (SentWing | typeof committeeTab)[];
  legend: UnitLegend[];
  /** The tab that is shown first. */
  wing_id?: number | string;
  notifications: ByUnit<Notice>;
};
