import { ANNOUNCEMENT_ALERT_ANSWER_URL, ANNOUNCEMENT_ALERT_URL } from '../../protocol/community/announcements.ts';
import { access } from '../scenarios/access.ts';

access('person', ANNOUNCEMENT_ALERT_URL, 'none');
access('person', ANNOUNCEMENT_ALERT_ANSWER_URL, 'none');
