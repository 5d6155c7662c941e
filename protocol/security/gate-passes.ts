import { download, post, type ApiResponse, type DataResponse, type ListResponse, type Upload } from '../endpoint.ts';
import type { VisitorEntryMode, VisitorHost } from '../gatekeeper/entries.ts';
import type { Named } from '../options.ts';
import { storage_base_url } from '../settings.ts';
import type { CardHolder } from './identity.ts';
import type { Visitor } from './visitors.ts';

/** A pass whose first day is still to come counts as valid. */
export const gatePassStatus = { valid: 1, expired: 2 } as const;

/** The number of digits on a pass and on an identity card. */
export const codeLength = 10;
/** Stands for the code in `share_text`. */
export const codePlaceholder = 'XXXXXXXXXX';

/** Lets a person in from its first to its last day, as often as they come. */
export type GatePass = {
  id: number;
  code: string;
  name: string;
  contact: string;
  email: string;
  address: string;
  image: string;
  type_id: number;
  type_name: string;
  purpose_id: number;
  purpose: string;
  total_person: number;
  start_date: string;
  end_date: string;
  status: number;
  /** The daily helper whose pass it is, or 0. */
  data_id: number;
  /** 0 and empty on a pass of the committee. */
  unit_id: number;
  flat_number: string;
};

/** The lists of the pass form. */
export type PassOptions = { type?: Named[]; purpose?: Named[] };

type Entered = Pick<GatePass, 'name' | 'contact' | 'email' | 'address' | 'type_id' | 'purpose_id'>;
export type Validity = Partial<Pick<GatePass, 'start_date' | 'end_date'>>;
/** A reissue posts the earlier pass's `code` along, and names its picture in `reissue_image`. */
export type PassForm = Partial<Entered & Pick<GatePass, 'code'>> &
  Validity & { total_person?: string; image?: Upload; reissue_image?: string };
export type HelperPassForm = Validity & { staff_id?: number; image?: Upload; staff_image?: string };

export const codeKind = { pass: 1, card: 2 } as const;
/** `data` is a pass for the `type` `codeKind.pass`, and the holder of an identity card for any other. */
export type GatePassValidation = ApiResponse & {
  type: number;
  data: GatePass | CardHolder;
  gate_type?: VisitorEntryMode;
  member_detail?: VisitorHost;
};

type PassDetails = DataResponse<GatePass> & {
  visitors?: Visitor[];
  apartment?: { name: string; address: string };
  unit?: { show_number: string };
};

const roles = ['admin', 'user'] as const;

/** A guard's list sends the `code` of the pass that was tapped last. */
export const GATEPASS_LIST_URL = post<
  { is_staff?: number; staff_id?: number; search?: string; code?: string },
  ListResponse<GatePass> & PassOptions & { share_text?: string }
>('gate-pass/lists', { roles: [...roles, 'visitor'] });
export const GATEPASS_DETAILS_URL = post<{ id: number }, PassDetails>('gate-pass/details', { roles });
export const GATEPASS_SAVE_URL = post<PassForm>('gate-pass/save', { roles, as: 'multipart' });
export const GATEPASS_STAFF_SAVE_URL = post<HelperPassForm>('gate-pass/staff/save', {
  roles: ['user'],
  as: 'multipart',
});
export const GATEPASS_CANCEL_URL = post<{ id: number }>('gate-pass/cancel/save', { roles });
export const GATE_PASS_VALIDATE_URL = post<{ code: string }, GatePassValidation>('gate-pass/validate', {
  roles: ['visitor'],
});
export const GATEPASS_DOWNLOAD_URL = download('gate-pass/download', ['token', 'id'], { roles });
export const GATEPASS_QR_CODE_URL = download('gate-pass/qrcode/generate', ['token', 'type', 'gid'], { roles });
export const GATEPASS_IMAGE_URL = `${storage_base_url}/user/`;
