import { VISITOR_DASHBOARD_URL } from '../../protocol/security/visitors.ts';
import { DASHBOARD_URL, INTERACTION_DASHBOARD_URL, MYBUILDING_DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { access } from '../scenarios/access.ts';

access(['admin', 'user'], DASHBOARD_URL, 'none');
access('user', INTERACTION_DASHBOARD_URL, 'none');
access('user', MYBUILDING_DASHBOARD_URL, 'none');
access(['admin', 'user'], VISITOR_DASHBOARD_URL, 'none');
