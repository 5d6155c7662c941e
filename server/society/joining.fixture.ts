import { SOCIETY_APP_CODE_SUBMIT_URL, SOCIETY_JOIN_REQUEST_URL } from '../../protocol/society/societies.ts';
import { Notifications } from '../core/messages/notify.ts';
import { Memberships } from '../core/society/records.ts';
import { access, type Allowance } from '../scenarios/access.ts';

/** Whoever has a society's code sees its grid and may ask for a unit. */
const withCode = (allowed: Allowance) => ({ otherSociety: allowed, otherWing: allowed, neighbour: allowed });

access('person', SOCIETY_APP_CODE_SUBMIT_URL, 'none', {
  ...withCode({ shows: ['app', 'wings', 'legend', 'user_id', 'rent_user_id'] }),
  sample: ({ society }) => ({ app_code: society.code }),
});
access('person', SOCIETY_JOIN_REQUEST_URL, 'none', {
  ...withCode({ shows: ['message', 'is_outdated'], changes: [Memberships, Notifications] }),
  sample: ({ society, emptyUnit }) => ({ app_code: society.code, id: emptyUnit.id }),
});
