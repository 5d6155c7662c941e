import { post, type ListResponse, type Versioned } from '../endpoint.ts';

/** What a society lets its units book, such as its hall. Addresses and routes call it a "property". */
export type SocietyResource = Versioned & {
  id: number;
  name: string;
  notes: string;
  /** The price of one booking, however many days it has. */
  amount: number | string;
  /** The second line in lists. */
  desc: string;
};

export const PROPERTY_LIST_URL = post<{}, ListResponse<SocietyResource>>('property/all', { roles: ['admin', 'user'] });
export const PROPERTY_SAVE_URL = post<Partial<SocietyResource>>('property/save');
export const PROPERTY_DELETE_URL = post<{ id: number }>('property/delete', { as: 'form' });
