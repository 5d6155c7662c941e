import type { Role } from '../../../protocol/endpoint.ts';

/** How many presses in a row close the app on a screen with nothing to go back to. */
export const pressesToExit: Record<Role, number> = { admin: 5, user: 4, visitor: 5, worker: 5, vendor: 5 };

/** The screen on which the back key was pressed last, how often in a row, and whether that closes the app. */
export type Presses = { key?: string; count: number; exit?: boolean };

export function pressed(before: Presses, key: string, role: Role): Presses {
  const count = before.key === key && !before.exit ? before.count + 1 : 1;
  return { key, count, exit: count === pressesToExit[role] };
}
