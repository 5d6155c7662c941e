import { visitorType, visitPurpose } from '../../protocol/gatekeeper/entries.ts';
import type { Named } from '../../protocol/options.ts';
import { palette } from '../../protocol/palette.ts';
import { choice, id } from '../core/requests/read.ts';

// The lists of the entry form and of gate passes. Stored records refer to the ids, so an entry is never removed.

export const visitorTypes = [
  { id: 131, name: 'Guest', box_bg_color: palette.blue },
  { id: 132, name: 'Delivery', box_bg_color: palette.amber },
  { id: 133, name: 'Cab', box_bg_color: palette.purple },
  { id: 134, name: 'Technician', box_bg_color: palette.teal },
  { id: visitorType.dailyHelper, name: 'Daily Helper', box_bg_color: '#A8326E' },
  { id: visitorType.staff, name: 'Staff', box_bg_color: palette.dark },
  { id: 135, name: 'Other', box_bg_color: palette.grey },
];
/** An entry without a type counts as "Other". */
export const visitorTypeOf = (id: number) => visitorTypes.find(type => type.id === id) ?? visitorTypes.at(-1)!;

export const purposes = [
  { id: 151, name: 'Personal visit' },
  { id: 152, name: 'Delivery' },
  { id: 153, name: 'Pick-up or drop' },
  { id: 154, name: 'Repair or service' },
  { id: visitPurpose.householdWork, name: 'Household work' },
  { id: 157, name: 'Party or function' },
  { id: 158, name: 'Moving in or out' },
  { id: visitPurpose.societyWork, name: 'Society work' },
  { id: 160, name: 'Other' },
];

/** Why a guard decided in the host's place. */
export const reasons = [
  { id: 1, name: 'Host agreed by phone' },
  { id: 2, name: 'Known visitor' },
  { id: 3, name: 'Host refused by phone' },
  { id: 4, name: 'Host not reachable' },
  { id: 5, name: 'Visitor left' },
  { id: 6, name: 'Other' },
];

export const nameIn = (list: readonly Named[], id: number) => list.find(entry => entry.id === id)?.name ?? '';

/** The posted id of a list's entry, or 0 where none was chosen. */
export const optionOf = (list: readonly Named[], posted: unknown, label: string) =>
  id(posted) && choice(posted, list, label);
