import type { ApiResponse, ListResponse } from '../../../protocol/endpoint.ts';

/** The server responded with an error. Its message is meant to be shown. */
export class Refused extends Error {
  readonly response: ApiResponse & Record<string, unknown>;
  constructor(response: ApiResponse) {
    super(response.message ?? '');
    this.response = response;
  }
  get sessionEnded() {
    return this.response.token_not_found === 'no';
  }
}

/** No readable response arrived in any of the tries. */
export class Unreachable extends Error {
  constructor() {
    super('Error while connecting to server. Please try again.');
  }
}

export type Failure = Refused | Unreachable;

/** Sends a request up to four times without a pause, until a response arrives. A refusal is not retried. */
export async function withRetries<Result extends ApiResponse>(send: () => Promise<Result | null>): Promise<Result> {
  for (let tries = 0; tries < 4; tries++) {
    const response = await send().catch(() => null);
    if (response !== null) return throwIfRefused(response);
  }
  throw new Unreachable();
}

/** Another server may send a message as a list of texts, or as texts by field. They are shown one to a line. */
const textOf = (message: unknown): string =>
  typeof message === 'object'
    ? Object.values(message ?? {})
        .map(textOf)
        .join('\n')
    : String(message);

export function throwIfRefused<Result extends ApiResponse>(sent: Result): Result {
  const response = sent.message ? { ...sent, message: textOf(sent.message) } : sent;
  if (Number(response.token_not_found) === 1)
    throw new Refused({ message: response.message, error: true, token_not_found: 'no' });
  if (response.error) throw new Refused(response);
  return response;
}

/** Servers send an empty list as `{}`, as null or not at all. */
export const listOf = <Row>(list: readonly Row[] | null | undefined): Row[] => (Array.isArray(list) ? list : []);

/** The rows of one page. With a `total` of 0, `data` means nothing. That of vehicles is a list, which may be empty. */
export const rowsOf = <Row>({ data, total }: Partial<ListResponse<Row>>) => (`${total}` === '0' ? [] : listOf(data));

/** A response as a screen gets it: another server may leave `data` out, so the screen has to do without. */
export type Received<Result> = Result extends { data: infer Data } ? Omit<Result, 'data'> & { data?: Data } : Result;

const isBlank = (data: unknown) => typeof data === 'object' && !Array.isArray(data) && !Object.keys(data ?? {}).length;
const envelope = ['error', 'message', 'token_not_found', 'total'];

/** Gives every kind of missing `data` one form, a key that holds `undefined`: null, `{}`, a response without content. */
export function received<Result extends ApiResponse>(response: Result) {
  const isMissing =
    'data' in response ? isBlank(response.data) : Object.keys(response).every(key => envelope.includes(key));
  return (isMissing ? { ...response, data: undefined } : response) as Received<Result>;
}
