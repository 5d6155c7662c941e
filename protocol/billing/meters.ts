import {
  download,
  post,
  type ApiResponse,
  type DataResponse,
  type ListResponse,
  type Upload,
  type Versioned,
} from '../endpoint.ts';
import type { UnitInvoiceItem } from '../money/records.ts';
import { api_base_url } from '../settings.ts';
import type { Figure } from './item-templates.ts';
import type { UnitLine } from './unit-bills.ts';

/** One unit's line in a wing's table. `unit` is the current reading. */
export type ReadingRow = {
  id: number;
  billing_name: string;
  previous_unit: Figure | null;
  unit: Figure | null;
  status_id: number;
  /** 1 where an earlier bill has the previous reading. A `bill_item_count` above 0 says that of all rows. */
  is_carried?: number;
};

/** The keys of a row's two readings in `open_arr`. */
export const readingKeys = (id: number) => [`md_previous_reading_${id}`, `md_current_reading_${id}`] as const;

/** `id` is the bill's, and `item_id` its metered line's. */
type WingReadings = { id: number; item_id: number; bill_type_item_id: number; wing_id?: Figure };

type Entered = 'previous_reading' | 'unit' | 'is_demanged';

/** A stored line of a unit's bill, as the form of its reading holds it. */
export type MeterReading = Versioned &
  Partial<Omit<UnitInvoiceItem, Entered> & Record<Entered, Figure> & { flat_number: string }>;

/** `data` is 0 where no earlier reading is known. */
export const GET_PREVIOUS_UNIT_URL = post<UnitLine, DataResponse<Figure>>('bills/previous/unit', {
  roles: ['admin', 'user'],
});
export const WATER_PREVIOUS_READING_LIST_URL = post<
  WingReadings,
  ListResponse<ReadingRow> & Versioned & { bill_item_count?: number }
>('bills/water/bulk/previous/reading');
export const WATER_SAVE_BULK_READING_URL = post<WingReadings & Versioned & { open_arr: Record<string, string> }>(
  'bills/water/bulk/save/reading',
  { large: true },
);
export const BILL_READING_DOWNLOAD_URL = download('bills/download/water/reading', [
  'token',
  'item_id',
  'generate_bill_id',
]);
export const BILL_READING_UPLOAD_URL = post<{ file: Upload; item_id: number; generate_bill_id: number }>(
  'bills/import/water/reading',
  { as: 'multipart' },
);
/** `unit` is the current reading. A resident names the bill and the line. */
type PhotoReading = { unit: string; generate_bill_id?: number; id?: number; image?: Upload };
export const BILL_SAVE_URL = post<PhotoReading, ApiResponse>('bill/save', {
  roles: ['admin', 'user'],
  as: 'multipart',
});
export const GENERATE_VARIABLE_BILL_URL = post<MeterReading & { water_image?: Upload }>('bills/generate/save', {
  roles: ['admin', 'user'],
  as: 'multipart',
});
export const BILL_IMAGE_URL = `${api_base_url}/uploads/bill/`;
