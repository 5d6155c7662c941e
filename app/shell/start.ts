type Stored = (key: string) => string | null;

/**
 * Where the app begins. Earlier versions kept the session of a membership alone: it becomes the person's, under the keys
 * in `keep`.
 */
export function startFrom(read: Stored) {
  if (read('primary_token')) return { route: 'SocietyAction', keep: {} } as const;
  const token = read('token');
  if (!token) return { route: 'Login', keep: {} } as const;
  const user = read('user');
  return { route: 'SocietyAction', keep: { primary_token: token, ...(user && { primary_user: user }) } } as const;
}
