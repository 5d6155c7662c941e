import type { ApiResponse } from '../../protocol/endpoint.ts';

/** The server read the request and said no. Its message is for the person who asked. */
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

/** No answer that can be read arrived, however often it was tried. */
export class Unreachable extends Error {
  constructor() {
    super('Error while connecting to server. Please try again.');
  }
}

export type Failure = Refused | Unreachable;

/** Sends a request until an answer arrives, at once and at most four times. What was answered is not sent again. */
export async function withRetries<Result extends ApiResponse>(send: () => Promise<Result | null>): Promise<Result> {
  for (let tries = 0; tries < 4; tries++) {
    const response = await send().catch(() => null);
    if (response !== null) return throwIfRefused(response);
  }
  throw new Unreachable();
}

/** What counts as a refusal is thrown as one. */
export function throwIfRefused<Result extends ApiResponse>(response: Result): Result {
  if (Number(response.token_not_found) === 1)
    throw new Refused({ message: response.message, error: true, token_not_found: 'no' });
  if (response.error) throw new Refused(response);
  return response;
}
