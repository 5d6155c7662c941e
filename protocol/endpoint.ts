/** The five role apps. A role's name is also its address prefix: /api/admin/, /api/user/ … */
export const roles = ['admin', 'user', 'visitor', 'worker', 'vendor'] as const;
export type Role = (typeof roles)[number];

/** The fields that any response of a society server may have. */
export type ApiResponse = {
  error?: boolean;
  message?: string;
  token_not_found?: number | string;
  /** A screen that the server asks the app to open, with its parameters. */
  route?: string;
  param?: unknown;
};
/**
 * A record that a form edits. Its form posts the `version` back as it came, so that the server stores only what was changed.
 * Other servers send none.
 */
export type Versioned = { version?: string };
export type DataResponse<Data> = ApiResponse & { data: Data };
export type ListResponse<Row> = DataResponse<Row[]> & { total: number };

/** A file in a multipart body. */
export type Upload = { uri: string; name: string; type: string };
export const isUpload = (value: unknown): value is Upload =>
  typeof value === 'object' && value !== null && 'uri' in value;

type Paths = Partial<Record<Role, string>>;
/** Whose session token a request carries. A request by nobody has no `token` field at all. */
type Sender = 'membership' | 'person' | 'nobody';
type Access = {
  /** The role apps that have the address; only the committee's by default. */
  roles?: readonly Role[];
  /** The entered membership by default. */
  by?: Sender;
};

export type Encoding = 'json' | 'form' | 'multipart';
export type Endpoint<Body = unknown, Result extends ApiResponse = ApiResponse> = {
  paths: Paths;
  as: Encoding;
  /** A second encoding, in which one of the screens posts to it. */
  alsoAs?: Encoding;
  /** The fields may take 2 MB in place of 256 kB, for a form with an entry for each unit. Files come on top. */
  large: boolean;
  by: Sender;
  /** Never set: it only carries the types of the request's body and of its response. */
  types?: { body: Body; response: Result };
};

/**
 * An address that the app posts to. `path` follows the role's prefix, or the host when it begins with "/".
 * Where the role apps have different paths, pass one for each role.
 */
export function post<Body = unknown, Result extends ApiResponse = ApiResponse>(
  path: string | Paths,
  {
    roles = ['admin'],
    by = 'membership',
    as = 'json',
    alsoAs,
    large = false,
  }: Access & { as?: Encoding; alsoAs?: Encoding; large?: boolean } = {},
): Endpoint<Body, Result> {
  return { paths: pathsOf(path, roles), as, alsoAs, large, by };
}

export type Download<Key extends string = string> = { paths: Paths; keys: readonly Key[]; by: Sender };

/** An address that is fetched with a query; `keys` are the query's keys in the order in which they are sent. */
export function download<const Key extends string>(
  path: string | Paths,
  keys: readonly Key[],
  { roles = ['admin'], by = 'membership' }: Access = {},
): Download<Key> {
  return { paths: pathsOf(path, roles), keys, by };
}

const pathsOf = (path: string | Paths, roles: readonly Role[]): Paths =>
  typeof path === 'string' ? Object.fromEntries(roles.map(role => [role, path])) : path;

/** The address below the host. An endpoint with a single path uses it for every role. */
export function pathFor({ paths }: { paths: Paths }, role: Role): string {
  const [only, ...others] = Object.keys(paths) as Role[];
  const owner = paths[role] !== undefined || others.length > 0 ? role : only;
  const path = paths[owner];
  if (path === undefined) throw new Error(`No address for the role ${role} among ${JSON.stringify(paths)}`);
  return path.startsWith('/') ? path : `/api/${owner}/${path}`;
}

/** The query of a download: the given values in the download's own order, each percent-encoded. */
export const queryOf = <Key extends string>({ keys }: Download<Key>, values: Partial<Record<Key, string | number>>) =>
  '?' +
  keys
    .filter(key => values[key] !== undefined)
    .map(key => `${key}=${encodeURIComponent(values[key]!)}`)
    .join('&');
