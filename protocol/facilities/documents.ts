import { post, type DataResponse, type ListResponse, type Upload, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import { storage_base_url } from '../settings.ts';
import type { ByUnit } from '../unit-status.ts';
import type { SentWing, UnitLegend } from '../units.ts';

export type DocumentCategory = Named;

/** A document of the society or, with a `unit_id`, of one unit. */
export type SocietyDocument = Versioned & {
  id: number;
  name: string;
  notes: string;
  category_id: number;
  is_public: number;
  /** Despite its name: whether it has an expiry date. */
  is_expired: number;
  expired_date: string;
  is_actual_expired: number;
  /** The file's path below `DOCUMENT_UPLOAD_URL`. */
  attachment: string;
  updated_name: string;
  unit_id?: number;
  flat_number?: string;
};

export type DocumentUnit = { unit_id: number; flat_number: string; wing_id: number };

/** Without an `attachment` the stored file stays. */
export type DocumentForm = Partial<Omit<SocietyDocument, 'id' | 'attachment'>> & {
  id: number | '';
  attachment?: Upload;
};

type Documents = ListResponse<SocietyDocument> & {
  society_category?: DocumentCategory[];
  member_category?: DocumentCategory[];
};

export const DOCUMENT_LIST_URL = post<{ category_id?: '' }, Documents>('document/all', { roles: ['admin', 'user'] });
export const DOCUMENT_SAVE_URL = post<DocumentForm>('document/save', { as: 'multipart' });
export const DOCUMENT_DELETE_URL = post<{ id: number }>('document/delete');
export const DOCUMENT_UPLOAD_URL = `${storage_base_url}/`;

type DocumentGrid = {
  wings: SentWing[];
  legend: UnitLegend[];
  documents: ByUnit<{ document_count: number; bg_color: string }>;
};

// The documents of each unit.
export const DOCUMENT_USER_LIST_URL = post<{}, DataResponse<DocumentGrid>>('document/user/all', { as: 'form' });
export const DOCUMENT_USER_UNIT_LIST_URL = post<DocumentUnit, Documents>('document/user/unit/all');
export const DOCUMENT_USER_SAVE_URL = post<DocumentForm>('document/user/save', { as: 'multipart' });
export const DOCUMENT_USER_DELETE_URL = post<{ id: number }>('document/user/delete');
