import { createContext, use, type ReactNode } from 'react';
import type { Role } from '../../protocol/endpoint.ts';
import { themes } from './theme.ts';

const RoleContext = createContext<Role>('user');

/** The role app whose look, addresses and habits the screens inside have. */
export const RoleProvider = ({ role, children }: { role: Role; children: ReactNode }) => (
  <RoleContext value={role}>{children}</RoleContext>
);

export const useRole = () => use(RoleContext);

export const useTheme = () => themes[useRole()];
