import { download, post, type ApiResponse, type DataResponse, type ListResponse, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { AlertAnswer, AlertItem } from '../push.ts';
import { api_base_url, storage_base_url } from '../settings.ts';
import type { MenuResponse } from '../shell/dashboards.ts';

/** The host's decision about a visitor at the gate. */
export const visitorStatus = { waiting: 1, approved: 2, rejected: 3 } as const;
export type Decision = typeof visitorStatus.approved | typeof visitorStatus.rejected;

/** Which entries a list asks for, and in a record whether the person is still inside. */
export const listMode = { inside: 1, all: 2 } as const;

export type VisitorVehicle = { number: string; icon: string; color: string };

/** One entry at the gate. */
export type Visitor = {
  id: number;
  name: string;
  contact: string;
  contact2?: string;
  image: string;
  /** Empty for staff and for work done for the society. */
  flat_number: string;
  type_id: number;
  type_name: string;
  box_bg_color: string;
  purpose_id: number;
  purpose: string;
  total_person: string;
  address: string;
  entry_type: string;
  in_time: string;
  out_time: string;
  current_mode: number;
  is_staff: number;
  /** 1 when the host was asked. */
  is_verify_unit: number;
  status: number;
  status_name: string;
  decision_name: string;
  reason_id: number;
  reason: string;
  verification_note: string;
  created_name: string;
  created_at: string;
};

export type VisitorListFilter = {
  start_date?: string;
  end_date?: string;
  current_mode?: number;
  /** 0 for visitors, 1 for the society's staff; both without it. */
  is_staff?: number;
  search?: string;
  /** From 0. Without it, all entries come at once. */
  page_index?: number;
};

export type VisitorCounts = Record<`today_${'' | 'still_inside_'}${'visitor' | 'staff'}_count`, number>;

/** "md" and an option's id to 1 or 0. */
export type VisitorGateSettings = Record<string, number | string>;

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
export const VISITOR_ST_URL = post<{}, DataResponse<VisitorCounts>>('visitor/st');
export const VISITOR_LIST_URL = post<VisitorListFilter, ListResponse<Visitor>>('visitor/lists', {
  roles: ['admin', 'user', 'visitor'],
});
export const VISITOR_PDF_DOWNLOAD_URL = download('visitor/download/pdf', ['token', 'start_date', 'end_date']);
export const VISITOR_DETAILS_URL = post<{ id: number }, DataResponse<Visitor & { vehicles?: VisitorVehicle[] }>>(
  'visitor/details',
  { roles: ['admin', 'user', 'visitor'] },
);
export const VISITOR_SETTINGS_GET_URL = post<
  {},
  ApiResponse & Versioned & { options?: Named[]; gatekeeper_settings?: string }
>('visitor/settings', { roles: ['user'] });
/** `type` is the option that was changed last. */
export const VISITOR_SETTINGS_SAVE_URL = post<Versioned & { permission: VisitorGateSettings; type?: number }>(
  'visitor/settings/save',
  { roles: ['user'] },
);

// A decision from a screen, where a guard adds a reason, and from a push message, which is answered with the person's token.
export const VISITOR_STATUS_UPDATE_URL = post<{ id: number; status: Decision; reason_id?: number; notes?: string }>(
  'visitor/status/update',
  { roles: ['user', 'visitor'] },
);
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
