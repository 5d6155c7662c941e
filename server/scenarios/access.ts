import type { Download, Endpoint, Role } from '../../protocol/endpoint.ts';
import type { Table } from '../core/database/schema.ts';
import type { HomeScope } from './fixtures.ts';

/**
 * Who may use which endpoint, as a feature's `x.fixture.ts` declares it. The sweeps hold the handlers against these
 * lines, so write permission ids as plain numbers and take nothing from the handler.
 */

/** Members of these roles, a signed-in person outside of any society, or anyone without a session. */
type Caller = Role | readonly Role[] | 'person' | 'anyone';

/** One id, several of which any is enough, or none. */
type Permission = number | readonly number[] | 'none';

/** What a caller may learn or change of another party. Nothing, unless it is named here. */
export type Allowance = {
  /** Keys of the response, each with all that lies below it. "document" is a download's text, "sent" texts and mails. */
  shows?: readonly string[];
  /** Keys that may be there with the empty text only. */
  blanks?: readonly string[];
  /** `Notifications` allows pushes too. */
  changes?: readonly Table[];
};
/**
 * `otherWing` holds for an admin who is limited to a wing, `neighbour` for residents, workers and vendors in any wing, and
 * `household` for a resident and the other people of the same unit: its tenant, and whoever has left it.
 */
export type Party = 'otherSociety' | 'otherWing' | 'neighbour' | 'household' | 'predecessor';

type Options<Body> = Partial<Record<Party, Allowance>> & {
  /**
   * A request that succeeds for the people of this home. Without one the sweeps guess a body, which may not get past
   * validation. An endpoint that does several things has a line for each.
   */
  sample?: (home: HomeScope) => { [Field in keyof Body]?: unknown };
  /** Permissions that the sample needs besides the line's own. */
  alsoNeeds?: readonly number[];
};

export type AccessLine = Options<Record<string, unknown>> & {
  caller: Role | 'person' | 'anyone';
  endpoint: Endpoint | Download;
  permission: Permission;
};
export const accessLines: AccessLine[] = [];

export function access<Body>(
  callers: Caller,
  endpoint: Endpoint<Body>,
  permission: Permission,
  options?: Options<Body>,
): void;
export function access<Key extends string>(
  callers: Caller,
  endpoint: Download<Key>,
  permission: Permission,
  options?: Options<Record<Key, unknown>>,
): void;
export function access(
  callers: Caller,
  endpoint: Endpoint | Download,
  permission: Permission,
  options?: Options<object>,
) {
  for (const caller of [callers].flat()) accessLines.push({ caller, endpoint, permission, ...options });
}
