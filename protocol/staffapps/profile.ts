import { post, type ApiResponse, type DataResponse } from '../endpoint.ts';
import type { StaffForm, StaffMember, WithServices } from '../security/staff.ts';

const roles = ['worker', 'vendor'] as const;

export const PROFILE_URL = post<{}, DataResponse<StaffMember> & WithServices>('user/profile', { roles });
export const PROFILE_SAVE_URL = post<StaffForm, ApiResponse>('user/profile/save', { roles, as: 'multipart' });
