/**
 * A request that can't be carried out. Its message is shown to the user. A thrown one rolls the transaction back; one
 * that a handler returns commits it, so that a wrong password still counts as an attempt.
 */
export class Refusal extends Error {
  readonly extra: Record<string, unknown>;
  constructor(message: string, extra: Record<string, unknown> = {}) {
    super(message);
    this.extra = extra;
  }
  get response() {
    return { error: true, message: this.message, ...this.extra };
  }
}

/** Refuses what fits only an older state. The app's screens load anew, or the same would be refused again and again. */
export const outdated = (message: string) => new Refusal(message, { is_outdated: 1 });

export const gone = () => outdated('This entry no longer exists.');
