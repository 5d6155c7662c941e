import type { Versioned } from './endpoint.ts';
import { assign_empty, same, withNumbers } from './values.ts';

/** The stored status of a unit. Only a rented one takes a tenant beside its owner. */
export const unitStatus = { noUnit: 0, owner: 1, unsold: 2, rented: 3, closed: 4 } as const;

/** How the units of a wing are numbered: the values of `number_format`. */
export const numberFormat = {
  byFloor: 1,
  running: 2,
  groundThenByFloor: 3,
  groundThenRunning: 4,
  byColumn: 5,
} as const;

/** A flat, house or shop: one cell of a wing's grid. It has an id once the server has stored it. */
export type Unit = {
  id?: number;
  number?: number | string;
  /** From 1, the lowest floor. */
  floor: number;
  /** One of `unitStatus`; another server's legend may name more. */
  status: number;
};

export type Wing = Versioned & {
  /** "Custom" stands for the committee, which has a tab but no units. */
  id: number | 'Custom';
  name: string;
  /** 0: not laid out yet. */
  total_floor: number;
  max_unit_per_floor: number;
  number_format: number;
  /** By floor from the lowest, then by position from the left. */
  floor_info: Unit[][];
  is_setup: number;
  /** 1: may be set up again. */
  is_reset?: number;
  /** 0: the units are numbered by `number_format`; otherwise their numbers were given by hand. */
  is_custom?: number;
};

/** As a server sends it: the grid as lists or as their JSON text. `readWing` normalises it. */
export type SentWing = Omit<Wing, 'floor_info'> & { floor_info: Unit[][] | string };

export type UnitLegend = { id: number; name: string; box_bg_color: string; box_depth_color: string };

/** How a unit is named everywhere: "A 101". */
export const unitName = (wing: Pick<Wing, 'name'>, unit: Pick<Unit, 'number'>) =>
  `${wing.name} ${assign_empty(unit.number)}`;

/**
 * Normalises a wing from a server or a form, where numbers may be texts and `floor_info` may be JSON text or have gaps.
 * The result has real numbers and a unit for each position of each floor.
 */
export function readWing(sent: { [Key in keyof Wing]?: unknown }): Wing {
  const wing = withNumbers(sent, ['id', 'number_format', 'is_setup', 'is_reset', 'is_custom']) as Wing;
  const total_floor = Number(sent.total_floor) || 0;
  const max_unit_per_floor = Number(sent.max_unit_per_floor) || 0;
  const stored = typeof sent.floor_info === 'string' ? JSON.parse(sent.floor_info || '[]') : sent.floor_info;
  const unit = (floor: number, position: number): Unit =>
    withNumbers({ status: unitStatus.owner, ...stored?.[floor]?.[position], floor: floor + 1 }, ['id', 'status']);
  const floor_info = list(total_floor, floor => list(max_unit_per_floor, position => unit(floor, position)));
  return { ...wing, total_floor, max_unit_per_floor, floor_info };
}

const list = <Item>(length: number, item: (index: number) => Item) => Array.from({ length }, (_, index) => item(index));

type Numbering = (floor: number, position: number, counter: number) => number | string;

const byFloor: Numbering = (floor, position) => 100 * (floor + 1) + position + 1;
const running: Numbering = (_floor, _position, counter) => counter + 1;
const groundFloor =
  (above: Numbering): Numbering =>
  (floor, position, counter) =>
    floor === 0 ? `G${position + 1}` : above(floor - 1, position, counter);

const numberings: Record<number, Numbering> = {
  [numberFormat.byFloor]: byFloor,
  [numberFormat.running]: running,
  [numberFormat.groundThenByFloor]: groundFloor(byFloor),
  [numberFormat.groundThenRunning]: groundFloor(running),
  [numberFormat.byColumn]: (floor, position) => floor + 1 + 100 * (position + 1),
};

/** The number of one unit; `counter` is the last running number before it. */
const get_unit_counter = (format: number, floor: number, position: number, counter: number) =>
  numberings[format]?.(floor, position, counter);

/**
 * Numbers the units of a wing by its format, unless they were numbered by hand. Buildings count from the top floor
 * down. Rows of houses and commercial wings know only two formats and count from the lowest floor up; a commercial
 * wing has no numbers by hand.
 */
export function numberUnits(wing: Wing, kind: 'building' | 'row' | 'commercial'): Wing {
  if (kind !== 'commercial' && wing.is_custom !== 0) return wing;
  const format =
    kind === 'building' || wing.number_format === numberFormat.byFloor ? wing.number_format : numberFormat.running;
  const floor_info = [...wing.floor_info];
  const order = [...floor_info.keys()];
  if (kind === 'building') order.reverse();
  let counter = 0;
  for (const floor of order)
    floor_info[floor] = floor_info[floor].map((unit, position) => {
      const number = get_unit_counter(format, floor, position, counter) ?? unit.number;
      if (typeof number === 'number') counter = number;
      return { ...unit, number };
    });
  return { ...wing, floor_info };
}

/** The wing with another status for one unit. */
export const withStatus = (wing: Wing, floor: number, position: number, status: number): Wing => ({
  ...wing,
  floor_info: wing.floor_info.map((units, index) =>
    index === floor ? units.map((unit, at) => (at === position ? { ...unit, status } : unit)) : units,
  ),
});

/** A tap in the set-up of a wing leads from one status of the legend to the next, and from the last to the first. */
export const nextStatus = (status: number, legend: readonly UnitLegend[]) =>
  status < legend.length ? status + 1 : unitStatus.owner;

/** The unit's name, its status before the first change, its status now. */
type UnitStatusChange = [unit: string, before: string, after: string];
/** By unit id, in ascending order as an object keeps such keys. */
export type UnitStatusChanges = Record<number, UnitStatusChange>;

/**
 * The change list of a wing: `before` holds, by unit id, the status that each tapped unit had at first. The units are
 * named as they are called now, whatever was renamed or renumbered since the tap.
 */
export function changesOf(
  wing: Wing,
  before: Record<number, number>,
  legend: readonly UnitLegend[],
): UnitStatusChanges {
  const nameOf = (id: number) => legend.find(entry => same(entry.id, id))?.name ?? '';
  const tapped = wing.floor_info.flat().filter(({ id }) => id != null && id in before);
  return Object.fromEntries(
    tapped.map(unit => [unit.id, [unitName(wing, unit), nameOf(before[unit.id!]), nameOf(unit.status)]]),
  );
}
