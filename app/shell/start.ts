type Storage = { read: (key: string) => string | null; write: (values: Record<string, string>) => unknown };

/**
 * The first route after the app starts, after a login and after a logout. Earlier versions stored only a membership's
 * session; it is copied into the person's.
 */
export function begin({ read, write }: Storage) {
  if (read('primary_token')) return 'SocietyAction';
  const token = read('token');
  const user = read('user');
  if (!token) return 'Login';
  write({ primary_token: token, ...(user && { primary_user: user }) });
  return 'SocietyAction';
}
