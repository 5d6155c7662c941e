import type { MenuResponse } from '../shell/dashboards.ts';
import { download, post, type ApiResponse, type DataResponse } from '../endpoint.ts';
import type { AlertAnswer, AlertItem } from '../push.ts';
import { api_base_url, storage_base_url } from '../settings.ts';

/** The host's decision about a visitor at the gate. */
export const visitorStatus = { waiting: 1, approved: 2, rejected: 3 } as const;
export type Decision = typeof visitorStatus.approved | typeof visitorStatus.rejected;

/** A visitor as a full-screen alert shows them. */
export type VisitorAlert = AlertItem & {
  title: string;
  name: string;
  contact: string;
  image: string;
  flat_number: string;
  apartment_name: string;
  created_at: string;
  /** 1 when the host has to decide, 0 when they are only informed. */
  is_verify_unit: number;
  action_url: string;
};

export const VISITOR_DASHBOARD_URL = post<{}, MenuResponse>('visitor/dashboard', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const VISITOR_ST_URL = post('visitor/st');
export const VISITOR_LIST_URL = post('visitor/lists', { roles: ['admin', 'user', 'visitor'] });
export const VISITOR_PDF_DOWNLOAD_URL = download('visitor/download/pdf', ['token', 'start_date', 'end_date']);
export const VISITOR_DETAILS_URL = post('visitor/details', { roles: ['admin', 'user', 'visitor'] });
export const VISITOR_SETTINGS_GET_URL = post('visitor/settings', { roles: ['user'] });
export const VISITOR_SETTINGS_SAVE_URL = post('visitor/settings/save', { roles: ['user'] });

// The host's decision: from a screen, and from a push message, which is answered with the person's token.
export const VISITOR_STATUS_UPDATE_URL = post('visitor/status/update', { roles: ['admin', 'user', 'visitor'] });
export const VISITOR_FIREBASE_STATUS_UPDATE_URL = post<{ id: string; status: Decision; firebase: 1 }, ApiResponse>(
  'visitor/notification/status/update',
  { roles: ['user'], by: 'person' },
);

// The same decision from a full-screen alert.
export const VISITOR_ALERT_URL = post<AlertItem, DataResponse<VisitorAlert>>('visitor/alert', {
  roles: ['user'],
  by: 'person',
});
export const VISITOR_ALERT_ANSWER_URL = post<AlertAnswer, ApiResponse>('visitor/alert/answer', {
  roles: ['user'],
  by: 'person',
});

/** A picture's stored name is appended directly, without a slash. */
export const VISITOR_IMAGE_URL = storage_base_url;
export const VISITOR_VEHICLE_IMAGE_URL = `${api_base_url}/uploads/visitor/vehicle/`;
