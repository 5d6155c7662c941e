import { SESSION_CHECK_URL } from '../../protocol/account/login.ts';
import { SOCIETY_LISTS_URL, SOCIETY_MAKE_ACTIVE_URL } from '../../protocol/account/memberships.ts';
import { DEMO_DONE_URL } from '../../protocol/society/societies.ts';
import { Societies } from '../core/society/records.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { SponsorPictures } from './memberships.ts';

fixture('society', ({ db, society, tag }) => {
  db.update(Societies, society.id, { is_sponser: 1 });
  db.insert(SponsorPictures, { society_id: society.id, image: `${tag}.jpg` });
});

const size = { shows: ['total_wings', 'total_unit'] };

// These two check the session themselves.
access('anyone', SOCIETY_LISTS_URL, 'none');
access('anyone', SESSION_CHECK_URL, 'none');
access('person', SOCIETY_MAKE_ACTIVE_URL, 'none', {
  otherWing: size,
  neighbour: size,
  sample: ({ resident }) => ({ id: resident.id }),
});
access('person', SOCIETY_MAKE_ACTIVE_URL, 'none', {
  sample: ({ resident }) => ({ type: 'notification', user_id: resident.id }),
});
access(['admin', 'user'], DEMO_DONE_URL, 'none');
