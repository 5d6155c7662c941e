import type { Trail } from '../trails.ts';

export const trails: Trail[] = [{ role: 'admin', from: 'AdminVehicleList', steps: ['MH12AR2024', 'MH12KT5150'] }];
