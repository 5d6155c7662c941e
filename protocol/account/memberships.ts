import { post, type ApiResponse, type Role } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';

/** The values of `role_id`. */
export const roleIds: Record<Role, number> = { admin: 1, user: 4, visitor: 7, worker: 8, vendor: 9 };

/** A society and the person's role in it, as the home shows it. */
export type Membership = {
  id: number;
  /** The society's name and picture. */
  name: string;
  image: string;
  /** One of `memberStatus`. Only an active membership can be entered. */
  status: number;
  role_id: number;
  role_name: string;
  role_color: string;
  /** Shown when `role_name` is empty. */
  designation_name?: string;
  /** For residents: the unit's name, and whether they are its owner or tenant. */
  show_number: string;
  unit_status_name: string;
  box_bg_color: string;
  notification_count: number;
  /** Who leads the committee, with their number, where another of the person's societies has the same name. */
  led_by?: string;
  /** 0: the society is new, and not all of its wings are laid out yet. */
  is_setup: number;
};

type Device = { device: string; version: string; brand: string; device_id: string; os_version: string };
/** With a `route`, `data` is that screen's parameter instead of the list. */
type Memberships = ApiResponse & {
  data: Membership[] | object;
  unread_count?: number;
  /** "no" when the session is unknown. */
  found?: string;
  /** With the route `RegisterOTP`: why no code was sent to the number. */
  unsent?: string;
};

/** The record of the entered membership that the app stores. */
export type EnteredMember = {
  token: string;
  id: number;
  role_id: number;
  /** The society's name and type. */
  name: string;
  type: number;
  first_name: string;
  last_name: string;
  image: string;
  country_code_1?: string;
  contact: string;
  email: string;
  /** Where it is today for the society, such as "Asia/Kolkata". Without it the phone's own day counts. */
  time_zone?: string;
};

export type SponsorPicture = {
  image: string;
  /** Milliseconds. */
  timer: number;
};

export type MembershipActivation = ApiResponse & {
  data: EnteredMember;
  /** The permission map as JSON text. */
  roles: string;
  /** The wing that a committee member is limited to, "0" for none. */
  pwid: string;
  apartment: { is_sponser: number; is_setup: number };
  ads?: SponsorPicture;
};

/** A notification and a push message name their membership in `user_id`, a membership itself in `id`. */
type Entry = { id?: number | string; type?: string; user_id?: number | string; token?: string } & Tapped;

/** What it says and opens: a push message has `action` and `param`, a notification `navigate` and `data`. */
type Tapped = { [Key in 'message' | 'action' | 'param' | 'navigate' | 'data']?: string };

export const SOCIETY_LISTS_URL = post<Device & { token?: string }, Memberships>('society/all', {
  roles: ['user'],
  by: 'person',
});
export const SOCIETY_MAKE_ACTIVE_URL = post<Entry, MembershipActivation>('society/make/active', {
  roles: ['user'],
  by: 'person',
});
export const SPONER_ADS_IMAGE_URL = `${api_base_url}/uploads/ads/`;
