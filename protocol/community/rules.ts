import { post, type ApiResponse, type ListResponse, type Versioned } from '../endpoint.ts';

export type SocietyRule = Versioned & { id: number; rules: string };

export const RULE_LIST_URL = post<{}, ListResponse<SocietyRule>>('rules/all', { roles: ['admin', 'user'] });
export const RULE_SAVE_URL = post<Partial<SocietyRule>, ApiResponse>('rules/save');
export const RULE_DELETE_URL = post<{ id: number }, ApiResponse>('rules/delete');
