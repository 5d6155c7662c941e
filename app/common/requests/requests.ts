import { isUpload, pathFor, type ApiResponse, type Endpoint, type Role } from '../../../protocol/endpoint.ts';
import { api_base_url } from '../../../protocol/settings.ts';
import { appendFile } from '../../platform/uploads';
import { withRetries } from './responses.ts';

export { Refused, Unreachable, type Failure } from './responses.ts';

type RequestOptions = {
  role: Role;
  token: string | null;
  /** The idempotency key of one press of a button. The server handles each key only once. */
  key?: string;
};

export const urlOf = (endpoint: Pick<Endpoint, 'paths'>, role: Role) => api_base_url + pathFor(endpoint, role);

/** Posts a request and returns the response, or throws a `Failure`. Only a missing response is retried. */
export async function fetchData<Body, Result extends ApiResponse>(
  endpoint: Endpoint<Body, Result>,
  body: Body,
  { role, token, key }: RequestOptions,
): Promise<Result> {
  const fields = { ...body, ...(endpoint.by !== 'nobody' && { token }) };
  return post(urlOf(endpoint, role), endpoint.as, fields, key);
}

export async function post<Result extends ApiResponse>(
  url: string,
  as: Endpoint['as'],
  fields: Record<string, unknown>,
  key?: string,
): Promise<Result> {
  const { headers, body } = await encode[as](fields);
  if (key) headers['Idempotency-Key'] = key;
  return withRetries(async () => (await fetch(url, { method: 'POST', headers, body })).json());
}

type Encoded = { headers: Record<string, string>; body: string | FormData };

const encode: Record<Endpoint['as'], (fields: Record<string, unknown>) => Encoded | Promise<Encoded>> = {
  json: fields => ({
    headers: { Accept: 'application/json', 'Content-Type': 'application/json' },
    body: JSON.stringify(fields),
  }),
  form: fields => ({
    headers: { Accept: 'application/json', 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(texts(fields)).toString(),
  }),
  // No Content-Type here: `fetch` sets it, with the boundary.
  multipart: async fields => {
    const body = new FormData();
    for (const [name, field] of Object.entries(fields))
      for (const value of name.endsWith('[]') && Array.isArray(field) ? field : [field]) {
        if (isUpload(value)) await appendFile(body, name, value);
        else for (const [part, text] of texts({ [name]: value })) body.append(part, text);
      }
    return { headers: { Accept: 'application/json' }, body };
  },
};

/** Turns fields into text pairs. Undefined ones are left out, objects become JSON, "name[]" gets one pair per item. */
const texts = (fields: Record<string, unknown>): [string, string][] =>
  Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .flatMap(([name, value]): [string, string][] =>
      name.endsWith('[]') && Array.isArray(value)
        ? value.map(item => [name, String(item)])
        : [[name, typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '')]],
    );
