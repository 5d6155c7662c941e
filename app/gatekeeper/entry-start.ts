import {
  visitorType,
  visitPurpose,
  type EntryUnit,
  type VisitorEntry,
  type VisitorEntryMode,
  type VisitorHost,
} from '../../protocol/gatekeeper/entries.ts';
import { assign_empty, fullName } from '../../protocol/values.ts';

/** The staff member, pass or card holder that an entry begins with. Keys that are not named here travel along. */
type Starter = Pick<VisitorEntry, 'name' | 'contact' | 'type_id' | 'purpose_id' | 'flat_number'> & {
  id?: number;
  first_name?: string;
  last_name?: string;
  image?: string;
  address?: string | null;
  total_person?: string | number | null;
};

export type EntryParams = {
  page?: VisitorEntryMode;
  data?: Starter;
  unit?: EntryUnit;
  member_detail?: VisitorHost;
  /** Called when the screen closes, so that the scanner reads the next code. */
  refresh_scanner?: () => void;
};

export type Entry = VisitorEntry & { image?: string };

const forUnit = ({ unit }: EntryParams) => ({ total_person: '1', unit_id: unit?.id, flat_number: unit?.show_number });
const onPass = (pass: Starter) => ({
  gate_pass: 1,
  gate_pass_id: pass.id,
  address: assign_empty(pass.address),
  total_person: assign_empty(pass.total_person),
});

/** The keys that each mode sets on the starting record. */
const modes: Record<VisitorEntryMode, (data: Starter, params: EntryParams) => object> = {
  new_visitor: (_, params) => forUnit(params),
  search_member: (_, { member_detail: host }) => ({
    total_person: '1',
    unit_id: host?.unit_id,
    flat_number: host?.flat_number,
  }),
  staff: staff => ({
    total_person: '1',
    name: fullName(staff),
    purpose: 'socity work',
    unit_id: 0,
    type_id: visitorType.staff,
    purpose_id: visitPurpose.societyWork,
    show_number: 0,
    is_staff: 1,
    staff_id: staff.id,
  }),
  unit_gate_pass_validate: onPass,
  society_gate_pass_validate: onPass,
  ID_card_validate: (holder, params) => ({ ...forUnit(params), user_id: holder.id, name: fullName(holder) }),
  society_visitor: () => ({ total_person: '1', flat_number: '', unit_id: 0 }),
};

/** The record that the entry form opens with. */
export function startOfEntry(params: EntryParams): Entry {
  const { page, data = {} } = params;
  if (!page) return { name: '', contact: '', address: '', purpose_id: 0 };
  return { ...data, page, ...modes[page](data, params) } as Entry;
}

export type VehicleRow = { number: string; type_id?: number };

/** The fields for the complete rows, or what is missing in the first row that is half filled. */
export function vehicleFields(rows: readonly VehicleRow[]) {
  for (const [at, { number, type_id }] of rows.entries()) {
    if (type_id && !number.trim()) return `Enter number for vehicle ${at + 1}`;
    if (!type_id && number.trim()) return `Select type for vehicle ${at + 1}`;
  }
  const complete = rows.filter(({ type_id }) => type_id);
  return {
    'vehicle_numbers[]': complete.map(({ number }) => number),
    'vehicle_type_id[]': complete.map(({ type_id }) => type_id),
  };
}
