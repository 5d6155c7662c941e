import { ADMIN_OVERVIEW_URL } from '../../protocol/shell/dashboards.ts';
import { access } from '../scenarios/access.ts';

const totals = { shows: ['registered_count', 'total_population', 'adult_total', 'child_total', 'vehicle'] };

access('admin', ADMIN_OVERVIEW_URL, 'none', { otherWing: totals });
access('user', ADMIN_OVERVIEW_URL, 18, { neighbour: totals });
