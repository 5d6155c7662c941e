import {
  NOTIFICATION_LIST_URL,
  NOTIFICATION_NEW_COUNT_URL,
  SOCIETY_NOTIFICATION_LIST_URL,
} from '../../protocol/community/notifications.ts';
import { roles } from '../../protocol/endpoint.ts';
import { access } from '../scenarios/access.ts';

access(roles, NOTIFICATION_LIST_URL, 'none');
access('person', SOCIETY_NOTIFICATION_LIST_URL, 'none');
access(['admin', 'user'], NOTIFICATION_NEW_COUNT_URL, 'none');
