import type { Trail } from '../trails.ts';

export const trails: Trail[] = [{ role: 'admin', from: 'SocietyJoin', steps: [['Enter Code', '730246'], 'Submit'] }];
