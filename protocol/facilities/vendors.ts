import { post, type ListResponse, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { Search } from './directory.ts';

export type VendorCategory = Named;

/** A tradesman or supplier whom members may call. */
export type DirectoryVendor = Versioned & {
  id: number;
  category_id: number | '';
  cat_name: string;
  name: string;
  company_name: string;
  description: string;
  contact: string;
  address: string;
  email: string;
};

export const VENDOR_LIST_URL = post<Search, ListResponse<DirectoryVendor> & { category?: VendorCategory[] }>(
  'vendor/all',
  { roles: ['admin', 'user', 'visitor'] },
);
export const VENDOR_SAVE_URL = post<Partial<DirectoryVendor>>('vendor/save');
export const VENDOR_DELETE_URL = post<{ id: number }>('vendor/delete');
