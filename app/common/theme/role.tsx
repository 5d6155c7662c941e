import { createContext, use, type ReactNode } from 'react';
import type { Role } from '../../../protocol/endpoint.ts';
import { themes } from './theme.ts';

const RoleContext = createContext<Role>('user');

/** Gives the screens inside it a role, and with that their theme and addresses. */
export const RoleProvider = ({ role, children }: { role: Role; children: ReactNode }) => (
  <RoleContext value={role}>{children}</RoleContext>
);

export const useRole = () => use(RoleContext);

export const useTheme = () => themes[useRole()];
