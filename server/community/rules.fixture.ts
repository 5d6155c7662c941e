import { RULE_DELETE_URL, RULE_LIST_URL, RULE_SAVE_URL } from '../../protocol/community/rules.ts';
import { Notifications } from '../core/messages/notify.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { Rules } from './rules.ts';

const rule = fixture('society', ({ db, society, tag }) => db.insert(Rules, { society_id: society.id, rules: tag }));

access('admin', RULE_LIST_URL, 153);
access('user', RULE_LIST_URL, 'none');
access('admin', RULE_SAVE_URL, 152, {
  sample: () => ({ rules: 'No horns.' }),
  otherWing: { changes: [Notifications] },
});
access('admin', RULE_SAVE_URL, 154, { sample: ({ get }) => ({ id: get(rule), rules: 'No horns.' }) });
access('admin', RULE_DELETE_URL, 155, { sample: ({ get }) => ({ id: get(rule) }) });
