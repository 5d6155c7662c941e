import { DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { WORKER_SERVICE_LIST_URL } from '../../protocol/staffapps/jobs.ts';
import { access } from '../scenarios/access.ts';

access(['worker', 'vendor'], WORKER_SERVICE_LIST_URL, 'none');
access(['worker', 'vendor'], DASHBOARD_URL, 'none');
