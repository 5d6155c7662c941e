import type { Trail } from '../phone.ts';

export const trails: Trail[] = [{ role: 'admin', from: 'GateKeeperGateList', steps: ['Main gate', 'Menu', 'Edit'] }];
