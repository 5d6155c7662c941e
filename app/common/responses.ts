import type { Answer } from '../../protocol/endpoint.ts';

/** The server read the request and said no. Its message is for the person who asked. */
export class Refused extends Error {
  readonly answer: Answer & Record<string, unknown>;
  constructor(answer: Answer) {
    super(answer.message ?? '');
    this.answer = answer;
  }
  get sessionEnded() {
    return this.answer.token_not_found === 'no';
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
export async function answerTo<Told extends Answer>(send: () => Promise<Told | null>): Promise<Told> {
  for (let tries = 0; tries < 4; tries++) {
    const answer = await send().catch(() => null);
    if (answer !== null) return sort(answer);
  }
  throw new Unreachable();
}

/** What counts as a refusal is thrown as one. */
export function sort<Told extends Answer>(answer: Told): Told {
  if (Number(answer.token_not_found) === 1)
    throw new Refused({ message: answer.message, error: true, token_not_found: 'no' });
  if (answer.error) throw new Refused(answer);
  return answer;
}
