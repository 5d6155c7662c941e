import type { Trail } from '../trails.ts';

export const trails: Trail[] = [{ role: 'admin', from: 'GateKeeperGateList', steps: ['Main gate', 'Menu', 'Edit'] }];
