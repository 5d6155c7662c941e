import { post, type ApiResponse, type ListResponse, type Upload, type Versioned } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';

/** A gate of the society. Guards choose one as "I am at". */
export type Gate = Versioned & { id: number; name: string; image: string };

export const GATE_NUMBER_LIST_URL = post<{}, ListResponse<Gate>>('gates/all');
export const GATE_NUMBER_SAVE_URL = post<Versioned & { id?: number; name: string; image?: Upload }, ApiResponse>(
  'gates/save',
  {
    as: 'multipart',
  },
);
export const GATE_NUMBER_DELETE_URL = post<{ id: number }, ApiResponse>('gates/delete');
export const GATE_NUMBER_IMAGE_URL = `${api_base_url}/uploads/gate/`;
