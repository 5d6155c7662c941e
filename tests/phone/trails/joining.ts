import type { Trail } from '../phone.ts';

export const trails: Trail[] = [{ role: 'admin', from: 'SocietyJoin', steps: [['Enter Code', '730246'], 'Submit'] }];
