type Storage = { read: (key: string) => string | null; write: (values: Record<string, string>) => unknown };

/**
 * The route at which the app begins: after its start, a login and a logout. Earlier versions kept the session of a
 * membership alone: it becomes the person's.
 */
export function begin({ read, write }: Storage) {
  if (read('primary_token')) return 'SocietyAction';
  const [token, user] = [read('token'), read('user')];
  if (!token) return 'Login';
  write({ primary_token: token, ...(user && { primary_user: user }) });
  return 'SocietyAction';
}
